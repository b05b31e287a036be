import type { CashRegister, Sale } from '../data/db/tables'
import type { DashboardAlert } from './DashboardAlert'

/** One day's sales. What they have earned doesn't reach whoever may not see it. */
export interface DashboardDay {
  day: Date
  salesCount: number
  salesTotal: number
  profit?: number
}

export interface PeriodFigures {
  salesCount: number
  totalSales: number
  profit?: number
  marginPercent?: number
}

export interface TeamSalesRow {
  userName: string
  salesCount: number
  amount: number
}

export interface HourlySales {
  salesCount: number
  amount: number
}

export type RecentSale = Pick<Sale, 'id' | 'reference' | 'createdAt' | 'total' | 'paymentStatus' | 'dueAmount'> & {
  customerName: string | null
}

/** How the shop stands now. */
export interface DashboardStats {
  today: PeriodFigures
  /** What had been sold by this hour. */
  yesterdaySameHour: number
  month: PeriodFigures
  /** Every day until today, those without a sale among them. */
  monthDays: DashboardDay[]
  lastSevenDays: DashboardDay[]
  /** Something came back in these seven days. */
  weekHasReturns: boolean
  /** The month's articles that sold most. */
  topProducts: { label: string; quantity: number }[]
  /** The month's revenue of each, largest first. */
  categories: { label: string; revenue: number }[]
  /** Largest amount first. */
  teamToday: TeamSalesRow[]
  teamMonth: TeamSalesRow[]
  /** Of the last 30 days, by hour: 24 of them. */
  hourly: HourlySales[]
  creditOutstanding: number
  creditOverdue: number
  alerts: DashboardAlert[]
  recentSales: RecentSale[]
}

/** What one user sees of it, with the till that they have open. */
export interface Dashboard extends DashboardStats {
  openSession?: Pick<CashRegister, 'openedAt' | 'openingAmount'>
}

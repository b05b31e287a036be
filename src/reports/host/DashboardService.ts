/*
 * Gathers the dashboard's figures for one viewer at one moment. A load derives its periods from
 * `now` and passes them to the report service and to small aggregate queries; the month's report
 * is computed once and feeds several figures. The viewer's user id narrows the sales figures, and
 * profit is left out of the answer for a viewer who may not see it. The overdue credit found here
 * is handed to DashboardAlerts, so that figure and alert agree.
 */
import { and, desc, eq, sql } from 'drizzle-orm'
import { amountTolerance } from '../../common/amounts'
import { daysBetween, lastSecondOf, startOfDay } from '../../common/days'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { CustomersTable, ReturnsTable, SalesTable, UsersTable } from '../../data/db/tables'
import type {
  DashboardDay,
  DashboardStats,
  HourlySales,
  PeriodFigures,
  RecentSale,
  TeamSalesRow,
} from '../DashboardStats'
import { byQuantity, marginPercent, netTrade, profitOf, type ReportDay, type SalesReport } from '../SalesReport'
import { DashboardAlerts } from './DashboardAlerts'
import { isIn, momentOfQuarter, type Period, quarter } from './periodSales'
import { SalesReportService } from './SalesReportService'

export interface Viewer {
  /** Whose sales are counted; none: everybody's. */
  userId?: number
  seesProfit: boolean
}

interface OpenCredit {
  outstanding: number
  overdue: number
  customers: number
}

const topProducts = 5
const recentSales = 6

/** The figures of the dashboard. Credits and alerts are the whole shop's, whoever asks. */
export class DashboardService {
  private readonly reports: SalesReportService

  constructor(private readonly db: AppDatabase) {
    this.reports = new SalesReportService(db)
  }

  /**
   * One `now` serves the periods, the credits and the alerts, so midnight cannot fall between two
   * of them.
   */
  load(viewer: Viewer, now = new Date()): DashboardStats {
    return this.db.snapshot(() => this.read(viewer, now))
  }

  private read({ userId, seesProfit }: Viewer, now: Date): DashboardStats {
    const { today, yesterday, week, month, thirtyDays } = periodsOf(now)
    const monthReport = this.reports.compute(month, userId)
    const { outstanding, overdue, customers } = this.openCredit(now)
    return {
      today: periodFigures(this.reports.compute(today, userId), seesProfit),
      yesterdaySameHour: this.soldIn(yesterday, userId),
      month: periodFigures(monthReport, seesProfit),
      monthDays: everyDay(month, monthReport.byDay, seesProfit),
      lastSevenDays: everyDay(week, this.reports.days(week, userId), seesProfit),
      weekHasReturns: this.hasReturns(week, userId),
      topProducts: byQuantity(monthReport.byProduct)
        .filter(({ quantity }) => quantity > 0)
        .slice(0, topProducts)
        .map(({ label, quantity }) => ({ label, quantity })),
      categories: monthReport.byCategory
        .map(({ label, revenue }) => ({ label, revenue }))
        .sort((a, b) => b.revenue - a.revenue),
      teamToday: this.teamSales(today, userId),
      teamMonth: this.teamSales(month, userId),
      hourly: this.hourlySales(thirtyDays, userId),
      creditOutstanding: outstanding,
      creditOverdue: overdue,
      alerts: new DashboardAlerts(this.db, now).list({ amount: overdue, customers }),
      recentSales: this.recentSales(userId),
    }
  }

  private soldIn(period: Period, userId?: number): number {
    const isSold = isIn(SalesTable, period, userId)
    // SQLite's `total` returns 0 for no rows, where `sum` would return null.
    return this.db.get<{ total: number }>(sql`select total(total) as total from ${SalesTable} where ${isSold}`)!.total
  }

  private hasReturns(period: Period, userId?: number): boolean {
    const isReturned = isIn(ReturnsTable, period, userId)
    // One row is enough to answer, and no row comes back as undefined.
    return this.db.get(sql`select 1 from ${ReturnsTable} where ${isReturned} limit 1`) !== undefined
  }

  /** Without a date, a credit is due after 30 days. */
  private openCredit(now: Date): OpenCredit {
    // 2592000 is 30 × 86400, as the dates are stored in seconds.
    const isOverdue = sql`ifnull(due_date, created_at + 2592000) < ${now}`
    // An aggregate without grouping returns a row even when no sale matches. `count(distinct)`
    // skips null, so credits without a customer add to the amounts but not to the customers.
    return this.db.get(sql`
      select total(due_amount) as outstanding, total(due_amount) filter (where ${isOverdue}) as overdue,
        count(distinct customer_id) filter (where ${isOverdue}) as customers
      from ${SalesTable} where due_amount > 0 and due_amount > ${amountTolerance} and status = 'completed'`)!
  }

  private teamSales(period: Period, userId?: number): TeamSalesRow[] {
    // Sales are grouped before the names are joined, and the left join keeps a seller without a
    // user row, who is then shown by number, as in `Utilisateur 99`.
    const rows = this.db.all<{ userId: number; name: string | null; salesCount: number; amount: number }>(sql`
      select seller.*, ${UsersTable.name} as name from (
        select user_id as userId, count(*) as salesCount, total(total) as amount
        from ${SalesTable} where ${isIn(SalesTable, period, userId)} group by user_id
      ) seller left join ${UsersTable} on ${UsersTable.id} = seller.userId
      order by amount desc`)
    return rows.map(({ userId, name, salesCount, amount }) => ({
      userName: name ?? `Utilisateur ${userId}`,
      salesCount,
      amount,
    }))
  }

  private hourlySales(period: Period, userId?: number): HourlySales[] {
    // The index is the hour of the day; hours without sales stay at zero.
    const hours = Array.from({ length: 24 }, (): HourlySales => ({ salesCount: 0, amount: 0 }))
    const rows = this.db.all<{ quarter: number; count: number; total: number }>(sql`
      select ${quarter} as quarter, count(*) as count, total(total) as total
      from ${SalesTable} where ${isIn(SalesTable, period, userId)} group by 1`)
    // Rows from different days can fall on the same hour, hence the adding up. The hour is taken
    // in local time here, not in the query.
    for (const { quarter, count, total } of rows) {
      const hour = hours[momentOfQuarter(quarter).getHours()]!
      hour.salesCount += count
      hour.amount += total
    }
    return hours
  }

  private recentSales(userId?: number): RecentSale[] {
    const { id, reference, createdAt, total, paymentStatus, dueAmount, status, customerId } = SalesTable
    // `and` ignores an undefined condition, which leaves everybody's sales. The id settles the
    // order of sales made at the same moment.
    return this.db
      .select({ id, reference, createdAt, total, paymentStatus, dueAmount, customerName: CustomersTable.name })
      .from(SalesTable)
      .leftJoin(CustomersTable, eq(CustomersTable.id, customerId))
      .where(and(eq(status, 'completed'), userId === undefined ? undefined : eq(SalesTable.userId, userId)))
      .orderBy(desc(createdAt), desc(id))
      .limit(recentSales)
      .all()
  }
}

/** All but yesterday's end with today. */
function periodsOf(now: Date) {
  const to = lastSecondOf(now)
  // setDate keeps the clock time where subtracting 24 hours could shift it over a change to summer
  // time. On the 1st it goes back to the last day of the month before.
  const sameHourYesterday = new Date(new Date(now).setDate(now.getDate() - 1))
  // On 14 May the week starts on the 8th, the month on the 1st (1 - 14 = -13 days) and the thirty
  // days on 15 April.
  return {
    today: { from: startOfDay(now), to },
    yesterday: { from: startOfDay(now, -1), to: sameHourYesterday },
    week: { from: startOfDay(now, -6), to },
    month: { from: startOfDay(now, 1 - now.getDate()), to },
    thirtyDays: { from: startOfDay(now, -29), to },
  }
}

/**
 * Spreading false adds no keys, so without the right to profit both fields are absent rather than
 * undefined.
 */
const periodFigures = (report: SalesReport, seesProfit: boolean): PeriodFigures => ({
  salesCount: report.salesCount,
  totalSales: report.totalSales,
  ...(seesProfit && { profit: profitOf(netTrade(report)), marginPercent: marginPercent(netTrade(report)) }),
})

/**
 * Gives a row for each day, both ends included and days without sales at zero: 1 to 14 May makes
 * 13 + 1 rows.
 */
function everyDay({ from, to }: Period, sold: ReportDay[], seesProfit: boolean): DashboardDay[] {
  // Keyed by time value, as two Date objects for the same day would be different Map keys. A sold
  // day is found below only if it is the very instant that startOfDay gives.
  const soldOn = new Map(sold.map(day => [day.day.getTime(), day]))
  return Array.from({ length: daysBetween(from, to) + 1 }, (_, index) => {
    const day = startOfDay(from, index)
    const { salesCount = 0, salesTotal = 0, revenue = 0, cost = 0 } = soldOn.get(day.getTime()) ?? {}
    return { day, salesCount, salesTotal, ...(seesProfit && { profit: revenue - cost }) }
  })
}

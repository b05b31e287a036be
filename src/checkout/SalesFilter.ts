import { startOfDay } from '../common/days'

/** The periods that the history of sales is read by. */
export const SalesPeriod = {
  today: "Aujourd'hui",
  yesterday: 'Hier',
  thisWeek: 'Cette semaine',
  thisMonth: 'Ce mois',
  custom: 'Personnalisé',
}
export type SalesPeriod = keyof typeof SalesPeriod

export interface SalesFilter {
  period: SalesPeriod
  /** Of a period of one's own: its first day, and the day after its last. */
  from?: Date
  to?: Date
  /** Of one seller alone. */
  userId?: number
}

/** Both ends count. */
export function salesPeriodRange({ period, from, to }: SalesFilter, now = new Date()): { from: Date; to: Date } {
  const today = startOfDay(now)
  const tomorrow = startOfDay(now, 1)
  if (period === 'yesterday') return { from: startOfDay(now, -1), to: today }
  if (period === 'thisWeek') return { from: startOfDay(now, -((now.getDay() + 6) % 7)), to: tomorrow }
  if (period === 'thisMonth') return { from: new Date(now.getFullYear(), now.getMonth()), to: tomorrow }
  if (period === 'custom') return { from: from ?? today, to: to ?? tomorrow }
  return { from: today, to: tomorrow }
}

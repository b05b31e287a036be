/** The paid orders of one waiter, one place or one kind. */
export interface DiningReportRow {
  label: string
  orders: number
  covers: number
  amount: number
  /** How long they were open in all, in seconds. */
  duration: number
}

/** The largest amounts first. */
export interface DiningReport {
  byWaiter: DiningReportRow[]
  byPlace: DiningReportRow[]
  byType: DiningReportRow[]
  total: DiningReportRow
}

/** In whole seconds. */
export const averageDuration = ({ duration, orders }: DiningReportRow) =>
  orders > 0 ? Math.floor(duration / orders) : 0

/** "45 min", "2h05" */
export function formatAverageDuration(seconds: number): string {
  if (seconds === 0) return '—'
  const [hours, minutes] = [Math.floor(seconds / 3600), Math.floor(seconds / 60) % 60]
  return hours > 0 ? `${hours}h${String(minutes).padStart(2, '0')}` : `${minutes} min`
}

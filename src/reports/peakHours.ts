import type { HourlySales } from './DashboardStats'

const isActive = ({ salesCount }: HourlySales) => salesCount >= 1

const mostSales = (hours: HourlySales[]) => Math.max(...hours.map(({ salesCount }) => salesCount))

/** The first of the busiest hours; none without sales. */
export function peakHour(hours: HourlySales[]): number | undefined {
  return hours.some(isActive) ? hours.findIndex(({ salesCount }) => salesCount === mostSales(hours)) : undefined
}

export interface ShownHour extends HourlySales {
  hour: number
  isPeak: boolean
}

/** From the hour before the first sale to the one after the last; none without sales. */
export function shownHours(hours: HourlySales[]): ShownHour[] {
  const peak = mostSales(hours)
  const from = Math.max(0, hours.findIndex(isActive) - 1)
  return hours
    .map((sales, hour) => ({ ...sales, hour, isPeak: isActive(sales) && sales.salesCount === peak }))
    .slice(from, hours.findLastIndex(isActive) + 2)
    .filter(() => peak > 0)
}

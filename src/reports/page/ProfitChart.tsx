/*
 * Draws two bars per day, revenue and profit, on one scale that spans both. Labels and bar width
 * adapt to the number of days, so that long periods still fit.
 */
import { formatDate, formatMoney } from '../../common/format'
import { hueAccentColor } from '../../ui/tokens'
import { profitOf, type ReportDay } from '../SalesReport'
import { BarsChart } from './BarsChart'

const mostLabels = 10
const mostWideBars = 20

export function ProfitChart({ days }: { days: ReportDay[] }) {
  // Zero is part of both bounds, so the baseline stays in view; only profit is looked at for the
  // lower one.
  const highest = Math.max(0, ...days.flatMap(day => [day.revenue, profitOf(day)]))
  const lowest = Math.min(0, ...days.map(profitOf))
  // For 31 days this is ceil(3.1) = 4, so days 1, 5, 9 and so on are named.
  const everyNth = Math.ceil(days.length / mostLabels)
  // 20 days still get wide bars, 21 get narrow ones.
  const barWidth = days.length <= mostWideBars ? 12 : 5
  const revenue = {
    value: (day: ReportDay) => day.revenue,
    color: () => hueAccentColor('officine'),
    text: (day: ReportDay) => `${formatDate(day.day)}\nCA HT : ${formatMoney(day.revenue)}`,
  }
  const profit = {
    value: profitOf,
    color: () => hueAccentColor('indigo'),
    text: (day: ReportDay) => `${formatDate(day.day)}\nBénéfice : ${formatMoney(profitOf(day))}`,
  }
  return (
    <BarsChart
      rows={days}
      series={[revenue, profit]}
      labelOf={({ day }, index) => (index % everyNth === 0 ? formatDate(day).slice(0, 5) : '')}
      barWidth={barWidth}
      cornerRadius={barWidth / 2.5}
      range={[lowest, highest > 0 ? highest * 1.1 : 1]}
      showsAmounts
      height={240}
    />
  )
}

/*
 * Draws the hours given by shownHours as one series of bars, with the peak in its own colour and a
 * bold label, or a notice when there are none.
 */
import { formatMoney } from '../../common/format'
import { hueAccentColor } from '../../ui/tokens'
import type { HourlySales } from '../DashboardStats'
import { type ShownHour, shownHours } from '../peakHours'
import { BarsChart } from './BarsChart'
import { SectionNotice } from './SectionCard'

/** Beyond that many hours, only every second one has room for its name. */
const mostLabels = 12

export function PeakHoursChart({ hours }: { hours: HourlySales[] }) {
  const shown = shownHours(hours)
  // Must come before Math.max below, which would give -Infinity for an empty list and so an
  // unusable range.
  if (shown.length === 0) return <SectionNotice text="Pas encore assez de ventes" />
  // Up to 12 hours, each bar has its label. With 13 or more, odd hours lose theirs, except the
  // peak, which keeps its label even at 11 h.
  const isNamed = ({ hour, isPeak }: ShownHour) => shown.length <= mostLabels || hour % 2 === 0 || isPeak
  const most = Math.max(...shown.map(({ salesCount }) => salesCount))
  const sales = {
    value: ({ salesCount }: ShownHour) => salesCount,
    color: ({ isPeak }: ShownHour) => (isPeak ? hueAccentColor('violet') : 'var(--control)'),
    text: ({ hour, salesCount, amount }: ShownHour) =>
      `${hour}\u202fh : ${salesCount} vente(s)\n${formatMoney(amount)}`,
  }
  return (
    <BarsChart
      rows={shown}
      series={[sales]}
      labelOf={hour => (isNamed(hour) ? `${hour.hour}\u202fh` : '')}
      isLabelStrong={({ isPeak }) => isPeak}
      barWidth={14}
      cornerRadius={4}
      range={[0, most * 1.2]}
      height={220}
    />
  )
}

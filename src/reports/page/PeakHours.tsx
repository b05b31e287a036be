/*
 * Shows sales by hour of the day in a card whose subtitle names the busiest hour. PeakHours and
 * PeakHoursChart both start from the same hours: one asks peakHour for the subtitle, the other
 * asks shownHours for the bars and their highlight.
 */
import { Clock } from 'lucide-react'
import { formatMoney } from '../../common/format'
import { hueAccentColor } from '../../ui/tokens'
import type { HourlySales } from '../DashboardStats'
import { peakHour, type ShownHour, shownHours } from '../peakHours'
import { BarsChart } from './BarsChart'
import { ReportNotice, ReportSectionCard } from './ReportSectionCard'

export function PeakHours({ hours }: { hours: HourlySales[] }) {
  const peak = peakHour(hours)
  // A peak of 10 reads "pic entre 10 h et 11 h"; without a peak the subtitle is just the 30 days.
  const when = peak === undefined ? '' : ` · pic entre ${peak}\u202fh et ${peak + 1}\u202fh`
  return (
    <ReportSectionCard icon={Clock} hue="violet" title="Heures de pointe" subtitle={`30 jours${when}`}>
      <PeakHoursChart hours={hours} />
    </ReportSectionCard>
  )
}

/** Beyond that many hours, only every second one has room for its name. */
const mostLabels = 12

/**
 * The empty case has to return before the maximum is taken, since Math.max of nothing is
 * -Infinity. The range ends at 1.2 times the tallest bar, so 50 sales give a top of 60.
 */
function PeakHoursChart({ hours }: { hours: HourlySales[] }) {
  const shown = shownHours(hours)
  if (shown.length === 0) return <ReportNotice text="Pas encore assez de ventes" />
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

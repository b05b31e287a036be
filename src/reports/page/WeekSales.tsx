/*
 * Charts the sales of the last days as bars, with the profit beside them for those who may see it.
 * The card decides on the legend and the subtitle, and the chart turns the days into one or two
 * series for the bars. Both take seesProfit, so that legend and bars agree.
 */
import { ChartColumn } from 'lucide-react'
import { formatDate, formatMoney } from '../../common/format'
import { hueAccentColor } from '../../ui/tokens'
import type { DashboardDay } from '../DashboardStats'
import { shortWeekday } from '../dashboardDayLabel'
import { profitBeforeReturns } from '../SalesReport'
import { BarsChart } from './BarsChart'
import { ChartLegendEntry } from './ChartLegendEntry'
import { ReportSectionCard } from './ReportSectionCard'

interface WeekSalesProps {
  days: DashboardDay[]
  /**
   * Only matters together with seesProfit: the subtitle then says that the profit is the one
   * before returns.
   */
  hasReturns: boolean
  seesProfit: boolean
}

export const WeekSales = ({ days, hasReturns, seesProfit }: WeekSalesProps) => (
  <ReportSectionCard
    icon={ChartColumn}
    hue="officine"
    title="7 derniers jours"
    subtitle={seesProfit && hasReturns ? profitBeforeReturns : undefined}
    trailing={
      seesProfit && (
        <div className="flex gap-3">
          <ChartLegendEntry hue="officine" label="Ventes TTC" />
          <ChartLegendEntry hue="indigo" label="Bénéfice" />
        </div>
      )
    }
  >
    <WeekSalesChart days={days} seesProfit={seesProfit} />
  </ReportSectionCard>
)

/** The last day is today. A day's loss is drawn as no profit. */
function WeekSalesChart({ days, seesProfit }: Omit<WeekSalesProps, 'hasReturns'>) {
  // Sales alone set the scale, for the profit bars too. The range adds 15 % of room above the
  // highest bar: 1000 gives 0 to 1150. Without sales it is 0 to 1, so that it never has a height
  // of zero.
  const most = Math.max(...days.map(({ salesTotal }) => salesTotal))
  const isToday = (_: DashboardDay, index: number) => index === days.length - 1
  // A day without a profit counts as 0, like a loss.
  const gain = ({ profit = 0 }: DashboardDay) => Math.max(0, profit)
  const sales = {
    value: ({ salesTotal }: DashboardDay) => salesTotal,
    color: () => hueAccentColor('officine'),
    text: ({ day, salesTotal }: DashboardDay) => `${formatDate(day)}\nVentes : ${formatMoney(salesTotal)}`,
  }
  const profit = {
    value: gain,
    color: () => hueAccentColor('indigo'),
    // Uses the same floor as the bar, so a loss of 500 reads as 0 here too.
    text: (day: DashboardDay) => `${formatDate(day.day)}\nBénéfice : ${formatMoney(gain(day))}`,
  }
  return (
    <BarsChart
      rows={days}
      series={seesProfit ? [sales, profit] : [sales]}
      labelOf={(day, index) => (isToday(day, index) ? 'Auj.' : shortWeekday(day.day))}
      isLabelStrong={isToday}
      barWidth={14}
      cornerRadius={4}
      range={[0, most > 0 ? most * 1.15 : 1]}
      showsAmounts
      height={220}
    />
  )
}

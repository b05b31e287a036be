/*
 * Shows the dining report of the chosen period as overall figures and a table. One request brings
 * the rows by waiter, by table and by type together, so changing the grouping only picks another
 * list from the same report. An empty period shows a notice in place of the figures, which also
 * keeps the averages from dividing by 0 orders.
 */
import { useQuery } from '@tanstack/react-query'
import { UtensilsCrossed } from 'lucide-react'
import { useState } from 'react'
import { formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import type { Topic } from '../../link/topics'
import { OvLoading } from '../../ui/OvLoading'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import { averageDuration, type DiningReport, type DiningReportRow, formatAverageDuration } from '../DiningReport'
import type { ReportPeriod } from '../reportPeriod'
import { ReportNotice, ReportSectionCard } from './ReportSectionCard'

const shown: Topic[] = ['diningOrders', 'diningRoom', 'sales', 'users']

/**
 * The values are the names of the report's lists, read as report[grouping]; the labels serve both
 * the control and the first column's heading.
 */
const groupings = [
  { value: 'byWaiter', label: 'Serveur' },
  { value: 'byPlace', label: 'Table' },
  { value: 'byType', label: 'Type' },
] as const

export function DiningReportTab({ period: { from, to } }: { period: ReportPeriod }) {
  const [grouping, setGrouping] = useState<(typeof groupings)[number]['value']>('byWaiter')
  // The period is part of the key, so another period is another query, with its own loading state.
  // With no cache time, a result is dropped once nothing shows it, and coming back to it reads it
  // again.
  const dining = useQuery({
    queryKey: [shown, 'dining', from, to],
    queryFn: () => host.reports.diningReport({ from, to }),
    gcTime: 0,
  })
  // Both can be set at once: when a later reading fails, the last report stays on screen below the
  // error.
  const { data: report, error } = dining
  // Always found, as the grouping can only be one of the values above.
  const title = groupings.find(({ value }) => value === grouping)!.label
  return (
    <ReportSectionCard
      icon={UtensilsCrossed}
      hue="teal"
      title="Restaurant"
      trailing={
        <OvSegmentedControl
          label="Regrouper par"
          segments={[...groupings]}
          selected={grouping}
          onChange={setGrouping}
        />
      }
    >
      {dining.isPending && <OvLoading />}
      {error && <ReportNotice text={`Erreur : ${error.message}`} />}
      {report?.total.orders === 0 && <ReportNotice text="Aucune commande de salle payée sur cette période" />}
      {report && report.total.orders > 0 && (
        <>
          <DiningFigures total={report.total} />
          <DiningTable title={title} rows={report[grouping]} />
        </>
      )}
    </ReportSectionCard>
  )
}

/**
 * Expects at least one order, which the caller has checked. With 4 orders, 10 covers and an amount
 * of 200, the average ticket is 50 and a cover 20; without covers that last figure is left out.
 */
const DiningFigures = ({ total }: { total: DiningReport['total'] }) => (
  <div className="flex flex-wrap gap-x-7 gap-y-3">
    <ReportFigure label="Commandes" value={String(total.orders)} />
    <ReportFigure label="Couverts" value={String(total.covers)} />
    <ReportFigure label="Ticket moyen" value={formatMoney(total.amount / total.orders)} />
    {total.covers > 0 && <ReportFigure label="Par couvert" value={formatMoney(total.amount / total.covers)} />}
    <ReportFigure label="Durée moyenne" value={formatAverageDuration(averageDuration(total))} />
  </div>
)

const ReportFigure = ({ label, value }: { label: string; value: string }) => (
  <div>
    <div className="mb-1 body-12 text-muted">{label}</div>
    <div className="figure-18">{value}</div>
  </div>
)

/**
 * Headings in the order of the cells in DiningTable's rows: a column added, moved or removed must
 * change in both places.
 */
const figures = ['Commandes', 'Couverts', 'CA', 'Ticket moyen', 'Par couvert', 'Durée moy.']

/**
 * Each row stands for at least one order, so the average ticket can be divided without a check.
 * Covers may be 0, as nothing requires them, and then show a dash. Labels are unique within a
 * grouping, which lets them serve as keys.
 */
const DiningTable = ({ title, rows }: { title: string; rows: DiningReportRow[] }) => (
  <div className="overflow-x-auto rounded-[14px] border border-card">
    <table className="w-full body-13 whitespace-nowrap tabular-nums [&_td]:px-3 [&_td]:py-2.5 [&_th]:px-3 [&_th]:py-2.5">
      <thead>
        <tr className="bg-fill body-12 text-secondary">
          <th className="text-left font-semibold">{title}</th>
          {figures.map(figure => (
            <th key={figure} className="text-right font-semibold">
              {figure}
            </th>
          ))}
        </tr>
      </thead>
      <tbody className="divide-y divide-divider">
        {rows.map(row => (
          <tr key={row.label} className="text-right">
            <td className="text-left font-bold">{row.label}</td>
            <td>{row.orders}</td>
            <td>{row.covers || '—'}</td>
            <td className="font-bold">{formatMoney(row.amount)}</td>
            <td>{formatMoney(row.amount / row.orders)}</td>
            <td>{row.covers > 0 ? formatMoney(row.amount / row.covers) : '—'}</td>
            <td>{formatAverageDuration(averageDuration(row))}</td>
          </tr>
        ))}
      </tbody>
    </table>
  </div>
)

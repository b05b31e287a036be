/*
 * Shows the team's sales for the day or the month in a report card, one bar to a person. The
 * chosen period is the only state; it selects one of the two lists given as props, and the bars
 * are scaled anew to that list.
 */
import { Users } from 'lucide-react'
import { useState } from 'react'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import type { TeamSalesRow } from '../DashboardStats'
import { ReportNotice, ReportSectionCard } from './ReportSectionCard'
import { ShareBarRow } from './ShareBarRow'

const periods = [
  { value: 'today', label: 'Jour' },
  { value: 'month', label: 'Mois' },
] as const

export function TeamSalesList(team: { today: TeamSalesRow[]; month: TeamSalesRow[] }) {
  const [period, setPeriod] = useState<'today' | 'month'>('today')
  const rows = team[period]
  // Relies on rows sorted from the greatest amount down: 80 after a first row of 320 gives a share
  // of 0.25. An empty list gives 0 here, and the notice takes the place of the bars.
  const most = rows[0]?.amount ?? 0
  return (
    <ReportSectionCard
      icon={Users}
      hue="officine"
      title="Ventes de l'équipe"
      trailing={<OvSegmentedControl label="Période" segments={[...periods]} selected={period} onChange={setPeriod} />}
    >
      {rows.length === 0 && <ReportNotice text="Aucune vente sur la période" />}
      {rows.map(({ userName, salesCount, amount }, index) => (
        <ShareBarRow
          key={index}
          label={userName}
          note={`${salesCount} vente(s)`}
          amount={amount}
          share={most > 0 ? amount / most : 0}
          hue="officine"
        />
      ))}
    </ReportSectionCard>
  )
}

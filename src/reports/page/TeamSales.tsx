/*
 * Lists what the members of a team sold, today or this month, with bars measured against the first
 * row. Both lists come in as props, so the switch only picks one of them and loads nothing.
 */
import { Users } from 'lucide-react'
import { useState } from 'react'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import type { TeamSalesRow } from '../DashboardStats'
import { SectionCard, SectionNotice } from './SectionCard'
import { ShareBarRow } from './ShareBarRow'

const periods = [
  { value: 'today', label: 'Jour' },
  { value: 'month', label: 'Mois' },
] as const

export function TeamSales(team: { today: TeamSalesRow[]; month: TeamSalesRow[] }) {
  const [period, setPeriod] = useState<'today' | 'month'>('today')
  const rows = team[period]
  // The first row must hold the greatest amount, as it sets the full bar: with 200 and 50 the
  // shares are 1 and 0.25. If it is 0, the shares are 0 and nothing is divided.
  const most = rows[0]?.amount ?? 0
  return (
    <SectionCard
      icon={Users}
      hue="officine"
      title="Ventes de l'équipe"
      trailing={<OvSegmentedControl label="Période" segments={[...periods]} selected={period} onChange={setPeriod} />}
    >
      {rows.length === 0 && <SectionNotice text="Aucune vente sur la période" />}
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
    </SectionCard>
  )
}

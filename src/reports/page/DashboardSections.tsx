/*
 * Holds the cards of a dashboard: the week, peak hours, team, categories, best-selling articles
 * and latest sales. Each takes figures already computed and only chooses how to show them, inside
 * a common section card with a notice when a list is empty. Lists are shown in the order received,
 * so their ranks and bar lengths depend on the caller having sorted them. The only state kept here
 * is the period chosen for the team.
 */
import { ChartColumn, Clock, Layers, Receipt, Trophy, Users } from 'lucide-react'
import { useState } from 'react'
import { hueForColorHex } from '../../catalog/hueForColorHex'
import { useCategories } from '../../catalog/page/useCatalogue'
import { saleDetailStatusChip } from '../../checkout/saleStatusChips'
import { formatMoney, formatQuantity, relativeDateTimeLabel } from '../../common/format'
import { roundHalfAway } from '../../common/roundHalfAway'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import type { DashboardDay, DashboardStats, HourlySales, RecentSale, TeamSalesRow } from '../DashboardStats'
import { peakHour } from '../peakHours'
import { ChartLegend } from './ChartLegend'
import { PeakHoursChart } from './PeakHoursChart'
import { SectionCard, SectionNotice } from './SectionCard'
import { ShareBarRow } from './ShareBarRow'
import { WeekSalesChart } from './WeekSalesChart'

/**
 * Without the right to see profit, the legend goes and the chart is told so as well.
 */
export const WeekSales = ({ days, seesProfit }: { days: DashboardDay[]; seesProfit: boolean }) => (
  <SectionCard
    icon={ChartColumn}
    hue="officine"
    title="7 derniers jours"
    trailing={seesProfit && <ChartLegend entries={{ 'Ventes TTC': 'officine', Bénéfice: 'indigo' }} />}
  >
    <WeekSalesChart days={days} seesProfit={seesProfit} />
  </SectionCard>
)

export function PeakHours({ hours }: { hours: HourlySales[] }) {
  // Undefined when there is no peak to name, and the subtitle is then just "30 jours". A peak of
  // 11 adds "pic entre 11 h et 12 h".
  const peak = peakHour(hours)
  const when = peak === undefined ? '' : ` · pic entre ${peak}\u202fh et ${peak + 1}\u202fh`
  return (
    <SectionCard icon={Clock} hue="violet" title="Heures de pointe" subtitle={`30 jours${when}`}>
      <PeakHoursChart hours={hours} />
    </SectionCard>
  )
}

/**
 * The values double as the names of the two lists TeamSales receives, so they must match its
 * props.
 */
const periods = [
  { value: 'today', label: 'Jour' },
  { value: 'month', label: 'Mois' },
] as const

/**
 * Both periods arrive together, so switching between them needs no new request.
 */
export function TeamSales(team: { today: TeamSalesRow[]; month: TeamSalesRow[] }) {
  const [period, setPeriod] = useState<'today' | 'month'>('today')
  const rows = team[period]
  // The first row sets the full bar: amounts of 400 and 100 give shares of 1 and 0.25. Where it is
  // 0 or missing, the bars stay empty instead of dividing by 0.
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

export function CategorySales({ categories }: { categories: DashboardStats['categories'] }) {
  // Sales carry only the category's name, so its colour is looked up by name; one that is no
  // longer known has no colour to pass on.
  const known = useCategories()
  // Taken over all categories although only six are shown, so the percentages on screen may add up
  // to less than 100.
  const total = categories.reduce((sum, { revenue }) => sum + revenue, 0)
  // Bars compare with the first category, percentages with the total: 300 and 100 show 75% and
  // 25%, but a full bar and a third of one.
  const most = categories[0]?.revenue ?? 0
  return (
    <SectionCard icon={Layers} hue="orange" title="Ventes par catégorie (mois)">
      {categories.length === 0 && <SectionNotice text="Aucune vente ce mois-ci" />}
      {categories.slice(0, 6).map(({ label, revenue }) => (
        <ShareBarRow
          key={label}
          label={label}
          note={total > 0 ? `${roundHalfAway((revenue / total) * 100)}\u202f% des ventes` : undefined}
          amount={revenue}
          share={total > 0 ? revenue / most : 0}
          hue={hueForColorHex(known.find(({ name }) => name === label)?.color)}
        />
      ))}
    </SectionCard>
  )
}

/**
 * The rank is simply the position in the list; equal quantities still get different ranks.
 */
export const TopProducts = ({ products }: { products: DashboardStats['topProducts'] }) => (
  <SectionCard icon={Trophy} hue="orange" title="Articles les plus vendus (mois)">
    {products.length === 0 && <SectionNotice text="Aucune vente ce mois-ci" />}
    <div className="divide-y divide-divider">
      {products.map(({ label, quantity }, index) => (
        <div key={index} className="flex items-center gap-3 py-2.25">
          <Rank place={index + 1} />
          <span className="min-w-0 flex-1 truncate body-13 font-semibold">{label}</span>
          <span className="body-13 font-bold tabular-nums">{formatQuantity(quantity)} vendu(s)</span>
        </div>
      ))}
    </div>
  </SectionCard>
)

/**
 * The first three places stand out in colour, the others stay neutral.
 */
const Rank = ({ place }: { place: number }) => (
  <span
    className={`flex size-7 items-center justify-center rounded-[9px] body-13 font-bold ${place <= 3 ? 'bg-ok-tint text-ok-ink' : 'bg-fill text-secondary'}`}
  >
    {place}
  </span>
)

export const RecentSales = ({ sales }: { sales: RecentSale[] }) => (
  <SectionCard
    icon={Receipt}
    hue="officine"
    title="Dernières ventes"
    trailing={<OvButton label="Voir tout" variant="ghost" size="small" action={() => go('/sales')} />}
  >
    {sales.length === 0 && <SectionNotice text="Aucune vente pour le moment" />}
    <div className="divide-y divide-divider">
      {sales.map(sale => (
        <RecentSaleRow key={sale.id} {...sale} />
      ))}
    </div>
  </SectionCard>
)

/**
 * The whole row is one button that opens the sale; a sale without a customer name is shown as a
 * counter sale.
 */
const RecentSaleRow = (sale: RecentSale) => (
  <button
    type="button"
    onClick={() => go(`/sales/${sale.id}`)}
    className="flex w-full items-center gap-2.5 py-2.25 text-left hover:bg-surface-hovered"
  >
    <span className="min-w-0 flex-1">
      <span className="block truncate body-13 font-semibold">{sale.customerName ?? 'Client comptoir'}</span>
      <span className="block truncate body-12 text-muted">
        {sale.reference} · {relativeDateTimeLabel(sale.createdAt)}
      </span>
    </span>
    <span className="flex flex-col items-end gap-1">
      <OvMoneyText amount={sale.total} size={14} />
      <PaymentChip {...sale} />
    </span>
  </button>
)

/**
 * Anything but fully paid gets the warning tone, and the amount still due is added only when there
 * is one.
 */
function PaymentChip({ paymentStatus, dueAmount }: RecentSale) {
  const { label } = saleDetailStatusChip({ paymentStatus })
  if (paymentStatus === 'paid') return <OvChip label={label} tone="ok" />
  return <OvChip label={dueAmount > 0 ? `${label} · reste ${formatMoney(dueAmount)}` : label} tone="warn" />
}

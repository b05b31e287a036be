/*
 * Loads the dashboard's figures in one query and lays them out as a page of cards. DashboardScreen
 * owns the query and its reloading, by button or by pulling down; DashboardView receives the
 * loaded figures and hands each section its part. The right to view reports decides whether profit
 * and team sales appear, and in which order the cards stand.
 */
import { queryOptions, usePrefetchQuery, useQuery } from '@tanstack/react-query'
import { RefreshCw } from 'lucide-react'
import { useAuth } from '../../auth/page/useAuth'
import { formatMoment, formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import type { Topic } from '../../link/topics'
import { BelowWindow } from '../../ui/BelowWindow'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvPullToRefresh } from '../../ui/OvPullToRefresh'
import type { Dashboard } from '../DashboardStats'
import { dashboardDayLabel } from '../dashboardDayLabel'
import { AlertsGrid } from './AlertsGrid'
import { CategorySalesList } from './CategorySalesList'
import { KpiGrid } from './KpiGrid'
import { PeakHours } from './PeakHours'
import { RecentSales } from './RecentSales'
import { TeamSalesList } from './TeamSalesList'
import { TopProductsList } from './TopProductsList'
import { WeekSales } from './WeekSales'

/**
 * These topics stand first in the query key, ahead of the query's own name.
 */
const shown: Topic[] = [
  ...(['sales', 'returns', 'customers', 'users', 'rights', 'session', 'catalogue', 'categories', 'lots'] as const),
  ...(['movements', 'reviews', 'missing', 'duty', 'quotes', 'repairs', 'suppliers', 'supplierOrders'] as const),
  ...(['coverages', 'insurerBills'] as const),
]

/**
 * Shared by the prefetch and the query below: they must use the same key to meet in the cache.
 */
const dashboard = queryOptions({
  queryKey: [shown, 'dashboard'],
  queryFn: () => host.dashboard.load(),
  // The figures depend on the hour too: whoever comes back sees the last ones until they have been read again.
  refetchOnMount: 'always',
})

export function DashboardScreen() {
  // Asked for before the page is drawn: it takes the host a moment.
  usePrefetchQuery(dashboard)
  // On its own this would start loading only once mounted; it joins the request the prefetch has
  // already started. The prefetch does nothing when the cache knows the key, and then the reload
  // on mount brings new figures. The inner stats further down are the loaded figures, not this
  // query.
  const stats = useQuery(dashboard)
  return (
    <OvPageScaffold
      title="Tableau de bord"
      actions={<OvIconButton icon={RefreshCw} label="Actualiser" action={stats.refetch} />}
    >
      <OvPullToRefresh refresh={stats.refetch} className="h-full">
        <OvLoaded query={stats} failure="Impossible de charger le tableau de bord">
          {stats => <DashboardView stats={stats} />}
        </OvLoaded>
      </OvPullToRefresh>
    </OvPageScaffold>
  )
}

function DashboardView({ stats }: { stats: Dashboard }) {
  // With this right there are four cards below: team, categories, products, recent sales. Without
  // it there are three, the products moving up to the first place, and the last card, being odd,
  // spans the full width.
  const seesProfit = useAuth(({ permissions }) => permissions.allows('reports.view'))
  return (
    <div className="@container mx-auto max-w-350">
      <div className="flex flex-col gap-4 p-3">
        <DashboardHeader openSession={stats.openSession} />
        <AlertsGrid alerts={stats.alerts} />
        <KpiGrid stats={stats} seesProfit={seesProfit} />
        <div className="grid gap-4 @min-[860px]:grid-cols-[19fr_10fr]">
          <WeekSales days={stats.lastSevenDays} hasReturns={stats.weekHasReturns} seesProfit={seesProfit} />
          <PeakHours hours={stats.hourly} />
        </div>
        <BelowWindow>
          <div className="grid gap-4 *:last:odd:col-span-full @min-[860px]:grid-cols-2">
            {seesProfit && <TeamSalesList today={stats.teamToday} month={stats.teamMonth} />}
            {!seesProfit && <TopProductsList products={stats.topProducts} />}
            <CategorySalesList categories={stats.categories} />
            {seesProfit && <TopProductsList products={stats.topProducts} />}
            <RecentSales sales={stats.recentSales} />
          </div>
        </BelowWindow>
      </div>
    </div>
  )
}

function DashboardHeader({ openSession }: Pick<Dashboard, 'openSession'>) {
  const name = useAuth(({ user }) => user?.name) ?? ''
  // Only the first word of the name is used: "Prénom Nom" is greeted with "Bonjour Prénom". An
  // empty name gives an empty word, which the filter below drops, leaving "Bonjour" alone.
  const [firstName] = name.trim().split(/\s+/)
  // Without an open session this is empty too, and the line shows the day without a trailing
  // separator.
  const till =
    openSession &&
    `caisse ouverte depuis ${formatMoment(openSession.openedAt)} · fond ${formatMoney(openSession.openingAmount)}`
  return (
    <div>
      <h2 className="display-24">{['Bonjour', firstName].filter(Boolean).join(' ')}</h2>
      <p className="mt-1 text-muted">{[dashboardDayLabel(new Date()), till].filter(Boolean).join(' · ')}</p>
    </div>
  )
}

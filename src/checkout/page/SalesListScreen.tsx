/*
 * Lists the sales of a period by day, under their count and total. The days are read in one query
 * with a count and a sum each; the sales themselves come in portions, asked for by the rows being
 * drawn. SalesOfDays lays out the rows from the counts alone, and each row finds its sale by its
 * place in the whole period, so the days and salesInRange must agree on order and number. The
 * filter is part of both query keys, so that changing it reads other data.
 */
import { queryOptions, usePrefetchQuery, useQuery } from '@tanstack/react-query'
import clsx from 'clsx'
import { CalendarDays, ChevronRight, Plus, Receipt, RefreshCw, SlidersHorizontal, User, Wallet, X } from 'lucide-react'
import { useState } from 'react'
import { useActiveUsers } from '../../auth/page/useActiveUsers'
import { usePermissionSet } from '../../auth/page/useAuth'
import { startNewSale } from '../../cart/page/startNewSale'
import { formatCompactMoney, formatCount, formatDate, formatTime } from '../../common/format'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { Icon } from '../../ui/Icon'
import { openPage } from '../../ui/navigation'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvPullToRefresh } from '../../ui/OvPullToRefresh'
import { OvStatCard } from '../../ui/OvStatCard'
import { OvVirtualList } from '../../ui/OvVirtualList'
import type { ListedSale, SaleDayGroup } from '../host/SalesHistory'
import { type SalesFilter, SalesPeriod } from '../SalesFilter'
import { saleListStatusChip } from '../saleStatusChips'
import { chooseSalesFilter } from './SalesFilterSheet'

const today: SalesFilter = { period: 'today' }

export function SalesListScreen() {
  // What the user picked is kept apart from the filter in force, which is worked out at each
  // render. A seller chosen earlier thus stops counting as soon as the right is gone.
  const [chosen, setFilter] = useState(today)
  // Without this right, which may be taken away meanwhile, the sales are the user's own.
  const filter = usePermissionSet().allows('sales.view_all') ? chosen : { ...chosen, userId: undefined }
  // Here before the totals, so that all is drawn at once.
  usePrefetchQuery(salesFrom(filter, 0))
  // The prefetch above uses the same options as the first rows, so they find its request under the
  // same key and don't send a second one.
  const days = useQuery({
    queryKey: [['sales'], 'days', filter],
    queryFn: () => host.salesHistory.salesDays(filter),
  })
  // The sheet starts from the filter in force, which also stays when the sheet is left without an
  // answer.
  const openFilterSheet = async () => setFilter((await chooseSalesFilter(filter)) ?? filter)
  return (
    <OvPageScaffold
      title="Ventes"
      actions={
        <>
          <span className="relative inline-flex">
            <OvIconButton icon={SlidersHorizontal} label="Filtrer" action={openFilterSheet} />
            {(filter.period !== 'today' || filter.userId !== undefined) && (
              <span className="pointer-events-none absolute top-1.5 right-1.5 size-2 rounded-full bg-brand" />
            )}
          </span>
          <OvIconButton icon={RefreshCw} label="Actualiser" action={refresh} />
          <HeaderActionButton icon={Plus} label="Nouvelle vente" primary action={startNewSale} />
        </>
      }
    >
      <div className="flex h-full flex-col">
        <SalesTotals days={days.data} />
        <div className="flex shrink-0 gap-2 overflow-x-auto px-3 pb-3">
          <OvFilterChip label={SalesPeriod[filter.period]} icon={CalendarDays} selected action={openFilterSheet} />
          {filter.userId !== undefined && (
            <SellerChip
              userId={filter.userId}
              openFilterSheet={openFilterSheet}
              remove={() => setFilter({ ...filter, userId: undefined })}
            />
          )}
        </div>
        <div className="min-h-0 flex-1">
          <OvLoaded query={days} failure="Impossible de charger les ventes">
            {days => (days.length > 0 ? <SalesOfDays days={days} filter={filter} /> : <NoSale filter={filter} />)}
          </OvLoaded>
        </div>
      </div>
    </OvPageScaffold>
  )
}

const refresh = () => readAgain('sales')

function SalesTotals({ days }: { days?: SaleDayGroup[] }) {
  // Undefined while the days are still being read, but 0 for a period without sales, thanks to the
  // starting value. The count then shows a blank or a real zero accordingly; the blank is a
  // no-break space, which keeps the line's height.
  const sum = (figure: 'count' | 'total') => days?.reduce((sum, day) => sum + day[figure], 0)
  const count = sum('count')
  return (
    <div className="grid shrink-0 grid-cols-2 gap-3 p-3">
      <OvStatCard
        icon={Receipt}
        hue="officine"
        label="Ventes"
        value={<span className="figure-26">{count === undefined ? '\u00a0' : formatCount(count)}</span>}
      />
      <OvStatCard icon={Wallet} hue="indigo" label="Total" value={<OvMoneyText amount={sum('total')} size={26} />} />
    </div>
  )
}

interface SellerChipProps {
  userId: number
  openFilterSheet: () => void
  remove: () => void
}

function SellerChip({ userId, openFilterSheet, remove }: SellerChipProps) {
  const sellers = useActiveUsers()
  const name = sellers.data?.find(({ id }) => id === userId)?.name
  // A known name wins, even if reading the sellers again has failed. Otherwise the label tells
  // apart a list still on its way, one that failed, and one that arrived without this user.
  const label = name ?? (sellers.isPending ? '...' : sellers.isError ? 'Utilisateur' : 'Inconnu')
  return (
    <>
      <OvFilterChip label={label} icon={User} hue="rose" selected action={openFilterSheet} />
      <OvIconButton icon={X} label="Retirer le filtre utilisateur" compact action={remove} />
    </>
  )
}

/**
 * Wrapped in the pull to refresh as well, so that an empty period can be read again by the same
 * gesture as a full one.
 */
const NoSale = ({ filter }: { filter: SalesFilter }) => (
  <OvPullToRefresh refresh={refresh} className="h-full">
    <OvEmptyState
      pattern="corner"
      title="Aucune vente"
      text={`Aucune vente pour ${SalesPeriod[filter.period].toLowerCase()}`}
    />
  </OvPullToRefresh>
)

/** The head of a day or, under it, one of its sales. */
interface SalesRow {
  day: SaleDayGroup
  /** Among all sales of the period. */
  place?: number
  /**
   * A day with a single sale has both marks on the same row, which then gets round corners at top
   * and bottom.
   */
  isFirst?: boolean
  isLast?: boolean
}

/**
 * Place 0 is a valid key, hence ?? and not ||. Sales have numbers and heads have date strings as
 * keys, so the two can't clash.
 */
const keyOf = ({ day, place }: SalesRow) => place ?? day.day.toISOString()

function SalesOfDays({ days, filter }: { days: SaleDayGroup[]; filter: SalesFilter }) {
  // Runs on across the days and must not start again at each one. Days with 2 and 3 sales give
  // head, 0, 1, head, 2, 3, 4, and these places are what the rows use to find their sales.
  let place = 0
  const rows = days.flatMap((day): SalesRow[] => [
    { day },
    ...Array.from({ length: day.count }, (_, index) => ({
      day,
      place: place++,
      isFirst: index === 0,
      isLast: index === day.count - 1,
    })),
  ])
  // The filter goes in as text, so equal filters count as the same choice even when the object is
  // new. JSON leaves out undefined fields: a filter with userId undefined equals one without it.
  return (
    <OvVirtualList
      rows={rows}
      choice={JSON.stringify(filter)}
      keyOf={keyOf}
      rowHeight={65}
      refresh={refresh}
      className="h-full px-3"
    >
      {row => (row.place === undefined ? <SaleDayHead {...row.day} /> : <SaleListRow {...row} filter={filter} />)}
    </OvVirtualList>
  )
}

/**
 * Count and sum come from the day's group, so the head is complete before any of its sales has
 * been read.
 */
const SaleDayHead = ({ day, count, total }: SaleDayGroup) => (
  <h2 className="flex items-center justify-between px-1 pt-2 pb-2 body-13 font-semibold text-secondary tabular-nums">
    <span>{formatDate(day)}</span>
    <span>
      {count} ventes • {formatCompactMoney(total)}
    </span>
  </h2>
)

/**
 * The default only satisfies the type: rows without a place are heads and are drawn by
 * SaleDayHead.
 */
function SaleListRow({ place = 0, isFirst, isLast, filter }: SalesRow & { filter: SalesFilter }) {
  // Place 257 gives index 57 in the portion starting at 200. Rows 200 to 299 thus share one query
  // key, and React Query asks once for all of them.
  const index = place % portion
  const sale = useQuery(salesFrom(filter, place - index)).data?.[index]
  // Until its portion is there the row is an empty button without a click action, but already has
  // its minimum height. Only the first row of a day draws a top border; otherwise two would meet
  // between neighbours.
  return (
    <button
      type="button"
      onClick={sale && (() => openPage(`/sales/${sale.id}`))}
      className={clsx(
        'flex min-h-16 w-full items-center gap-3 border border-card bg-surface px-4 py-2.5 text-left hover:bg-surface-hovered',
        isFirst ? 'rounded-t-card' : 'border-t-0',
        isLast && 'mb-3 rounded-b-card',
      )}
    >
      {sale && <SaleInRow sale={sale} />}
    </button>
  )
}

/**
 * Serves both as the number of sales asked for and as the divisor that gives a row its index. The
 * two must stay the same number, or rows would show the wrong sales.
 */
const portion = 100
/**
 * The place has to be a multiple of portion, as SaleListRow makes it. Any other start would be
 * cached as a separate portion overlapping its neighbours.
 */
const salesFrom = (filter: SalesFilter, place: number) =>
  queryOptions({
    queryKey: [['sales', 'customers'], 'list', filter, place],
    queryFn: () => host.salesHistory.salesInRange(filter, place, portion),
    // A row has no room to say why.
    throwOnError: true,
  })

function SaleInRow({ sale }: { sale: ListedSale }) {
  // A cancelled sale stays in the list and can still be opened; only its badge and amount are
  // greyed.
  const isCancelled = sale.status === 'cancelled'
  return (
    <>
      <OvIconBadge icon={Receipt} hue={isCancelled ? 'slate' : 'officine'} size={40} />
      <span className="min-w-0 flex-1">
        <span className="block truncate font-semibold">{sale.reference}</span>
        <span className="flex body-13 whitespace-pre text-muted">
          <span className="truncate">{sale.customerName ?? 'Client comptoir'}</span> • {formatTime(sale.createdAt)}
        </span>
      </span>
      <span className="flex shrink-0 flex-col items-end gap-1">
        <OvMoneyText amount={sale.total} size={15} color={isCancelled ? 'var(--disabled)' : undefined} />
        <OvChip {...saleListStatusChip(sale)} />
      </span>
      <Icon icon={ChevronRight} className="text-muted" />
    </>
  )
}

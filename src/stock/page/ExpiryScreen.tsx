/*
 * Lists the lots that have expired or soon will, grouped by urgency, below a card of totals for
 * each group. The totals come first and fix the whole layout: how many rows there are, and at
 * which place each group starts. Each row then finds its own lot by its place, in portions read
 * from the host when needed. This works only while the host orders the lots as the groups are
 * ordered here. An expired lot can be written off from its row.
 */
import { queryOptions, usePrefetchQuery, useQuery } from '@tanstack/react-query'
import clsx from 'clsx'
import { CalendarClock, CalendarX2, Info, type LucideIcon, RefreshCw, TriangleAlert } from 'lucide-react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatCount, formatMoney, formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { Icon } from '../../ui/Icon'
import { openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { type OvTone, toneColorPair, toneSolidColor } from '../../ui/tokens'
import type { ExpiringLot, ExpiringTotal, Urgency } from '../host/LotService'
import { lotStatusLabel, lotTitle } from '../lotLabel'
import { useExpiringTotals } from './useExpiringTotals'
import { writeOffLotFlow } from './writeOffLotFlow'

/**
 * How one group of lots looks. The urgency ties it to the totals of the host; the rest is only for
 * display.
 */
interface Bucket {
  urgency: Urgency
  title: string
  summary: string
  tone: OvTone
  icon: LucideIcon
}

/** By urgency. */
const buckets: Bucket[] = [
  { urgency: 'expired', title: 'Périmés', summary: 'Périmés en stock', tone: 'err', icon: CalendarX2 },
  {
    urgency: 'thisWeek',
    title: 'Périment cette semaine',
    summary: 'Sous 7 jours',
    tone: 'warn',
    icon: TriangleAlert,
  },
  { urgency: 'later', title: 'Périment dans le mois', summary: 'Sous 90 jours', tone: 'info', icon: CalendarClock },
]

/** What has expired or will within 90 days, the most urgent first. */
export function ExpiryScreen() {
  // Here before the totals, so that all is drawn at once.
  usePrefetchQuery(lotsFrom(0))
  const totals = useExpiringTotals()
  return (
    <OvPageScaffold
      title="Péremptions"
      backRoute="/products"
      actions={<OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain('lots')} />}
    >
      <OvLoaded query={totals} failure="Impossible de charger les lots">
        {totals =>
          totals.length > 0 ? (
            <ExpiringLots totals={totals} />
          ) : (
            <OvEmptyState
              pattern="centre"
              title="Rien ne périme bientôt"
              text="Aucun lot périmé ni à moins de 90 jours de sa date limite. Activez « Lots et dates de péremption » dans la fiche des articles concernés."
            />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * Extends a group with its totals. Its lots take the places from `first` up to `first + count - 1`
 * in the one list that runs through all groups.
 */
interface FilledBucket extends Bucket, Omit<ExpiringTotal, 'urgency'> {
  /** The place of its first lot among all. */
  first: number
}

/** The title of a bucket or, under it, one of its lots. */
interface ExpiryRow {
  bucket: FilledBucket
  /** Among all lots. */
  place?: number
}

/**
 * Place 0 is a valid key, which is why only a missing place falls back to the title. The titles
 * differ from each other and are not numbers, so no two rows share a key.
 */
const keyOf = ({ bucket, place }: ExpiryRow) => place ?? bucket.title

/**
 * Builds all rows from the counts alone, before most lots are read, so the list has its full
 * length from the start. An empty group keeps its card in the head but gets no title among the
 * rows.
 */
function ExpiringLots({ totals }: { totals: ExpiringTotal[] }) {
  const filled = fillBuckets(totals)
  const rows = filled
    .filter(({ count }) => count > 0)
    .flatMap((bucket): ExpiryRow[] => [
      { bucket },
      ...Array.from({ length: bucket.count }, (_, index) => ({ bucket, place: bucket.first + index })),
    ])
  return (
    <OvVirtualList
      rows={rows}
      keyOf={keyOf}
      rowHeight={65}
      className="h-full"
      head={
        <div className={clsx(column, 'pt-3')}>
          <div className="@container">
            <div className="grid gap-3 @min-[720px]:grid-cols-3">
              {filled.map(bucket => (
                <ExpiryFigureCard key={bucket.title} {...bucket} />
              ))}
            </div>
          </div>
          <p className="mt-3 flex items-center gap-2 px-1 body-13 text-muted">
            <Icon icon={Info} size={16} />
            Montants au prix d'achat. Vendez en priorité ce qui périme bientôt (promotion), et retirez du stock ce qui
            est périmé.
          </p>
        </div>
      }
    >
      {({ bucket, place }) => (
        <div className={column}>
          {place === undefined ? <BucketTitle {...bucket} /> : <ExpiringLotRow bucket={bucket} place={place} />}
        </div>
      )}
    </OvVirtualList>
  )
}

/**
 * Runs through the groups in their order and adds up the counts. With 3 expired, none this week
 * and 120 later, they start at 0, 3 and 3, and the last lot has place 122.
 */
function fillBuckets(totals: ExpiringTotal[]): FilledBucket[] {
  let first = 0
  return buckets.map(bucket => {
    // An urgency that is missing from the totals counts as empty, so its card still shows, with
    // zeros.
    const { count, value } = totals.find(({ urgency }) => urgency === bucket.urgency) ?? { count: 0, value: 0 }
    first += count
    // The sum already includes this group, so its own count is taken off again to get its start.
    return { ...bucket, count, value, first: first - count }
  })
}

/**
 * Shared by the head and the rows, so that their edges line up in the scrolling list.
 */
const column = 'mx-auto max-w-256 px-3'

function BucketTitle({ title, tone, count }: FilledBucket) {
  return (
    <h2 className="flex items-center gap-2 px-1 pt-3 pb-2 display-15">
      <span aria-hidden className="size-2.5 rounded-full" style={{ background: toneSolidColor(tone) }} />
      {title}
      <OvCountBadge count={count} tone={tone} compact />
    </h2>
  )
}

/**
 * The value is at purchase price, so it takes the permission to see costs; the number of lots is
 * there for everybody who sees the screen.
 */
function ExpiryFigureCard({ summary, tone, icon, count, value }: FilledBucket) {
  const showsCosts = usePermissionSet().allows('products.cost')
  return (
    <OvSectionCard spacing={16}>
      <div className="flex items-center gap-3">
        <OvIconBadge icon={icon} hue="orange" tone={tone} size={36} />
        <span className="truncate font-semibold text-secondary">{summary}</span>
      </div>
      <div className="mt-2 figure-22" style={{ color: toneColorPair(tone) }}>
        {formatCount(count)} lot(s)
      </div>
      {showsCosts && <div className="body-13 text-muted tabular-nums">{formatMoney(value)}</div>}
    </OvSectionCard>
  )
}

/**
 * Together the rows of a group look like one card: the first rounds the top, the last rounds the
 * bottom and leaves the gap. The frame and icon need no lot, so they are drawn while it is still
 * being read. The lot's id is the key of the content, so that another lot moving into this place
 * doesn't take over the state of the former one.
 */
function ExpiringLotRow({ bucket, place }: Required<ExpiryRow>) {
  const lot = useExpiringLot(place)
  return (
    <div
      className={clsx(
        'relative flex min-h-16 items-center gap-3 border border-card bg-surface px-4 py-2.5',
        place === bucket.first ? 'rounded-t-card' : 'border-t-0',
        place === bucket.first + bucket.count - 1 && 'mb-3 rounded-b-card',
        usePermissionSet().allows('products.manage') && 'hover:bg-surface-hovered',
      )}
    >
      <OvIconBadge icon={bucket.icon} hue="orange" tone={bucket.tone} size={36} />
      {lot && <LotInRow key={lot.id} lot={lot} />}
    </div>
  )
}

/** Thousands may have expired: they are read as they come into view. */
function useExpiringLot(place: number): ExpiringLot | undefined {
  // Place 122 is number 22 of the portion that starts at 100. All rows of a portion ask with the
  // same key and so share one reading. The answer is undefined while that is under way, or if the
  // portion turns out shorter than the totals said.
  const index = place % portion
  return useQuery(lotsFrom(place - index)).data?.[index]
}

const portion = 100
/**
 * The screen's prefetch and the rows both go through here. Their keys must be the same, or the
 * first portion would be read twice.
 */
const lotsFrom = (place: number) =>
  queryOptions({
    queryKey: [['lots', 'catalogue'], 'expiring', place],
    queryFn: () => host.lots.expiringLots(place, portion),
    // A row has no room to say why.
    throwOnError: true,
  })

/**
 * The name's button is stretched over the whole row by its `after` layer, which relies on the row
 * being `relative`. The button that writes off is `relative` too and comes later, so it lies above
 * that layer and can still be pressed.
 */
function LotInRow({ lot }: { lot: ExpiringLot }) {
  // The colour of the text follows the date itself, while that of the icon follows the group.
  const { label, tone } = lotStatusLabel(lot)
  const permissions = usePermissionSet()
  // Nothing awaits the flow's result here, so a failure is caught on the spot and shown.
  const writeOff = () => writeOffLotFlow(lot, lot.productName).catch(showFailure)
  return (
    <>
      <div className="min-w-0 flex-1">
        {permissions.allows('products.manage') ? (
          <button
            type="button"
            className="block text-left after:absolute after:inset-0"
            onClick={() => openPage(`/products/${lot.productId}/edit`)}
          >
            <ProductName name={lot.productName} />
          </button>
        ) : (
          <ProductName name={lot.productName} />
        )}
        <div className="body-13 wrap-anywhere whitespace-pre-wrap" style={{ color: toneColorPair(tone) }}>
          {`${lotTitle(lot)}  ·  ${label}`}
        </div>
      </div>
      <div className="shrink-0 text-right tabular-nums">
        <div className="font-bold">{formatQuantity(lot.quantity)}</div>
        {permissions.allows('products.cost') && (
          <div className="body-12.5 text-muted">{formatMoney(lot.quantity * lot.costPrice)}</div>
        )}
      </div>
      {lot.daysLeft < 0 && (
        <OvButton
          label="Retirer"
          variant="secondary"
          size="small"
          action={writeOff}
          className="relative"
          data-testid={`writeoff-${lot.id}`}
        />
      )}
    </>
  )
}

const ProductName = ({ name }: { name: string }) => (
  <span className="line-clamp-2 font-semibold wrap-anywhere">{name}</span>
)

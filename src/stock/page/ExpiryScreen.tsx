import { useQuery } from '@tanstack/react-query'
import clsx from 'clsx'
import { CalendarClock, CalendarX2, Info, type LucideIcon, RefreshCw, TriangleAlert } from 'lucide-react'
import { failureText } from '../../app/failureText'
import { host, queries } from '../../app/page/host'
import { openPage } from '../../app/page/navigation'
import { OvPageScaffold } from '../../app/page/OvPageScaffold'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatCount, formatMoney, formatQuantity } from '../../ui/format'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { showAppSnack } from '../../ui/showAppSnack'
import { type OvTone, toneColorPair, toneSolidColor } from '../../ui/tokens'
import type { ExpiringLot } from '../host/LotService'
import { lotStatusLabel, lotTitle } from '../lotLabel'
import { writeOffLotFlow } from './writeOffLotFlow'

interface Bucket {
  title: string
  summary: string
  tone: OvTone
  icon: LucideIcon
  holds: (daysLeft: number) => boolean
}

/** By urgency. */
const buckets: Bucket[] = [
  { title: 'Périmés', summary: 'Périmés en stock', tone: 'err', icon: CalendarX2, holds: days => days < 0 },
  {
    title: 'Périment cette semaine',
    summary: 'Sous 7 jours',
    tone: 'warn',
    icon: TriangleAlert,
    holds: days => days >= 0 && days <= 7,
  },
  {
    title: 'Périment dans le mois',
    summary: 'Sous 90 jours',
    tone: 'info',
    icon: CalendarClock,
    holds: days => days > 7,
  },
]

/** What has expired or will within 90 days, the most urgent first. */
export function ExpiryScreen() {
  const lots = useQuery({ queryKey: ['lots', 'expiring'], queryFn: () => host.lots.expiringLots() })
  return (
    <OvPageScaffold
      title="Péremptions"
      backRoute="/products"
      actions={
        <OvIconButton
          icon={RefreshCw}
          label="Actualiser"
          action={() => queries.invalidateQueries({ queryKey: ['lots'] })}
        />
      }
    >
      <OvLoaded query={lots} failure="Impossible de charger les lots">
        {lots =>
          lots.length > 0 ? (
            <ExpiringLots lots={lots} />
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

type FilledBucket = Bucket & { lots: ExpiringLot[] }

/** The title of a bucket or, under it, one of its lots. */
interface ExpiryRow {
  bucket: FilledBucket
  lot?: ExpiringLot
}

const keyOf = ({ bucket, lot }: ExpiryRow) => lot?.id ?? bucket.title

function ExpiringLots({ lots }: { lots: ExpiringLot[] }) {
  const filled = buckets.map(bucket => ({ ...bucket, lots: lots.filter(({ daysLeft }) => bucket.holds(daysLeft)) }))
  const rows = filled
    .filter(({ lots }) => lots.length > 0)
    .flatMap((bucket): ExpiryRow[] => [{ bucket }, ...bucket.lots.map(lot => ({ bucket, lot }))])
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
      {({ bucket, lot }) => (
        <div className={column}>{lot ? <ExpiringLotRow lot={lot} bucket={bucket} /> : <BucketTitle {...bucket} />}</div>
      )}
    </OvVirtualList>
  )
}

const column = 'mx-auto max-w-256 px-3'

function BucketTitle({ title, tone, lots }: FilledBucket) {
  return (
    <h2 className="flex items-center gap-2 px-1 pt-3 pb-2 display-15">
      <span aria-hidden className="size-2.5 rounded-full" style={{ background: toneSolidColor(tone) }} />
      {title}
      <OvCountBadge count={lots.length} tone={tone} compact />
    </h2>
  )
}

function ExpiryFigureCard({ summary, tone, icon, lots }: FilledBucket) {
  const showsCosts = usePermissionSet().allows('products.cost')
  return (
    <OvSectionCard spacing={16}>
      <div className="flex items-center gap-3">
        <OvIconBadge icon={icon} hue="orange" tone={tone} size={36} />
        <span className="truncate font-semibold text-secondary">{summary}</span>
      </div>
      <div className="mt-2 figure-22" style={{ color: toneColorPair(tone) }}>
        {formatCount(lots.length)} lot(s)
      </div>
      {showsCosts && (
        <div className="body-13 text-muted tabular-nums">
          {formatMoney(lots.reduce((total, lot) => total + lotValue(lot), 0))}
        </div>
      )}
    </OvSectionCard>
  )
}

function ExpiringLotRow({ lot, bucket }: Required<ExpiryRow>) {
  const { label, tone } = lotStatusLabel(lot)
  const permissions = usePermissionSet()
  const canEdit = permissions.allows('products.manage')
  const writeOff = () =>
    writeOffLotFlow(lot, lot.productName).catch(error => showAppSnack(failureText(error), { error: true }))
  return (
    <div
      className={clsx(
        'relative flex min-h-16 items-center gap-3 border border-card bg-surface px-4 py-2.5',
        lot === bucket.lots[0] ? 'rounded-t-card' : 'border-t-0',
        lot === bucket.lots.at(-1) && 'mb-3 rounded-b-card',
        canEdit && 'hover:bg-surface-hovered',
      )}
    >
      <OvIconBadge icon={bucket.icon} hue="orange" tone={bucket.tone} size={36} />
      <div className="min-w-0 flex-1">
        {canEdit ? (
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
          <div className="body-12.5 text-muted">{formatMoney(lotValue(lot))}</div>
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
    </div>
  )
}

const ProductName = ({ name }: { name: string }) => (
  <span className="line-clamp-2 font-semibold wrap-anywhere">{name}</span>
)

function lotValue({ quantity, costPrice }: ExpiringLot): number {
  return quantity * costPrice
}

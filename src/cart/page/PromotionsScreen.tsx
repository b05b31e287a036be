/*
 * Shows the shop's promotions with their counts, and lets each be edited, switched on or off, or
 * deleted. One query brings both the list and the counts, and the cards and tiles draw what it
 * returned. The actions go to the host or open the editor, and leave the query's result alone, so
 * a change appears when the list is read again.
 */
import { useQuery } from '@tanstack/react-query'
import clsx from 'clsx'
import {
  CalendarDays,
  CalendarX2,
  CircleCheckBig,
  type LucideIcon,
  Plus,
  RefreshCw,
  ShoppingBasket,
  Tag,
  Tags,
  Target,
  TicketPercent,
} from 'lucide-react'
import { formatCompactMoney, formatCount, formatDate } from '../../common/format'
import type { Promotion } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { showFailure } from '../../link/page/showFailure'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { GrowingList } from '../../ui/GrowingList'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { Icon } from '../../ui/Icon'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvStatCard } from '../../ui/OvStatCard'
import { showDialog } from '../../ui/showDialog'
import type { OvHue } from '../../ui/tokens'
import type { PromotionStats, PromotionWithTargets } from '../host/PromotionRepository'
import { PromotionEditorDialog } from './PromotionEditorDialog'

export function PromotionsScreen() {
  // The key also names categories and the catalogue, because each entry carries the names of the
  // category or product it applies to.
  const query = useQuery({
    queryKey: [['promotions', 'categories', 'catalogue'], 'all'],
    queryFn: () => host.promotions.list(),
  })
  return (
    <OvPageScaffold
      title="Promotions"
      backRoute="/dashboard"
      actions={
        <>
          <OvIconButton icon={RefreshCw} label="Actualiser" action={() => readAgain('promotions')} />
          <HeaderActionButton icon={Plus} label="Nouvelle promotion" primary action={() => openEditor()} />
        </>
      }
    >
      <OvLoaded query={query} failure="Impossible de charger les promotions">
        {({ promotions, stats }) => (
          <div className="flex min-h-full flex-col gap-3 p-3">
            <PromotionStatsRow stats={stats} />
            <GrowingList items={promotions}>
              {entry => <PromotionCard key={entry.promotion.id} {...entry} />}
            </GrowingList>
            {promotions.length === 0 && <NoPromotion />}
          </div>
        )}
      </OvLoaded>
    </OvPageScaffold>
  )
}

/**
 * `flex-1` takes the height left under the counts, as the column around it is at least as tall as
 * the page.
 */
const NoPromotion = () => (
  <div className="grid flex-1">
    <OvEmptyState
      pattern="corner"
      title="Aucune promotion"
      text="Créez votre première promotion"
      action={<OvButton label="Créer une promotion" icon={Plus} variant="secondary" action={() => openEditor()} />}
    />
  </div>
)

function PromotionStatsRow({ stats }: { stats: PromotionStats }) {
  // The label is also the React key of its tile, so no two tiles may share one.
  const tiles: [label: string, count: number, icon: LucideIcon, hue: OvHue][] = [
    ['Total', stats.total, Tags, 'indigo'],
    ['Actives', stats.active, CircleCheckBig, 'emerald'],
    ['Expirées', stats.expired, CalendarX2, 'slate'],
    ['Utilisations', stats.uses, TicketPercent, 'orange'],
  ]
  // The columns follow the width of this container and not of the window: two below 800 px, four
  // from there on.
  return (
    <div className="@container">
      <div className="grid grid-cols-2 gap-3 @min-[800px]:grid-cols-4">
        {tiles.map(([label, count, icon, hue]) => (
          <OvStatCard
            key={label}
            icon={icon}
            hue={hue}
            label={label}
            value={<span className="figure-22">{formatCount(count)}</span>}
          />
        ))}
      </div>
    </div>
  )
}

/**
 * Combines the stored switch with the end date to decide how the promotion is presented. The names
 * of its targets come with the entry, so nothing more is looked up here.
 */
function PromotionCard({ promotion, productName, categoryName }: PromotionWithTargets) {
  const { id, name, code, isActive, minPurchase } = promotion
  // Without an end date a promotion does not expire. The clock is read on each render, so a card
  // left on the screen turns to expired the next time it is drawn.
  const isExpired = promotion.endDate !== null && promotion.endDate < new Date()
  // The two are independent: a promotion can be switched on and past its end. Its chip then reads
  // « Expirée » while its button still offers to switch it off.
  const isLive = isActive && !isExpired
  // A target without a name gets a general word instead.
  const targets = {
    product: productName ?? 'Produit spécifique',
    category: categoryName ?? 'Catégorie',
    all: 'Tous les produits',
  }
  // The chip tests expiry before the switch, so an expired promotion reads the same whether it is
  // on or off. The switch sends the wanted state and not a toggle, so two presses before the card
  // is drawn again ask for the same thing.
  return (
    <OvSectionCard spacing={16} className="flex flex-wrap items-center gap-x-4 gap-y-3">
      <span
        className={clsx(
          'flex h-14 min-w-20 items-center justify-center rounded-[16px] px-3 text-[17px] font-extrabold tabular-nums',
          isLive ? 'bg-brand text-white' : 'bg-fill text-muted',
        )}
      >
        {worthText(promotion)}
      </span>
      <div className="min-w-60 flex-1">
        <div className="flex flex-wrap items-center gap-x-2.5 gap-y-1">
          <h2 className="line-clamp-2 display-15 wrap-anywhere">{name}</h2>
          <OvChip label={isExpired ? 'Expirée' : isActive ? 'Active' : 'Inactive'} tone={isLive ? 'ok' : 'neutral'} />
          {code && (
            <span className="body-13 text-secondary">
              Code: <span className="font-mono">{code}</span>
            </span>
          )}
        </div>
        <div className="mt-1.5 flex flex-wrap gap-x-4 gap-y-1 body-13 text-secondary">
          <Fact icon={Target} text={targets[promotion.appliesTo] ?? targets.all} />
          {minPurchase > 0 && <Fact icon={ShoppingBasket} text={`Min: ${formatCompactMoney(minPurchase)}`} />}
          <Fact icon={Tag} text={usesText(promotion)} />
          {(promotion.startDate || promotion.endDate) && <Fact icon={CalendarDays} text={periodText(promotion)} />}
        </div>
      </div>
      <div className="ml-auto flex gap-1">
        <OvButton
          label={isActive ? 'Désactiver' : 'Activer'}
          variant="ghost"
          size="small"
          action={() => host.promotions.setActive(id, !isActive).catch(showFailure)}
        />
        <OvButton label="Modifier" variant="ghost" size="small" action={() => openEditor(promotion)} />
        <OvButton label="Supprimer" variant="dangerGhost" size="small" action={() => confirmDelete(promotion)} />
      </div>
    </OvSectionCard>
  )
}

/**
 * Decimals are cut off and not rounded: a value of 12.75 reads -12% here, while the promotion
 * keeps its full value.
 */
const worthText = ({ type, value }: Promotion) =>
  type === 'percentage' ? `-${Math.trunc(value)}%` : `-${Math.trunc(value)} FCFA`

/**
 * Null, and not 0, stands for no limit. Twelve uses read « 12 utilisations » without a limit and «
 * 12/50 » with a limit of 50.
 */
const usesText = ({ usageCount, usageLimit }: Promotion) =>
  usageLimit === null ? `${usageCount} utilisations` : `${usageCount}/${usageLimit}`

/**
 * A missing side is written as three dots, so a promotion with only an end reads « ... → » and
 * then the date. The card leaves the period out when both are missing.
 */
const periodText = ({ startDate, endDate }: Promotion) =>
  [startDate, endDate].map(date => (date ? formatDate(date) : '...')).join(' → ')

/**
 * `min-w-0` lets the text shrink below its natural width inside the flex row; without it a long
 * name would not be truncated.
 */
function Fact({ icon, text }: { icon: LucideIcon; text: string }) {
  return (
    <span className="flex min-w-0 items-center gap-1.5">
      <Icon icon={icon} size={14} className="text-muted" />
      <span className="min-w-0 truncate">{text}</span>
    </span>
  )
}

/**
 * Called without a promotion, it opens the form for a new one. Callers wrap it in an arrow
 * function, so that nothing a button may pass is taken for a promotion.
 */
const openEditor = (edited?: Promotion) =>
  showDialog(close => <PromotionEditorDialog edited={edited} close={() => close()} />)

/**
 * Anything but a confirmed question ends here without a call to the host. A failed deletion is
 * shown to the user and not passed on to the caller.
 */
async function confirmDelete({ id, name }: Promotion): Promise<void> {
  const title = 'Supprimer cette promotion ?'
  if (!(await confirmRemoval({ title, message: `${name}\n\nCette action est irréversible.` }))) return
  await host.promotions.delete(id).catch(showFailure)
}

/*
 * Lays out the sale screen's search field beside its buttons and fits both to the room there is.
 * PosToolbar measures its own element and hands that width to PosActions, which swaps labelled
 * buttons for icons and leaves out the duty banner and the sync chip as the room shrinks. The
 * typed text lives in the search object that the caller passes in, so nothing of it is kept here.
 * PosActions is memoised on the width alone: typing renders the field again but not the buttons,
 * which read what else they need from hooks.
 */
import { LayoutDashboard, LayoutGrid, Lock, PauseCircle, Receipt } from 'lucide-react'
import { memo, type RefObject, useRef } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { PrinterLinkChip } from '../../printing/page/PrinterLinkChip'
import { openTablesRoute } from '../../restaurant/page/DiningOrderHeader'
import { useRestaurantMode } from '../../restaurant/page/useRestaurantSettings'
import { SyncStatusChip } from '../../sync/page/SyncStatusChip'
import { go } from '../../ui/navigation'
import { OvAvatar } from '../../ui/OvAvatar'
import { OvButton } from '../../ui/OvButton'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSearchField } from '../../ui/OvSearchField'
import { onEnter } from '../../ui/onEnter'
import { openScannerPage } from '../../ui/openBarcodeScanner'
import { ScanButton } from '../../ui/ScanButton'
import { useIsWide } from '../../ui/useIsWide'
import { useWidth } from '../../ui/useWidth'
import { addCameraScanToCart } from './addByCode'
import { DutyBanner } from './DutyBanner'
import { openHeldSales, useHeldSales } from './HeldSalesDialog'
import type { ArticleSearch } from './useArticleSearch'

interface PosToolbarProps {
  field: RefObject<HTMLInputElement | null>
  search: ArticleSearch
}

export function PosToolbar({ field, search }: PosToolbarProps) {
  const bar = useRef<HTMLDivElement>(null)
  // This is the bar's own width, not the window's, and the limits in PosActions are compared with
  // it. At 800 the buttons have their labels and the duty banner shows, but the printer chip is
  // compact and the sync chip is left out.
  const width = useWidth(bar)
  // The field can be short of room in a wide bar, since the buttons take theirs first. Either
  // measure alone is enough for the short hint: a field of 280 in a bar of 700 gets it.
  const hasShortHint = useWidth(field) < 300
  return (
    <div ref={bar} className="flex flex-wrap items-center justify-end gap-2">
      <OvSearchField
        ref={field}
        hint={hasShortHint || width < 620 ? 'Rechercher, scanner…' : 'Nom, molécule (DCI) ou code-barres'}
        shortcut="F2"
        clear="Effacer la recherche"
        value={search.text}
        onChange={search.type}
        onKeyDown={onEnter(search.submitSearch)}
        trailing={
          !search.text && (
            <ScanButton compact action={() => openScannerPage(addCameraScanToCart, 'Scanner les articles')} />
          )
        }
        className="min-w-32 flex-1"
      />
      <PosActions width={width} />
    </div>
  )
}

/** They don't change with the text that is typed beside them. */
const PosActions = memo(function PosActions({ width }: { width: number }) {
  // Asked of useIsWide and not of the width passed in, so the sales and dashboard buttons come and
  // go independently of the other buttons' labels.
  const hasNavigation = useIsWide()
  const isRestaurant = useRestaurantMode()
  return (
    <div className="flex items-center gap-2">
      <HeldSalesButton isNarrow={width < 620} />
      {isRestaurant &&
        (width < 620 ? (
          <OvIconButton icon={LayoutGrid} label="Salle" bordered action={openTablesRoute} />
        ) : (
          <OvButton label="Salle" icon={LayoutGrid} variant="secondary" action={openTablesRoute} />
        ))}
      {!hasNavigation && (
        <>
          <OvIconButton icon={Receipt} label="Historique des ventes" action={() => go('/sales')} />
          <OvIconButton icon={LayoutDashboard} label="Tableau de bord" action={() => go('/dashboard')} />
        </>
      )}
      {width >= 760 && <DutyBanner />}
      <OvIconButton icon={Lock} label="Fermer la caisse" action={() => go('/cash-register/close')} />
      {width >= 900 ? (
        <>
          <span className="h-7 w-px shrink-0 bg-divider" />
          <PrinterLinkChip />
          <SyncStatusChip />
        </>
      ) : (
        <PrinterLinkChip compact />
      )}
      <SellerAvatar />
    </div>
  )
})

function HeldSalesButton({ isNarrow }: { isNarrow: boolean }) {
  // While there is no data the count is 0, so the button stays away until at least one held sale
  // is known.
  const count = useHeldSales().data?.length ?? 0
  if (count === 0) return null
  const badge = <OvCountBadge count={count} tone="brand" compact />
  if (!isNarrow) {
    return (
      <OvButton
        label="En pause"
        icon={PauseCircle}
        variant="secondary"
        count={badge}
        data-tooltip="Ventes en pause"
        action={openHeldSales}
      />
    )
  }
  // The badge overlaps the button's corner. Without pointer-events-none, a press that lands on the
  // badge would not reach the button under it.
  return (
    <span className="relative flex">
      <OvIconButton icon={PauseCircle} label="Ventes en pause" action={openHeldSales} />
      <span className="pointer-events-none absolute -top-0.5 -right-0.5 flex">{badge}</span>
    </span>
  )
}

function SellerAvatar() {
  // The avatar shows the first character after trimming, so " Awa" gives "A"; the label and the
  // tooltip keep the name as it is.
  const name = useAuth(({ user }) => user?.name ?? '')
  return (
    <span role="img" aria-label={name} data-tooltip={name} className="flex shrink-0">
      <OvAvatar name={name.trim().slice(0, 1)} size={36} />
    </span>
  )
}

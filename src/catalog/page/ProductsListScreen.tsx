/*
 * Frames the product list as a page and fills its header with the actions the user's permissions
 * allow. Review and expiry buttons read their own counts, so a new count redraws the button and
 * not the list. The buttons that lead to subpages share one component, which shrinks to an icon
 * when the window is narrow. The same refresh function serves the header button and the list's own
 * refreshing.
 */
import { useQuery } from '@tanstack/react-query'
import { CalendarClock, ClipboardCheck, type LucideIcon, Plus, RefreshCw, Tags } from 'lucide-react'
import type { ReactNode } from 'react'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { usePermissionSet } from '../../auth/page/useAuth'
import { host } from '../../link/page/host'
import { readAgain } from '../../link/page/queries'
import { useExpiringTotals } from '../../stock/page/useExpiringTotals'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { go, openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { useMediaQuery } from '../../ui/useMediaQuery'
import { CatalogueLoaded } from './CatalogueLoaded'
import { ProductsList } from './ProductsList'
import { readCatalogue } from './useCatalogue'

/** The catalogue of the back office. */
export function ProductsListScreen() {
  return (
    <OvPageScaffold title="Produits" backRoute="/dashboard" actions={<ProductsActions />}>
      <CatalogueLoaded failure="Impossible de charger les produits">
        <ProductsList refresh={refreshProductsList} />
      </CatalogueLoaded>
    </OvPageScaffold>
  )
}

/**
 * Subpages appear when their route is visible to the user, but creating a product asks for the
 * manage permission directly.
 */
function ProductsActions() {
  const permissions = usePermissionSet()
  return (
    <>
      <OvIconButton icon={RefreshCw} label="Actualiser" action={refreshProductsList} />
      {isRouteVisible('/products/review', permissions) && <ReviewButton />}
      {isRouteVisible('/products/expiry', permissions) && <ExpiryButton />}
      {isRouteVisible('/products/labels', permissions) && (
        <SubpageButton path="/products/labels" label="Étiquettes" icon={Tags} />
      )}
      {permissions.allows('products.manage') && (
        <HeaderActionButton icon={Plus} label="Nouveau produit" primary action={() => go('/products/create')} />
      )}
    </>
  )
}

function ReviewButton() {
  // Zero stands in until the first count arrives, so the button stays away while loading, after a
  // failed first read, and when nothing is pending.
  const { data: count = 0 } = useQuery({
    queryKey: [['reviews', 'catalogue'], 'count'],
    queryFn: () => host.reviews.pendingReviewCount(),
  })
  if (count === 0) return null
  return (
    <SubpageButton
      path="/products/review"
      label="À vérifier"
      icon={ClipboardCheck}
      count={<OvCountBadge count={count} tone="warn" compact />}
      data-testid="review-button"
    />
  )
}

function ExpiryButton() {
  const { data: totals = [] } = useExpiringTotals()
  // Adds the counts of all the groups: groups of 2 and 3 show a badge of 5.
  const count = totals.reduce((sum, total) => sum + total.count, 0)
  // A single expired group is enough to turn the whole badge to the error tone.
  const tone = totals.some(({ urgency }) => urgency === 'expired') ? 'err' : 'warn'
  return (
    <SubpageButton
      path="/products/expiry"
      label="Péremptions"
      icon={CalendarClock}
      count={count > 0 && <OvCountBadge count={count} tone={tone} compact />}
      data-testid="expiry-button"
    />
  )
}

/**
 * Everything but `path` and `count` is handed on unchanged to whichever button is drawn.
 */
interface SubpageButtonProps {
  path: string
  label: string
  icon: LucideIcon
  /**
   * Left out, it marks a page that has nothing to count. `false` is different: the page does
   * count, but there is nothing to show now. Only the first case loses its label early.
   */
  count?: ReactNode
  'data-testid'?: string
}

/**
 * Opens a page on top of the list. Its label goes when the window is too narrow for all of them, and first that of a
 * page with nothing to be counted.
 */
function SubpageButton({ path, count, ...button }: SubpageButtonProps) {
  // At 1250 pixels, for example, the labels page is already an icon while review and expiry keep
  // their text. The test is against `undefined` because the expiry button passes `false` at a
  // count of zero; a plain truth test would make its label come and go with the count.
  const isWide = useMediaQuery(`(min-width: ${count === undefined ? 1350 : 1200}px)`)
  const open = () => openPage(path)
  if (isWide) return <OvButton {...button} variant="secondary" count={count} action={open} />
  return (
    <span className="relative flex">
      <OvIconButton {...button} action={open} />
      <span className="pointer-events-none absolute -top-0.5 -right-0.5 flex">{count}</span>
    </span>
  )
}

/** The list follows every change by itself; this is for whoever wants to be sure. */
function refreshProductsList(): Promise<unknown> {
  // Started first and not waited for: the returned promise follows `readAgain` alone, so whoever
  // shows progress by it sees the end of that reading.
  readCatalogue()
  return readAgain('catalogue', 'lots', 'reviews')
}

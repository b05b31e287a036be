/*
 * Frames the product list as a page, with header actions chosen by permission and by window width.
 * Review and expiry counts are queries whose keys begin with a topic name. Refreshing rereads the
 * catalogue store and invalidates by those same topics, which is how the badges are brought up to
 * date along with the list. The header button and the list share that one refresh function.
 */
import { useQuery } from '@tanstack/react-query'
import { CalendarClock, ClipboardCheck, Plus, RefreshCw, Tags } from 'lucide-react'
import { host, queries } from '../../app/page/host'
import { isRouteVisible } from '../../app/page/menuModel'
import { go, openPage } from '../../app/page/navigation'
import { OvPageScaffold } from '../../app/page/OvPageScaffold'
import { usePermissionSet } from '../../auth/page/useAuth'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvButton } from '../../ui/OvButton'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { useMediaQuery } from '../../ui/useMediaQuery'
import { CatalogueLoaded } from './CatalogueLoaded'
import { ProductsList } from './ProductsList'
import { readCatalogue } from './useCatalogue'

/** The catalogue of the back office. */
export function ProductsScreen() {
  return (
    <OvPageScaffold title="Produits" backRoute="/dashboard" actions={<ProductsActions />}>
      <CatalogueLoaded failure="Impossible de charger les produits">
        <ProductsList refresh={refreshProducts} />
      </CatalogueLoaded>
    </OvPageScaffold>
  )
}

function ProductsActions() {
  const permissions = usePermissionSet()
  // Only the labels button gives up its text below this width; review and expiry keep theirs at
  // any width.
  const isWide = useMediaQuery('(min-width: 1150px)')
  const openLabels = () => openPage('/products/labels')
  return (
    <>
      <OvIconButton icon={RefreshCw} label="Actualiser" action={refreshProducts} />
      {isRouteVisible('/products/review', permissions) && <ReviewButton />}
      {isRouteVisible('/products/expiry', permissions) && <ExpiryButton />}
      {isRouteVisible('/products/labels', permissions) &&
        (isWide ? (
          <OvButton label="Étiquettes" icon={Tags} variant="secondary" action={openLabels} />
        ) : (
          <OvIconButton icon={Tags} label="Étiquettes" action={openLabels} />
        ))}
      {permissions.allows('products.manage') && (
        <HeaderActionButton icon={Plus} label="Nouveau produit" primary action={() => go('/products/create')} />
      )}
    </>
  )
}

function ReviewButton() {
  // The default of zero hides the button until a count is known, so it never flashes up empty. It
  // appears once at least one review is pending.
  const { data: count = 0 } = useQuery({
    queryKey: ['reviews', 'count'],
    // The first part of the key above has to stay `reviews`, since refreshing finds this query by
    // it.
    queryFn: () => host.reviews.pendingReviewCount(),
  })
  if (count === 0) return null
  return (
    <OvButton
      label="À vérifier"
      icon={ClipboardCheck}
      variant="secondary"
      count={<OvCountBadge count={count} tone="warn" compact />}
      action={() => openPage('/products/review')}
      data-testid="review-button"
    />
  )
}

function ExpiryButton() {
  // Unlike the review button, this one is drawn whatever the count, because the page is worth
  // opening without a warning. While `expiring` is undefined, or its count is 0, only the badge is
  // missing. The key starts with `lots` so that refreshing reaches it.
  const { data: expiring } = useQuery({ queryKey: ['lots', 'count'], queryFn: () => host.lots.expiringLotCount() })
  return (
    <OvButton
      label="Péremptions"
      icon={CalendarClock}
      variant="secondary"
      count={
        expiring &&
        expiring.count > 0 && (
          <OvCountBadge count={expiring.count} tone={expiring.isAnyExpired ? 'err' : 'warn'} compact />
        )
      }
      action={() => openPage('/products/expiry')}
      data-testid="expiry-button"
    />
  )
}

/** The list follows every change by itself; this is for whoever wants to be sure. */
function refreshProducts(): Promise<unknown> {
  // The store is read by its own function, apart from the queries invalidated below, and is not
  // waited for here.
  readCatalogue()
  // Keys match by their beginning: `['lots']` also covers `['lots', 'count']`. Queries in use are
  // fetched again at once, others when next needed. The promise settles when all three topics are
  // done, which tells the caller when to stop showing progress.
  return Promise.all(['catalogue', 'lots', 'reviews'].map(topic => queries.invalidateQueries({ queryKey: [topic] })))
}

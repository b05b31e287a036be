/*
 * Loads the pending reviews and shows them as a list to answer, or a message with a way to the
 * products when there are none. OvLoaded stands between the query and both of these, so they deal
 * only with reviews that have arrived.
 */
import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { ProductReviewList } from './ProductReviewList'

/** Where a pharmacist says, for many products at once, which list they belong to. */
export function ProductReviewScreen() {
  // The key opens with a list of names, as the barcode query of the catalogue does, and 'pending'
  // tells this query apart under them.
  const reviews = useQuery({
    queryKey: [['reviews', 'catalogue', 'categories'], 'pending'],
    queryFn: () => host.reviews.pendingReviews(),
  })
  // The list is mounted only while there are reviews, so its search and ticks are gone once an
  // empty result replaces it.
  return (
    <OvPageScaffold title="Listes à vérifier" backRoute="/products">
      <OvLoaded query={reviews} failure="Impossible de charger les produits">
        {reviews =>
          reviews.length > 0 ? (
            <ProductReviewList reviews={reviews} />
          ) : (
            <OvEmptyState
              pattern="centre"
              title="Tout est vérifié"
              text="Les produits importés sans leur liste apparaîtront ici."
              action={<OvButton label="Voir les produits" variant="secondary" action={() => go('/products')} />}
            />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

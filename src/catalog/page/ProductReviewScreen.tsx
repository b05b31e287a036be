import { useQuery } from '@tanstack/react-query'
import { host } from '../../app/page/host'
import { go } from '../../app/page/navigation'
import { OvPageScaffold } from '../../app/page/OvPageScaffold'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { followCatalogue } from './followCatalogue'
import { ProductReviewList } from './ProductReviewList'

followCatalogue('reviews')

/** Where a pharmacist says, for many products at once, which list they belong to. */
export function ProductReviewScreen() {
  const reviews = useQuery({ queryKey: ['reviews', 'pending'], queryFn: () => host.reviews.pendingReviews() })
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

import { type UseQueryOptions, useQuery } from '@tanstack/react-query'
import { host } from '../../app/page/host'
import { goBack, useRouteId } from '../../app/page/navigation'
import { OvPageScaffold } from '../../app/page/OvPageScaffold'
import { isRefused } from '../../app/Refused'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvLoading } from '../../ui/OvLoading'
import { ProductFormPage } from './ProductFormPage'
import { newForm, openedForm, type ProductForm } from './productForm'
import { usePriceTypes } from './useCatalogue'

interface Opening {
  opened: ProductForm
  isUnderReview: boolean
}

/** Creates a product or, with an id in the address, edits one. */
export function ProductFormScreen() {
  const id = useRouteId()
  const opening = useQuery(id === undefined ? newProduct : editedProduct(id))
  const hasPriceTypes = usePriceTypes().length > 0
  // What has been typed stays, even when the product can't be read again.
  if (opening.data && hasPriceTypes) return <ProductFormPage id={id} {...opening.data} />
  return (
    <OvPageScaffold title={id === undefined ? 'Nouveau produit' : 'Modifier le produit'} backRoute="/products">
      {isRefused(opening.error) ? (
        <OvEmptyState
          pattern="centre"
          title={opening.error.message}
          action={<OvButton label="Retour" variant="secondary" action={() => goBack('/products')} />}
        />
      ) : (
        <OvLoaded query={opening} failure="Impossible de charger le produit">
          {() => <OvLoading />}
        </OvLoaded>
      )}
    </OvPageScaffold>
  )
}

const newProduct: UseQueryOptions<Opening> = {
  queryKey: ['settings', 'newProduct'],
  queryFn: async () => ({
    opened: newForm((await host.settings.salesSettings()).lowStockThreshold),
    isUnderReview: false,
  }),
}

const editedProduct = (id: number): UseQueryOptions<Opening> => ({
  queryKey: ['catalogue', 'edited', id],
  queryFn: async () => {
    const product = await host.products.edited(id)
    return { opened: openedForm(product), isUnderReview: product.isUnderReview }
  },
})

import { type UseQueryOptions, useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'
import { queries } from '../../link/page/queries'
import { lotsOfProduct } from '../../stock/page/lotsOfProduct'
import { newForm, openedForm, type ProductForm } from './productForm'
import { parentPackOf, saleUnitsOf } from './SaleUnitsSection'

interface Opening {
  opened: ProductForm
  isUnderReview: boolean
}

/** What the form opens with. */
export const useProductOpening = (id?: number) => useQuery(id === undefined ? newProduct : editedProduct(id))

/** Nobody waits for the shop's usual threshold: it comes into its field as long as that has not been changed. */
const newProduct: UseQueryOptions<Opening> = {
  queryKey: [['settings'], 'newProduct'],
  queryFn: async () => newOpening((await host.settings.salesSettings()).lowStockThreshold),
  initialData: newOpening(10),
  staleTime: 0,
}

function newOpening(lowStockThreshold: number): Opening {
  return { opened: newForm(lowStockThreshold), isUnderReview: false }
}

const editedProduct = (id: number): UseQueryOptions<Opening> => ({
  queryKey: [['catalogue', 'reviews'], 'edited', id],
  queryFn: async () => {
    // Asked for together, so that the whole form is drawn at once.
    queries.prefetchQuery(lotsOfProduct(id))
    queries.prefetchQuery(saleUnitsOf(id))
    queries.prefetchQuery(parentPackOf(id))
    const product = await host.products.edited(id)
    return { opened: openedForm(product), isUnderReview: product.isUnderReview }
  },
  // What is typed goes with it, however long another page covers the form.
  gcTime: Number.POSITIVE_INFINITY,
})

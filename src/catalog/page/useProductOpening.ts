import { type UseQueryOptions, useQuery } from '@tanstack/react-query'
import { useSearchParams } from 'react-router'
import { host } from '../../link/page/host'
import { queries } from '../../link/page/queries'
import { lotsOfProduct } from '../../stock/page/lotsOfProduct'
import { newForm, openedForm, type ProductForm } from './productForm'
import { parentPackOf, saleUnitsOf } from './SaleUnitsSection'

interface Opening {
  opened: ProductForm
  isUnderReview: boolean
}

/** What the form opens with: for a new product, the `?barcode=` that another page has read. */
export function useProductOpening(id?: number) {
  const barcode = useSearchParams()[0].get('barcode') ?? ''
  return useQuery(id === undefined ? newProduct(barcode) : editedProduct(id))
}

/** Nobody waits for the shop's usual threshold: it comes into its field as long as that has not been changed. */
const newProduct = (barcode: string): UseQueryOptions<Opening> => ({
  queryKey: [['settings'], 'newProduct', barcode],
  queryFn: async () => newOpening(barcode, (await host.settings.salesSettings()).lowStockThreshold),
  initialData: newOpening(barcode, 10),
  staleTime: 0,
})

function newOpening(barcode: string, lowStockThreshold: number): Opening {
  return { opened: { ...newForm(lowStockThreshold), barcode }, isUnderReview: false }
}

const editedProduct = (id: number): UseQueryOptions<Opening> => ({
  queryKey: [['catalogue', 'reviews'], 'edited', id],
  queryFn: async () => {
    // Asked for together, so that the whole form is drawn at once.
    queries.prefetchQuery(lotsOfProduct(id))
    queries.prefetchQuery(saleUnitsOf(id))
    const [product] = await Promise.all([host.products.edited(id), queries.prefetchQuery(parentPackOf(id))])
    return { opened: openedForm(product), isUnderReview: product.isUnderReview }
  },
  // What is typed goes with it, however long another page covers the form.
  gcTime: Number.POSITIVE_INFINITY,
})

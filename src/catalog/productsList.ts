import { roundHalfAway } from '../common/roundHalfAway'
import type { OvTone } from '../ui/tokens'
import type { ProductBundle } from './ProductBundle'
import type { ListedProduct } from './sellingList'
import { stockLevel } from './stockLevel'

interface StockFilterRule {
  label: string
  tone: OvTone
  passes: (bundle: ProductBundle) => boolean
}

/** The filters of the products list, in their order. */
export const StockFilter = {
  all: { label: 'Tous', tone: 'brand', passes: () => true },
  low: { label: 'Stock bas', tone: 'warn', passes: bundle => stockLevel(bundle) === 'low' },
  out: { label: 'Rupture', tone: 'err', passes: bundle => stockLevel(bundle) === 'out' },
  featured: { label: 'Vedettes', tone: 'brand', passes: bundle => bundle.product.isFeatured },
} satisfies Record<string, StockFilterRule>
export type StockFilter = keyof typeof StockFilter

export const stockFilters = Object.keys(StockFilter) as StockFilter[]

export interface ProductsFilter {
  search: string
  categoryId: number | null
  stockFilter: StockFilter
}

export const noProductsFilter: ProductsFilter = { search: '', categoryId: null, stockFilter: 'all' }

export function isFiltered({ search, categoryId, stockFilter }: ProductsFilter): boolean {
  return search !== '' || categoryId !== null || stockFilter !== 'all'
}

/** What the filters let through, whatever is searched for. */
export function filteredProducts(
  products: ListedProduct[],
  { categoryId, stockFilter }: Omit<ProductsFilter, 'search'>,
): ListedProduct[] {
  if (categoryId === null && stockFilter === 'all') return products
  const { passes } = StockFilter[stockFilter]
  return products.filter(
    ({ bundle }) => (categoryId === null || bundle.product.categoryId === categoryId) && passes(bundle),
  )
}

/** How many products each filter lets through, whatever is searched for. */
export function stockFilterCounts(products: ListedProduct[]): Record<StockFilter, number> {
  const counts = { all: products.length, low: 0, out: 0, featured: 0 }
  for (const { bundle } of products) {
    const level = stockLevel(bundle)
    if (level === 'low' || level === 'out') counts[level]++
    if (bundle.product.isFeatured) counts.featured++
  }
  return counts
}

/** What remains of the price once the cost is paid, in whole per cent; none without a price or a cost. */
export function marginRate({ sellingPrice, costPrice }: ProductBundle): number | undefined {
  if (sellingPrice <= 0 || costPrice <= 0) return undefined
  return roundHalfAway(((sellingPrice - costPrice) / sellingPrice) * 100)
}

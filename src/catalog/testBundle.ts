import { type CatalogueRows, productBundles } from './CatalogueRows'
import type { ProductBundle } from './ProductBundle'

type Medicine = NonNullable<ProductBundle['pharmacy']['medicine']>

/** For tests: a product of which only what matters to them is given. */
export function testBundle(product: Partial<ProductBundle['product']>, medicine?: Partial<Medicine>): ProductBundle {
  const row: CatalogueRows['products'][number] = [
    1,
    'Article',
    'SKU',
    null,
    null,
    null,
    null,
    null,
    1,
    0,
    1,
    0,
    null,
    0,
    10,
  ]
  const none = { variants: [], prices: [], stock: [], openableUnits: [], reviews: [], lots: [] }
  const rows: CatalogueRows = {
    products: [row],
    medicines: medicine ? [[1, null, null, null, null, 'none', 'ambient', 0, null]] : [],
    ...none,
  }
  const [bundle] = productBundles(rows, { categories: [], units: [], taxRates: [] }) as [ProductBundle]
  return {
    ...bundle,
    product: { ...bundle.product, ...product },
    pharmacy: {
      ...bundle.pharmacy,
      medicine: bundle.pharmacy.medicine && { ...bundle.pharmacy.medicine, ...medicine },
    },
  }
}

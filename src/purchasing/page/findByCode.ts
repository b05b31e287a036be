/*
 * Finds the first product whose barcode or SKU equals the trimmed text, whatever the case.
 */
import type { ProductBundle } from '../../catalog/ProductBundle'
import type { ListedProduct } from '../../catalog/sellingList'

/** By its whole barcode or SKU. */
export function findByCode(products: ListedProduct[], text: string): ProductBundle | undefined {
  const code = text.trim().toLowerCase()
  // A missing code becomes undefined, which equals no text, not even an empty one.
  const has = (known: string | null) => known?.toLowerCase() === code
  return products.find(({ bundle: { product } }) => has(product.barcode) || has(product.sku))?.bundle
}

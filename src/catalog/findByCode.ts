/*
 * Looks up a listed product by exact code, whatever the case.
 */
import type { ProductBundle } from './ProductBundle'
import type { ListedProduct } from './sellingList'

/** By its whole barcode or SKU. */
export function findByCode(products: ListedProduct[], text: string): ProductBundle | undefined {
  const code = text.trim().toLowerCase()
  // The text with its spaces is tried too, since a stored code may contain some.
  const codes = [code, code.replace(/\s/g, '')]
  const has = (known: string | null) => known !== null && codes.includes(known.toLowerCase())
  return products.find(({ bundle: { product } }) => has(product.barcode) || has(product.sku))?.bundle
}

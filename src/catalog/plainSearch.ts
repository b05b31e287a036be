import type { ProductBundle } from './ProductBundle'
import type { ListedProduct } from './sellingList'

/** The first products whose name or SKU holds the text as it is typed, or whose barcode begins with it. */
export function plainSearch(products: ListedProduct[], text: string, most: number): ProductBundle[] {
  const query = text.trim().toLowerCase()
  const found: ProductBundle[] = []
  if (!query) return found
  for (const { bundle, plainText } of products) {
    if (plainText.includes(query) && matches(bundle, query)) found.push(bundle)
    if (found.length === most) break
  }
  return found
}

const matches = ({ product: { name, sku, barcode } }: ProductBundle, query: string) =>
  name.toLowerCase().includes(query) ||
  sku.toLowerCase().includes(query) ||
  Boolean(barcode?.toLowerCase().startsWith(query))

/** By its whole barcode or SKU. */
export function findByCode(products: ListedProduct[], text: string): ProductBundle | undefined {
  const code = text.trim().toLowerCase()
  const has = (known: string | null) => known?.toLowerCase() === code
  return products.find(({ bundle: { product } }) => has(product.barcode) || has(product.sku))?.bundle
}

import { isHttpUrl } from './isHttpUrl'
import type { ProductBundle } from './ProductBundle'

/** Where the page finds a product's photo; null without one. Another photo has another address, so it is drawn anew. */
export function photoAddress({ id, image }: Pick<ProductBundle['product'], 'id' | 'image'>): string | null {
  if (!image || isHttpUrl(image)) return image || null
  return `/files/product-photos/${id}?${encodeURIComponent(image)}`
}

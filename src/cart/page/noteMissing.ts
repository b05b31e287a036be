import type { ProductBundle } from '../../catalog/ProductBundle'
import { showMissingNoteDialog } from '../../stock/page/showMissingNoteDialog'
import { useCart } from './useCart'

/** For the customer of the sale, who has asked for it. Without a product, its name is still to be typed. */
export function noteMissing(product?: ProductBundle['product']): Promise<void> {
  const { customerId: id, customerName: name } = useCart.getState()
  return showMissingNoteDialog({ product, customer: id !== undefined && name ? { id, name } : undefined })
}

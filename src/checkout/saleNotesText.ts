/*
 * Joins what is known of a sale's order, promotion and own notes into one line of text, leaving
 * out whatever is absent.
 */
import { bestPromotion, type Cart, promotionDiscount } from '../cart/Cart'
import { promotionLabel } from '../cart/promotionLabel'
import { formatMoney, plural } from '../common/format'

/** What is noted on the sale: its order, its promotion, the cashier's own words. */
export function saleNotesText(cart: Cart): string | null {
  const { order, notes } = cart
  const promotion = bestPromotion(cart)
  const parts = [
    order?.label,
    order && order.covers > 0 && `${order.covers} couvert${plural(order.covers)}`,
    order?.waiterName && `Serveur : ${order.waiterName}`,
    order?.notes,
    promotion && `Promotion ${promotionLabel(promotion.rule)} : -${formatMoney(promotionDiscount(cart))}`,
    notes?.trim(),
  ]
  // Absent parts are undefined, null, false or '' and drop out; if none is left, '' becomes null.
  return parts.filter(Boolean).join(' · ') || null
}

/*
 * Draws up the data of the printed ticket from the cart in hand and the sale as it was written.
 * Goods, discount and promotion come from the cart, whereas number, tax, total, change and debt
 * are read from the recorded row. Contracts from the coverage become the insurers' parts, an empty
 * list when nobody is covered.
 */
import {
  bestPromotion,
  type CartLine,
  cartSubtotal,
  lineSubtotal,
  manualDiscount,
  promotionDiscount,
} from '../cart/Cart'
import { promotionLabel } from '../cart/promotionLabel'
import { coveredBy } from '../customers/CoverageResult'
import type { PaymentMethod, Sale } from '../data/db/tables'
import type { ReceiptData, ReceiptLine } from '../printing/ReceiptData'
import type { SaleInHand } from './SaleStep'

/** The ticket of a sale just recorded, which tells discount and promotion apart. */
export function buildReceipt(sold: SaleInHand, sale: Sale, paidBy: PaymentMethod[]): ReceiptData {
  const { cart, coverage, paidByCreditNote } = sold
  // With no promotion this is undefined, and so is the name on the ticket.
  const promotion = bestPromotion(cart)
  return {
    number: sale.reference,
    date: sale.createdAt,
    customerName: cart.customerName,
    lines: cart.items.map(receiptLineOfCartLine),
    subtotal: cartSubtotal(cart),
    discount: manualDiscount(cart),
    discountPercent: cart.discountPercent,
    promotionName: promotion && promotionLabel(promotion.rule),
    promotionDiscount: promotionDiscount(cart),
    tax: sale.taxAmount,
    total: sale.total,
    paid: sale.paidAmount,
    change: sale.changeAmount,
    due: sale.dueAmount,
    creditNote: paidByCreditNote,
    paymentLabel: paymentLabel(paidBy.map(({ name }) => name)),
    // Whoever delivers it reads where to.
    note: cart.order?.notes ?? undefined,
    isDuplicate: false,
    insurerParts: (coverage?.contracts ?? []).map(covered => ({
      name: covered.contract.label,
      amount: coveredBy(covered),
    })),
  }
}

const receiptLineOfCartLine = (line: CartLine): ReceiptLine => ({
  name: line.productName,
  quantity: line.quantity,
  total: lineSubtotal(line),
  unitLabel: line.priceTypeName === 'Détail' ? undefined : line.priceTypeName,
})

/** In one word, how the customer has paid. */
export function paymentLabel(methodNames: string[]): string {
  // The set drops repeated names: two payments in "Espèces" still read "Espèces", while "Espèces"
  // and "Wave" give "Multiple". An empty list, as when everything is left on account, falls back
  // to "Payé".
  const [name = 'Payé', ...others] = new Set(methodNames)
  return others.length > 0 ? 'Multiple' : name
}

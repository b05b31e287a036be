import { cartSubtotal, cartTaxTotal, manualDiscount, type Priced } from '../cart/Cart'
import { amountTolerance, totalOf } from '../common/amounts'
import type { Sale } from '../data/db/tables'
import type { SaleDetails } from './host/SaleRepository'

interface FiguredSale {
  items: Priced[]
  payments: { amount: number }[]
  discountPercent: number
  discountAmount: number
}

type Figures = Pick<
  Sale,
  | 'subtotal'
  | 'taxAmount'
  | 'discountAmount'
  | 'discountPercent'
  | 'total'
  | 'paidAmount'
  | 'dueAmount'
  | 'changeAmount'
  | 'paymentStatus'
>

/** What a sale's row says of its money. */
export function saleFigures(sale: FiguredSale): Figures {
  const subtotal = cartSubtotal(sale)
  const taxAmount = cartTaxTotal(sale)
  const discountAmount = manualDiscount(sale)
  const total = subtotal + taxAmount - discountAmount
  const paidAmount = totalOf(sale.payments)
  return {
    subtotal,
    taxAmount,
    discountAmount,
    discountPercent: sale.discountPercent,
    total,
    paidAmount,
    dueAmount: Math.max(0, total - paidAmount),
    changeAmount: Math.max(0, paidAmount - total),
    paymentStatus: paymentStatusOf(total, paidAmount),
  }
}

/** What returned goods have taken off its debt: without it, payments and debt no longer make the total. */
export function debtTakenBack(sale: Pick<Sale, 'total' | 'changeAmount' | 'paidAmount' | 'dueAmount'>): number {
  const taken = sale.total + sale.changeAmount - sale.paidAmount - sale.dueAmount
  return taken > amountTolerance ? taken : 0
}

/** What the customer no longer owes, or had back, for returned goods. */
export const takenBack = ({ sale, refunded }: Pick<SaleDetails, 'sale' | 'refunded'>) => debtTakenBack(sale) + refunded

export function paymentStatusOf(total: number, paid: number): Sale['paymentStatus'] {
  if (paid >= total) return 'paid'
  return paid > 0 ? 'partial' : 'pending'
}

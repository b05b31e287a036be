/*
 * Turns a stored sale into the data of its ticket. The sums come from the sale's row as recorded
 * and aren't worked out anew from the lines; only what was taken back, the credit note and the
 * insurers' parts are derived.
 */
import type { ReceiptData } from '../printing/ReceiptData'
import { paymentLabel } from './buildReceipt'
import type { SaleDetails } from './host/SaleRepository'
import { creditNotePart, customersMethods, insurerParts, isCreditNotePayment } from './insurerParts'
import { takenBack } from './saleFigures'

/** The ticket of a sale of the past. */
export function receiptOfSale(details: SaleDetails, isDuplicate: boolean): ReceiptData {
  // With total 10000, paid 6000, due 1000, no change and 500 refunded, `takenBack` gives 3000 +
  // 500 = 3500.
  const { sale, items, customer, refunded } = details
  return {
    number: sale.reference,
    date: sale.createdAt,
    customerName: customer?.name,
    customerPhone: customer?.phone ?? undefined,
    lines: items.map(({ productName, quantity, subtotal }) => ({ name: productName, quantity, total: subtotal })),
    subtotal: sale.subtotal,
    discount: sale.discountAmount,
    discountPercent: sale.discountPercent,
    promotionDiscount: 0,
    tax: sale.taxAmount,
    total: sale.total,
    paid: sale.paidAmount,
    change: sale.changeAmount,
    due: sale.dueAmount,
    takenBack: takenBack(details),
    refunded,
    creditNote: creditNotePart(details),
    paymentLabel: receiptPaymentLabel(details),
    note: sale.notes ?? undefined,
    isDuplicate,
    isCancelled: sale.status === 'cancelled',
    insurerParts: insurerParts(details),
  }
}

/**
 * Credit note payments are left out, as the ticket carries them in `creditNote`. The check for
 * none comes before that filter, so "Espèces" stands only for a sale without any payment line.
 */
function receiptPaymentLabel({ payments }: SaleDetails): string {
  if (payments.length === 0) return 'Espèces'
  return paymentLabel(customersMethods({ payments: payments.filter(line => !isCreditNotePayment(line)) }))
}

/*
 * Turns a recorded sale into the data of a printable invoice. Parties, lines and totals are taken
 * from the sale; what was paid, deducted and still owed is worked out apart, and left out when the
 * sale is cancelled. A quote, if given, can supply the client's name and adds its notes.
 */
import type { SaleDetails } from '../checkout/host/SaleRepository'
import { insurerParts, paidTotal } from '../checkout/insurerParts'
import { takenBack } from '../checkout/saleFigures'
import type { CommercialDocument } from './CommercialDocument'
import { clientNameOf, type QuoteDetails } from './Quote'

/**
 * The invoice of a recorded sale. It says what the quote that was sold said, such as an order number, and names a client
 * without a record as there.
 */
export function buildSaleInvoiceDocument(
  sold: SaleDetails,
  number: string,
  quote?: Pick<QuoteDetails, 'customer' | 'quote'>,
): CommercialDocument {
  const { sale, items, customer } = sold
  const isCancelled = sale.status === 'cancelled'
  const { subtotal, discountAmount, taxAmount, total, reference, notes } = sale
  return {
    kind: 'invoice',
    number,
    date: sale.createdAt,
    clientName: customer?.name ?? (quote ? clientNameOf(quote) : 'Client comptant'),
    clientAddress: [customer?.address, customer?.city].filter(Boolean).join(', '),
    clientPhone: customer?.phone,
    clientTaxId: customer?.taxId,
    lines: items.map(({ productName, variantName, ...line }) => ({
      ...line,
      description: variantName ? `${productName} (${variantName})` : productName,
    })),
    subtotal,
    discount: discountAmount,
    taxAmount,
    total,
    ...(isCancelled ? { isCancelled } : payment(sold)),
    ticketReference: reference,
    notes: [notes, quote?.quote.notes].filter(Boolean).join('\n'),
  }
}

/**
 * With 3000 from the customer, 900 of change and 1050 refunded, the paid amount is 1050. An
 * insurer's part isn't in it, but stands among the deductions.
 */
function payment(sold: SaleDetails) {
  const { sale, refunded } = sold
  const { dueAmount, dueDate, changeAmount } = sale
  const deductions = insurerParts(sold).map(({ name, amount }) => ({ label: name, amount }))
  // Listed after the insurers' parts, and only when above zero, so an ordinary invoice has no
  // empty deduction.
  const returned = takenBack(sold)
  return {
    dueDate: dueAmount > 0 ? dueDate : null,
    paidAmount: paidTotal(sold) - changeAmount - refunded,
    deductions: returned > 0 ? [...deductions, { label: 'Articles rendus', amount: returned }] : deductions,
    remainingAmount: dueAmount,
  }
}

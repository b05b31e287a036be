import type { SaleDetails } from '../checkout/host/SaleRepository'
import { insurerParts, paidTotal } from '../checkout/insurerParts'
import { takenBack } from '../checkout/saleFigures'
import type { CommercialDocument } from './CommercialDocument'

/** The invoice of a recorded sale. A client without a record is named as in the quote that was sold. */
export function buildSaleInvoiceDocument(
  sold: SaleDetails,
  number: string,
  quotedName = 'Client comptant',
): CommercialDocument {
  const { sale, items, customer } = sold
  const isCancelled = sale.status === 'cancelled'
  const { subtotal, discountAmount, taxAmount, total, reference, notes } = sale
  return {
    kind: 'invoice',
    number,
    date: sale.createdAt,
    clientName: customer?.name ?? quotedName,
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
    notes,
  }
}

function payment(sold: SaleDetails) {
  const { sale, refunded } = sold
  const { dueAmount, dueDate, changeAmount } = sale
  const deductions = insurerParts(sold).map(({ name, amount }) => ({ label: name, amount }))
  const returned = takenBack(sold)
  return {
    dueDate: dueAmount > 0 ? dueDate : null,
    paidAmount: paidTotal(sold) - changeAmount - refunded,
    deductions: returned > 0 ? [...deductions, { label: 'Articles rendus', amount: returned }] : deductions,
    remainingAmount: dueAmount,
  }
}

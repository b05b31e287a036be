/*
 * Checks the payment figures of a sale's invoice in three states: partly covered by an insurer,
 * partly refunded, and cancelled. Each state reuses the sale of the first with little changed.
 */
import { expect, test } from 'vitest'
import type { SaleDetails } from '../checkout/host/SaleRepository'
import { buildSaleInvoiceDocument } from './buildSaleInvoiceDocument'

test('an invoice counts what the customer has paid, without the change and the part of an insurer', () => {
  // 4000 came in and 900 went back as change; less the insurer's 1000, the customer has paid 2100.
  // The date set here must come out as null, because nothing is due.
  const sale = { total: 3100, paidAmount: 4000, changeAmount: 900, dueAmount: 0, dueDate: new Date() }
  const payments = [
    { payment: { amount: 3000, reference: null }, method: { slug: 'especes' } },
    { payment: { amount: 1000, reference: 'CMU 70 %' }, method: { slug: 'tiers-payant' } },
  ]
  const items = [{ productName: 'Sirop', variantName: 'Fraise' }]
  const sold = { sale, items, payments, customer: null, refunded: 0 } as unknown as SaleDetails
  expect(buildSaleInvoiceDocument(sold, 'FAC-1')).toMatchObject({
    clientName: 'Client comptant',
    lines: [{ description: 'Sirop (Fraise)' }],
    paidAmount: 2100,
    deductions: [{ label: 'CMU 70 %', amount: 1000 }],
    dueDate: null,
  })
  // Half of it came back.
  expect(buildSaleInvoiceDocument({ ...sold, refunded: 1050 }, 'FAC-1')).toMatchObject({
    paidAmount: 1050,
    deductions: [{}, { label: 'Articles rendus', amount: 1050 }],
  })
  // Although 500 is due, a cancelled sale skips the payment figures, so they are undefined here,
  // not null.
  const cancelled = { ...sold, sale: { ...sold.sale, status: 'cancelled' as const, dueAmount: 500 } }
  const document = buildSaleInvoiceDocument(cancelled, 'FAC-1')
  expect([document.isCancelled, document.remainingAmount, document.dueDate]).toEqual([true, undefined, undefined])
})

/*
 * Makes up a sale for trying out a printer, with amounts that add up as those of a real one would.
 */
import type { ReceiptData } from './ReceiptData'

/** A ticket that shows every column: long and short names, a unit, a discount, change. */
export function buildTestReceipt(now = new Date()): ReceiptData {
  // The lines make 1000 + 1500 + 1250 = 3750; 10% off is 375, which leaves 3375, and 5000 paid
  // gives 1625 back. The number is taken from the clock's last four digits of milliseconds, so it
  // can come round again.
  return {
    number: `TEST-${now.getTime() % 10_000}`,
    date: now,
    customerName: 'Client Test',
    cashierName: 'Admin',
    lines: [
      { name: 'Article Test 1', quantity: 2, total: 1000 },
      { name: 'Article Test 2', quantity: 1, total: 1500, unitLabel: 'Gros' },
      { name: 'Produit Longue Description', quantity: 5, total: 1250 },
    ],
    subtotal: 3750,
    discount: 375,
    discountPercent: 10,
    promotionDiscount: 0,
    tax: 0,
    total: 3375,
    paid: 5000,
    change: 1625,
    due: 0,
    paymentLabel: 'Especes',
    note: 'Ticket de test - Korvalo',
    isDuplicate: false,
    insurerParts: [],
  }
}

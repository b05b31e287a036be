/*
 * Checks two rules of a corrected payment in tables of cases: how much is still to pay once
 * earlier money is counted, and which earlier money counts. Each case overrides a few fields of a
 * basic reception, so a row shows just what matters to it.
 */
import { expect, test } from 'vitest'
import type { Reception, ReceptionPaymentMode } from '../Reception'
import { paidBefore, withoutPaidBefore } from './correctedPayment'

// Eight at 100 cost 800, which the 1000 paid before cover, so nothing is left to pay. Twelve cost
// 1200 and leave 200. Without a supplier the reception comes back unchanged.
test.each<[string, Partial<Reception>, ReceptionPaymentMode, number]>([
  ['all of it', {}, 'credit', 0],
  [
    'a part of what has really come',
    { lines: [{ productId: 1, quantity: 12, unitCost: 100, batchNumber: '' }] },
    'partial',
    200,
  ],
  ['without a supplier', { supplierId: null }, 'all', 0],
])('what was paid before isn’t paid again: %s', (_, changes, payment, partPaid) => {
  const lines = [{ productId: 1, quantity: 8, unitCost: 100, batchNumber: '' }]
  const reception = { supplierId: 1, payment: 'all', partPaid: 0, lines, ...changes } as Reception
  expect(withoutPaidBefore(reception, 1000)).toMatchObject({ payment, partPaid })
})

// The same supplier counts the 300 paid since, not the credit. Otherwise the credit of 500 counts,
// unless money was handed over at once and the reception is still paid in full.
test.each<[string, Partial<Reception>, { handedOver?: number; supplierId: number | null } | undefined, number]>([
  ['a new delivery', {}, undefined, 500],
  ['the right supplier of one that was owed', {}, { supplierId: 2 }, 500],
  ['of one that was paid', {}, { supplierId: 2, handedOver: 800 }, 0],
  ['of one that was paid without a supplier', {}, { supplierId: null, handedOver: 800 }, 0],
  ['of one that was paid, as it turns out, in part', { payment: 'partial' }, { supplierId: 2, handedOver: 800 }, 500],
  ['the same supplier', {}, { supplierId: 1, handedOver: 800 }, 300],
])('a supplier’s credit of 500 for %s', (_, changes, entered, amount) => {
  const reception = { supplierId: 1, payment: 'all', ...changes } as Reception
  // A new delivery has to stay undefined here, not become an object of defaults.
  const known = entered && { total: 800, paidSince: 300, ...entered }
  expect(paidBefore(reception, 500, known).amount).toBe(amount)
})

import { expect, test } from 'vitest'
import type { Reception, ReceptionPaymentMode } from '../Reception'
import { withoutPaidBefore } from './correctedPayment'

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

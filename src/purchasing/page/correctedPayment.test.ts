import { expect, test } from 'vitest'
import type { Reception, ReceptionPaymentMode } from '../Reception'
import { withoutPaidSince } from './correctedPayment'

test.each<[string, Partial<Reception>, ReceptionPaymentMode, number]>([
  ['all of it', {}, 'credit', 0],
  [
    'a part of what has really come',
    { lines: [{ productId: 1, quantity: 12, unitCost: 100, batchNumber: '' }] },
    'partial',
    200,
  ],
  ['another supplier', { supplierId: 2 }, 'all', 0],
])('a delivery paid since isn’t paid again: %s', (_, changes, payment, partPaid) => {
  const lines = [{ productId: 1, quantity: 8, unitCost: 100, batchNumber: '' }]
  const reception = { supplierId: 1, payment: 'all', partPaid: 0, lines, ...changes } as Reception
  const entered = { total: 1000, supplierId: 1, paidSince: 1000 }
  expect(withoutPaidSince(reception, entered)).toMatchObject({ payment, partPaid })
})

/*
 * Checks the lines of the bill as data, before any printing: the notes of a delivery appear on it,
 * and the amounts shown add up to its total.
 */
import { expect, test } from 'vitest'
import { type CartLine, emptyCart } from '../cart/Cart'
import type { PromotionRule } from '../cart/PromotionRule'
import type { ActiveDiningOrder } from './ActiveDiningOrder'
import { buildBillTicketLines } from './kitchenTickets'

test('a bill says where the goods go', () => {
  const order = { label: 'Livraison n° 3', covers: 0, notes: 'Mme Yao · 0504 · Rue 5' } as ActiveDiningOrder
  expect(buildBillTicketLines(emptyCart('k'), order, 'Maquis')).toContainEqual(
    expect.objectContaining({ text: 'Mme Yao · 0504 · Rue 5' }),
  )
})

test('a bill says all that makes its total', () => {
  const pizza = { productId: 1, productName: 'Pizza', quantity: 2, unitPrice: 3000, taxRate: 0 } as CartLine
  const rule = { name: 'Midi', code: null, type: 'fixed', value: 1000, minPurchase: 0, appliesTo: 'all' }
  const promotions = [rule as PromotionRule]
  const cart = { ...emptyCart('k'), items: [pizza], discountAmount: 500, promotions }
  const lines = buildBillTicketLines(cart, { label: 'Table 1', covers: 2 } as ActiveDiningOrder, 'Maquis')
  const rows = lines.flatMap(line => (line.kind === 'labelValue' ? `${line.label}: ${line.value}` : []))
  // 2 x 3000 makes 6000; less 500 by hand and 1000 by promotion leaves 4500, or 2250 for each of
  // two guests. Whitespace of any kind is made a plain space first, so the expected texts can be
  // typed as usual.
  expect(rows.map(row => row.replace(/\s/g, ' '))).toEqual([
    '2 x Pizza: 6 000 FCFA',
    'Remise: -500 FCFA',
    'Promo Midi: -1 000 FCFA',
    'TOTAL: 4 500 FCFA',
    'Par personne: 2 250 FCFA',
  ])
})

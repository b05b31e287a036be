/*
 * Checks when two deliveries pass for the same goods, comparing each table row with one received
 * delivery of two articles.
 */
import { expect, test } from 'vitest'
import { areSameGoods } from './areSameGoods'

type Line = [productId: number, quantity: number, batchNumber?: string]
const goods = (lines: Line[]) =>
  lines.map(([productId, quantity, batchNumber = '']) => ({ productId, quantity, batchNumber }))
const received: Line[] = [
  [1, 10, 'PH160'],
  [2, 24, 'FE10'],
]

// Quantities are summed by article, so 4 + 6 matches 10. One shared lot is enough, here FE10
// beside the mistyped PH16; lots count against a match only when both sides name some and share
// none.
test.each<[string, boolean, Line[]]>([
  [
    'typed again, in another order',
    true,
    [
      [2, 24, 'fe-10'],
      [1, 10, 'PH 160'],
    ],
  ],
  [
    'without their lots, on three lines',
    true,
    [
      [1, 4],
      [2, 24],
      [1, 6],
    ],
  ],
  [
    'one lot mistyped',
    true,
    [
      [1, 10, 'PH16'],
      [2, 24, 'FE10'],
    ],
  ],
  [
    'other lots',
    false,
    [
      [1, 10, 'PH161'],
      [2, 24, 'FE11'],
    ],
  ],
  [
    'one more',
    false,
    [
      [1, 11, 'PH160'],
      [2, 24, 'FE10'],
    ],
  ],
  ['a third article', false, [...received, [3, 1]]],
  ['one of them alone', false, [[1, 10, 'PH160']]],
])('the goods of a delivery %s: %s', (_, areSame, lines) => {
  expect(areSameGoods(goods(lines), goods(received))).toBe(areSame)
})

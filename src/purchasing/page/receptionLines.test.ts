/*
 * Checks when newAverage gives a figure and when it gives none.
 */
import { expect, test } from 'vitest'
import { testBundle } from '../../catalog/testBundle'
import { newAverage, newLine } from './receptionLines'

test('free boxes on a line of their own lower what the article costs on average', () => {
  const bundle = testBundle({})
  const line = (quantity: number, unitCost: string) => ({ ...newLine(bundle, 500, quantity), unitCost })
  const [paid, free] = [line(10, '500'), line(2, '0')]
  // 8 in stock and 10 bought at 500 make 9000; over 20 pieces that is 450.
  expect([newAverage([paid], 8), newAverage([paid, free], 8), newAverage([line(5, '')], 8)]).toEqual([
    undefined,
    450,
    undefined,
  ])
})

/*
 * Checks the ticks for four ranges, from a span of one franc to one that starts below zero and
 * crosses it.
 */
import { expect, test } from 'vitest'
import { axisTicks } from './axisTicks'

test.each([
  [[0, 1], [0]],
  [
    [0, 1_295_000],
    [0, 500_000, 1_000_000],
  ],
  [
    [0, 7_000_000],
    [0, 2_000_000, 4_000_000, 6_000_000],
  ],
  [
    [-2_030_000, 1_400_000],
    [-2_000_000, -1_000_000, 0, 1_000_000],
  ],
] as [[number, number], number[]][])('from %j: %j', (range, ticks) => {
  expect(axisTicks(range)).toEqual(ticks)
})

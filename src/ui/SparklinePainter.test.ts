/*
 * Checks that depths run from 0 at the largest value to 1 at the smallest, negatives included.
 */
import { expect, test } from 'vitest'
import { sparklineDepths } from './SparklinePainter'

test.each([
  [
    [0, 10],
    [1, 0],
  ],
  [
    [-4, 0, 4],
    [1, 0.5, 0],
  ],
  [
    [5, 5, 5],
    [1, 1, 1],
  ],
])('the trend of %j lies at %j', (values, depths) => {
  expect(sparklineDepths(values)).toEqual(depths)
})

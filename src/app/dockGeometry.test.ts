/*
 * Pins the dock's curve with icons of 44 and a magnification of 1.3.
 */
import { expect, test } from 'vitest'
import { dockHeight, dockItemLift, dockItemScale } from './dockGeometry'

test('the item under the pointer grows and rises, the next ones less, the distant ones not at all', () => {
  const scaleAt = (distance: number) => dockItemScale(0, 24 + distance, 44, 1.3)
  expect(scaleAt(0)).toBeCloseTo(1.3)
  expect(dockItemLift(scaleAt(0), 44)).toBeCloseTo(7.92)
  // 96.8 / 44 is 2.2, the last distance that still grows: 1 + 0.3 × exp(−4.84).
  expect(scaleAt(96.8)).toBeCloseTo(1.0024, 4)
  expect(scaleAt(96.9)).toBe(1)
  expect(dockItemScale(0, undefined, 44, 1.3)).toBe(1)
  expect(dockHeight(44, 1.3)).toBeCloseTo(100.2)
})

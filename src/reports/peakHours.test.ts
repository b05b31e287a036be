/*
 * Checks the busiest hour and the range of hours shown, on days made from a few counts: ties, both
 * ends of the day, and no sales at all.
 */
import { expect, test } from 'vitest'
import { peakHour, shownHours } from './peakHours'

const salesAt = (counts: Record<number, number>) =>
  Array.from({ length: 24 }, (_, hour) => ({ salesCount: counts[hour] ?? 0, amount: 0 }))

// In a tie the first hour is the busiest, yet both are marked as peaks. The range stops at 0 and
// 23.
test.each([
  [{ 9: 3, 11: 3 }, 9, [8, 9, 10, 11, 12], [9, 11]],
  [{ 0: 1 }, 0, [0, 1], [0]],
  [{ 23: 2, 22: 1 }, 23, [21, 22, 23], [23]],
  [{}, undefined, [], []],
])('%j: the busiest is %s, shown are %s', (counts, busiest, shown, peaks) => {
  const hours = salesAt(counts)
  expect(peakHour(hours)).toBe(busiest)
  expect(shownHours(hours).map(({ hour }) => hour)).toEqual(shown)
  expect(
    shownHours(hours)
      .filter(({ isPeak }) => isPeak)
      .map(({ hour }) => hour),
  ).toEqual(peaks)
})

/*
 * Feeds timed readings to a fresh `BarcodeReadings` for each case and compares the codes it lets
 * through with those expected.
 */
import { expect, test } from 'vitest'
import { BarcodeReadings } from './BarcodeReadings'

/**
 * One camera reading: its time in milliseconds, then what was read in it, where an empty string is
 * a code without text.
 */
type Reading = [time: number, ...rawValues: string[]]
const cases: [string, Reading[], string[]][] = [
  [
    'a code that stays, every two seconds',
    [
      [0, 'A'],
      [1999, 'A'],
      [2000, 'A'],
      [3999, 'A'],
      [4000, 'A'],
    ],
    ['A', 'A', 'A'],
  ],
  [
    'another code at once',
    [
      [0, 'A'],
      [500, 'B'],
      [1000, 'A'],
    ],
    ['A', 'B', 'A'],
  ],
  ['the first code that could be read', [[0, '', 'A', 'B']], ['A']],
  [
    'codes without their spaces',
    [
      [0, ' 3400 9123\n'],
      [500, ' \t '],
    ],
    ['34009123'],
  ],
]

test.each(cases)('handles %s', (_, readings, handled) => {
  const filter = new BarcodeReadings()
  const codes = readings.map(([time, ...rawValues]) => filter.accept(rawValues, time))
  // Refused readings give undefined and are dropped here.
  expect(codes.filter(Boolean)).toEqual(handled)
})

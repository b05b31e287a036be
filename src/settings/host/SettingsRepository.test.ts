/*
 * Pins down how stored texts turn into settings: what a rewrite keeps, which texts count as true,
 * and when a default steps in. Each test opens its own repository on a test database.
 */
import { expect, test } from 'vitest'
import { testDatabase } from '../../data/db/testDatabase'
import { SettingsRepository } from './SettingsRepository'

const openSettings = () => new SettingsRepository(testDatabase())

test('a setting keeps the group and type of its first writing', () => {
  const settings = openSettings()
  settings.set('duty_fee', '500')
  // The second writing replaces the value, even by null, but its group and type are ignored in
  // favour of 'general' and 'text'.
  settings.set('duty_fee', null, { group: 'pos', type: 'boolean' })
  expect(settings.findByKey('duty_fee')).toMatchObject({ value: null, group: 'general', type: 'text' })
  expect(settings.findByKey('duty_fee')?.updatedAt).toBeInstanceOf(Date)

  settings.setBool('restaurant_takeaway', true, 'restaurant')
  expect(settings.findByKey('restaurant_takeaway')).toMatchObject({ value: '1', group: 'restaurant', type: 'boolean' })
})

test.each([
  ['1', true],
  ['TrUe', true],
  ['0', false],
  ['', false],
  ['yes', false],
  [' true', false],
  [null, 'default'],
  [undefined, 'default'],
])('%j reads as %s', (stored, expected) => {
  const settings = openSettings()
  // Undefined stands for a setting that was never written, null for one written without a value;
  // both give the default.
  if (stored !== undefined) settings.set('switch', stored)
  // Tried with both defaults, so a result that merely happens to equal the default can't pass.
  for (const byDefault of [true, false]) {
    expect(settings.getBool('switch', byDefault)).toBe(expected === 'default' ? byDefault : expected)
  }
})

// '0' is a threshold in its own right, while empty text, words, fractions and null fall back to
// 10.
test.each([
  ['25', 25],
  ['0', 0],
  ['', 10],
  ['dix', 10],
  ['1.5', 10],
  [null, 10],
])('a stored threshold %j reads as %i', (stored, threshold) => {
  const settings = openSettings()
  settings.set('low_stock_threshold', stored)
  expect(settings.readLowStockThreshold()).toBe(threshold)
})

/*
 * Pins down what is shown of an article's stock, lot and subtitle, at the limits where an answer
 * flips. Bundles come from testBundle with only the tested fields replaced.
 */
import { expect, test } from 'vitest'
import type { ProductBundle } from '../catalog/ProductBundle'
import { testBundle } from '../catalog/testBundle'
import { articleSubtitle, isAllExpired, isLotEnding, lotToSell, shownStock } from './articleFigures'

/**
 * Batches must be tracked here, since isAllExpired is false for goods without them.
 */
const withLots = (stockQuantity: number, expiredLotQuantity: number, openableUnits = 0): ProductBundle => {
  const bundle = testBundle({ tracksBatches: true })
  return { ...bundle, stockQuantity, openableUnits, pharmacy: { ...bundle.pharmacy, expiredLotQuantity } }
}

test('expired goods are no stock', () => {
  expect([shownStock(withLots(10, 1)), isAllExpired(withLots(10, 1))]).toEqual(['9', false])
  // More expired than in stock shows 0, not -2.
  expect([shownStock(withLots(10, 12)), isAllExpired(withLots(10, 10))]).toEqual(['0', true])
  // Units that can still be opened keep the article from counting as all expired.
  expect(isAllExpired(withLots(10, 10, 4))).toBe(false)
})

test('a lot ends within 90 whole days', () => {
  // No clock is changed in between.
  const now = new Date(2026, 10, 2, 10)
  const ending = (batchNumber: string | null, expiryDate: Date | null) => {
    const bundle = testBundle({})
    const lot = { ...bundle, pharmacy: { ...bundle.pharmacy, nearestLot: { batchNumber, expiryDate } } }
    return [lotToSell(lot), isLotEnding(lot, now)]
  }
  // From 2 November 10:00 to 1 February midnight is 90 days and 14 hours, rounded down to 90; ten
  // hours later it is 91.
  expect(ending(null, new Date(2027, 1, 1))).toEqual(['Lot sans numéro · 02/2027', true])
  expect(ending('A1', new Date(2027, 1, 1, 10))).toEqual(['Lot A1 · 02/2027', false])
  expect(ending('A1', null)).toEqual(['Lot A1', false])
})

test('an article is told from others by its medicine, else by its category', () => {
  const category = { name: 'Antalgiques' } as ProductBundle['category']
  expect(articleSubtitle({ ...testBundle({}, { dci: 'Codéine', form: ' ' }), category })).toBe('Codéine')
  expect(articleSubtitle({ ...testBundle({}, {}), category })).toBe('Antalgiques')
})

/*
 * Checks the level that a product's badge shows and, apart from it, whether the menu counts the
 * product as running out.
 */
import { expect, test } from 'vitest'
import { isRunningOut, stockLevel } from './stockLevel'
import { testBundle } from './testBundle'

// In floating point, 0.8 - 0.7 - 0.1 leaves a trace above zero, which the tolerance treats as
// empty.
test.each([
  [{ stockQuantity: 5 }, 'low'],
  [{ stockQuantity: 10 }, 'low'],
  [{ stockQuantity: 10.5 }, 'enough'],
  [{ stockQuantity: 0 }, 'out'],
  [{ stockQuantity: 0.8 - 0.7 - 0.1 }, 'out'],
  [{ stockQuantity: 0, openableUnits: 30 }, 'enough'],
  [{ stockQuantity: -2, openableUnits: 0 }, 'out'],
])('a threshold of 10 and %o: %s', (figures, level) => {
  const bundle = { ...testBundle({}), lowStockThreshold: 10, ...figures }
  expect(stockLevel(bundle)).toBe(level)
  expect(stockLevel({ ...bundle, product: { ...bundle.product, trackStock: false } })).toBe('untracked')
})

// Unlike the level "low", this count includes empty products; a sale unit is left out even at 0.
test.each([
  [{ stockQuantity: 10 }, true],
  [{ stockQuantity: 0 }, true],
  [{ stockQuantity: 10.5 }, false],
  [{ stockQuantity: 0, isSaleUnit: true }, false],
])('the menu counts %o: %s', (figures, isCounted) => {
  expect(isRunningOut({ ...testBundle({}), lowStockThreshold: 10, ...figures })).toBe(isCounted)
  expect(isRunningOut({ ...testBundle({ trackStock: false }), ...figures })).toBe(false)
})

import { expect, test } from 'vitest'
import { stockLevel } from './stockLevel'
import { testBundle } from './testBundle'

test.each([
  [{ stockQuantity: 5 }, 'low'],
  [{ stockQuantity: 10 }, 'low'],
  [{ stockQuantity: 10.5 }, 'enough'],
  [{ stockQuantity: 0 }, 'out'],
  [{ stockQuantity: 0, openableUnits: 30 }, 'enough'],
  [{ stockQuantity: -2, openableUnits: 0 }, 'out'],
])('a threshold of 10 and %o: %s', (figures, level) => {
  const bundle = { ...testBundle({}), lowStockThreshold: 10, ...figures }
  expect(stockLevel(bundle)).toBe(level)
  expect(stockLevel({ ...bundle, product: { ...bundle.product, trackStock: false } })).toBe('untracked')
})

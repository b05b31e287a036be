/*
 * Checks the margin rate, and that the counts beside the stock filters agree with what the filters
 * let through, since each is worked out by code of its own.
 */
import { expect, test } from 'vitest'
import { filteredProducts, marginRate, noProductsFilter, stockFilterCounts } from './productsList'
import { listedProduct } from './sellingList'
import { testBundle } from './testBundle'

// A cost of 1125 gives -12.5, which rounds away from zero to -13, where `Math.round` would give
// -12.
test.each([
  [1000, 750, 25],
  [1000, 1100, -10],
  [1000, 1125, -13],
  [1000, 0, undefined],
  [0, 500, undefined],
])('sold at %d, bought at %d: a margin of %s %%', (sellingPrice, costPrice, rate) => {
  expect(marginRate({ ...testBundle({}), sellingPrice, costPrice })).toBe(rate)
})

test('each filter lets through as many products as it counts', () => {
  const product = (id: number, stockQuantity: number, openableUnits = 0, trackStock = true) =>
    listedProduct({
      ...testBundle({ id, trackStock, categoryId: id, isFeatured: id === 1 }),
      stockQuantity,
      openableUnits,
    })
  // With the threshold at 10: 1 is low, 2 is out, 3 can be filled from boxes, 4 isn't tracked and
  // 5 is just above.
  const products = [product(1, 10), product(2, 0), product(3, 0, 2), product(4, 0, 0, false), product(5, 11)]
  const listed = (filter: Partial<typeof noProductsFilter>) =>
    filteredProducts(products, { ...noProductsFilter, ...filter }).map(({ bundle }) => bundle.product.id)
  expect(stockFilterCounts(products)).toEqual({ all: 5, low: 1, out: 1, featured: 1 })
  expect([listed({ stockFilter: 'low' }), listed({ stockFilter: 'out' }), listed({ categoryId: 4 })]).toEqual([
    [1],
    [2],
    [4],
  ])
})

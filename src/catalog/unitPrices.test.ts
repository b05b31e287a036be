/*
 * Checks how the prices of units follow that of their box, and that a rise taken back restores
 * them.
 */
import { expect, test } from 'vitest'
import type { SaleUnitInfo } from './host/PackService'
import { unitPriceChanges } from './unitPrices'

const unit = (parentId: number, productId: number, label: string, factor: number, price: number) =>
  ({ pack: { parentId, productId, label, factor }, price }) as SaleUnitInfo

test.each<[newBoxPrice: number, newPrices: object]>([
  [10490, { blister: 5770, tablet: 620, lozenge: 2100 }],
  [13300, { blister: 7315, tablet: 785, lozenge: 2660 }],
  [9200, { blister: 5060, tablet: 540 }],
  [10186, { lozenge: 2040 }],
])('when the price of a box changes from 10 185 to %d, %o follow', (newBoxPrice, newPrices) => {
  // The blister must come before the tablet, whose count is worked out from it: 2 × 10 makes 20 to
  // a box. The lozenge costs less than a fifth of the box, so any rise lifts it to its share: 10
  // 186 / 5 gives 2040. A fall to 9200 leaves it alone, as its share of 1840 is above its price.
  const units = [
    unit(1, 2, 'blister', 2, 5600),
    unit(2, 3, 'tablet', 10, 600),
    // Left behind by an earlier rise.
    unit(1, 4, 'lozenge', 5, 1000),
    unit(1, 5, 'without a price', 20, 0),
  ]
  const changes = unitPriceChanges(units, 10185, newBoxPrice)
  expect(Object.fromEntries(changes.map(({ label, newPrice }) => [label, newPrice]))).toEqual(newPrices)
})

// At 3500, 1690 becomes 1923.6, rounded to 1925; on the way back 1691.3 gives 1690 again.
test.each([3500, 3140, 4100])('a rise to %d that is taken back leaves the units at their price', newBoxPrice => {
  const [risen] = unitPriceChanges([unit(1, 2, 'blister', 2, 1690)], 3075, newBoxPrice)
  const [fallen] = unitPriceChanges([unit(1, 2, 'blister', 2, risen!.newPrice)], newBoxPrice, 3075)
  expect(fallen!.newPrice).toBe(1690)
})

import { expect, test } from 'vitest'
import type { SaleUnitInfo } from './host/PackService'
import { outpricedUnits } from './unitPrices'

test.each<[newBoxPrice: number, newPrices: object]>([
  [10490, { lozenge: 2100 }],
  [11300, { blister: 6215, lozenge: 2260 }],
  [13300, { blister: 7315, tablet: 785, lozenge: 2660 }],
  [9200, {}],
  [6900, { blister: 3795, tablet: 410 }],
])('when the price of a box changes from 10 185 to %d, %o follow', (newBoxPrice, newPrices) => {
  const unit = (parentId: number, productId: number, label: string, factor: number, price: number) =>
    ({ pack: { parentId, productId, label, factor }, price }) as SaleUnitInfo
  const units = [
    unit(1, 2, 'blister', 2, 5600),
    unit(2, 3, 'tablet', 10, 600),
    // Left behind by an earlier rise.
    unit(1, 4, 'lozenge', 5, 1000),
    unit(1, 5, 'without a price', 20, 0),
  ]
  const outpriced = outpricedUnits(units, 10185, newBoxPrice)
  expect(Object.fromEntries(outpriced.map(({ label, newPrice }) => [label, newPrice]))).toEqual(newPrices)
})

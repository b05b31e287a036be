import { sum } from '../common/amounts'
import { groupBy } from '../common/groupBy'

/** What the latest count of a product has found: more, or less, than the stock had. */
export interface ShelfCount {
  productId: number
  difference: number
  counted: number
  /** Of an inventory that is still to adjust the stock. */
  lineId: number | null
}

export interface Goods {
  productId: number
  quantity: number
}

/**
 * The goods of which a count has found about as many more as are being entered: they may have lain on the shelf already.
 * Only people know.
 */
export function perhapsFound(goods: Goods[], counts: ShelfCount[]) {
  const entered = groupBy(goods, ({ productId }) => productId)
  return counts.flatMap(count => {
    const quantity = sum((entered.get(count.productId) ?? []).map(part => part.quantity))
    // Where the stock was below zero, more is found than lies there.
    const found = Math.min(count.difference, count.counted)
    return Math.abs(found - quantity) < quantity / 2 ? [{ ...count, quantity, found }] : []
  })
}

import type { SaleUnitInfo } from './host/PackService'

/** Taking back a rise that left the units alone mostly stays within it, and leaves them alone too. */
const clearlyMore = 1.15

/** What a unit is sold for: the next 5 francs up. */
const toFiveFrancs = (amount: number) => Math.ceil(amount / 5) * 5

/** The unit's share of the price; 0 when there is none to suggest. */
export function suggestedUnitPrice(parentPrice: number, factor: number): number {
  return factor > 0 ? toFiveFrancs(parentPrice / factor) : 0
}

export interface OutpricedUnit {
  productId: number
  label: string
  /** How many the box holds. */
  count: number
  price: number
  /** After the same change, and no less than a share of the box. */
  newPrice: number
}

/**
 * Those that no longer fit the new price of their box: by which it costs less than as a whole, now that it has risen, or
 * clearly more than before, now that it has fallen. A unit is always somewhat dearer than its share.
 */
export function outpricedUnits(units: SaleUnitInfo[], boxPrice: number, newBoxPrice: number): OutpricedUnit[] {
  const counts = new Map<number, number>()
  return units.flatMap(({ pack: { parentId, productId, label, factor }, price }) => {
    const count = factor * (counts.get(parentId) ?? 1)
    counts.set(productId, count)
    const newPrice = toFiveFrancs(Math.max((price * newBoxPrice) / boxPrice, newBoxPrice / count))
    const isOutpriced = newBoxPrice > boxPrice ? price * count < newBoxPrice : price > newPrice * clearlyMore
    return price > 0 && isOutpriced ? [{ productId, label, count, price, newPrice }] : []
  })
}

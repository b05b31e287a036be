import type { SaleUnitInfo } from './host/PackService'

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
  /** After the same rise, and no less than a share of the box. */
  newPrice: number
}

/** Those by which a box costs less than as a whole, now that its price has risen. */
export function outpricedUnits(units: SaleUnitInfo[], boxPrice: number, newBoxPrice: number): OutpricedUnit[] {
  const counts = new Map<number, number>()
  return units.flatMap(({ pack: { parentId, productId, label, factor }, price }) => {
    const count = factor * (counts.get(parentId) ?? 1)
    counts.set(productId, count)
    if (price === 0 || price * count >= newBoxPrice) return []
    const newPrice = toFiveFrancs(Math.max((price * newBoxPrice) / boxPrice, newBoxPrice / count))
    return [{ productId, label, count, price, newPrice }]
  })
}

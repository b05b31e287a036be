import type { SaleUnitInfo } from './host/PackService'

/** What a unit is sold for: the next 5 francs up. */
const toFiveFrancs = (amount: number) => Math.ceil(amount / 5) * 5

/** The unit's share of the price; 0 when there is none to suggest. */
export function suggestedUnitPrice(parentPrice: number, factor: number): number {
  return factor > 0 ? toFiveFrancs(parentPrice / factor) : 0
}

export interface UnitPriceChange {
  productId: number
  label: string
  price: number
  newPrice: number
}

/** Units change as their box does, so that a rise taken back is taken back whole, but cost no less than their share of it. */
export function unitPriceChanges(units: SaleUnitInfo[], boxPrice: number, newBoxPrice: number): UnitPriceChange[] {
  const counts = new Map<number, number>()
  return units.flatMap(({ pack: { parentId, productId, label, factor }, price }) => {
    const count = factor * (counts.get(parentId) ?? 1)
    counts.set(productId, count)
    const changed = Math.round((price * newBoxPrice) / boxPrice / 5) * 5
    const newPrice = Math.max(changed, suggestedUnitPrice(newBoxPrice, count))
    const isChanged = newBoxPrice > boxPrice ? newPrice > price : newPrice < price
    return price > 0 && isChanged ? [{ productId, label, price, newPrice }] : []
  })
}

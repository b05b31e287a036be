import { type CartLine, isSameArticle } from '../cart/Cart'
import { dealOut } from '../cart/dealOut'
import { roundTo3Decimals } from '../common/quantities'

/** What the kitchen has of these lines. */
export const sentDishes = (lines: CartLine[]) =>
  lines.filter(line => line.sentQuantity > 0).map(line => ({ ...line, quantity: line.sentQuantity }))

/**
 * Tells for each line what the kitchen has of it, by the lines kept so far. `missing` is what it has, and the new lines
 * no longer hold.
 */
function share(kept: CartLine[], lines: CartLine[]): { lines: CartLine[]; missing: CartLine[] } {
  const shared = lines.map(line => ({ ...line, sentQuantity: 0 }))
  return { lines: shared, missing: dealOut(sentDishes(kept), shared, send) }
}

/** As much of it as the kitchen hasn't. */
function send(line: CartLine, wanted: number): number {
  const quantity = Math.min(wanted, roundTo3Decimals(line.quantity - line.sentQuantity))
  line.sentQuantity = roundTo3Decimals(line.sentQuantity + quantity)
  return quantity
}

/** What the kitchen has stays ordered, whatever the new lines leave out: another page may have sent it meanwhile. */
export function withSentDishes(kept: CartLine[], lines: CartLine[]): CartLine[] {
  const { lines: shared, missing } = share(kept, lines)
  for (const dish of missing) {
    const line = shared.find(isSameArticle(dish))
    if (!line) shared.push({ ...dish, sentQuantity: dish.quantity })
    else {
      line.quantity = roundTo3Decimals(line.quantity + dish.quantity)
      line.sentQuantity = roundTo3Decimals(line.sentQuantity + dish.quantity)
    }
  }
  return shared
}

export const lacksSentDishes = (kept: CartLine[], lines: CartLine[]) => share(kept, lines).missing.length > 0

/** The kitchen has these as well. */
export function withDishesSent(lines: CartLine[], dishes: CartLine[]): CartLine[] {
  const changed = lines.map(line => ({ ...line }))
  dealOut(dishes, changed, send)
  return changed
}

/** The kitchen is told to forget these. */
export function withoutSentDish(lines: CartLine[], dish: CartLine): CartLine[] {
  const changed = lines.map(line => ({ ...line }))
  dealOut([dish], changed, (line, wanted) => {
    const quantity = Math.min(wanted, line.sentQuantity)
    line.quantity = roundTo3Decimals(line.quantity - quantity)
    line.sentQuantity = roundTo3Decimals(line.sentQuantity - quantity)
    return quantity
  })
  return changed.filter(({ quantity }) => quantity > 0)
}

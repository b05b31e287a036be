import { type CartLine, isSameArticle, isSameProduct } from '../cart/Cart'
import { roundTo3Decimals } from '../common/quantities'

/**
 * Tells for each line what the kitchen has of it, by the lines kept so far: a note or a price may have changed since.
 * `missing` is what it has, and the new lines no longer hold.
 */
function share(kept: CartLine[], lines: CartLine[]): { lines: CartLine[]; missing: CartLine[] } {
  const shared = lines.map(line => ({ ...line, sentQuantity: 0 }))
  const sent = kept.map(line => ({ ...line, quantity: line.sentQuantity }))
  for (const isAlike of [isSameArticle, isSameProduct]) {
    for (const dish of sent) {
      for (const line of shared.filter(isAlike(dish))) {
        const quantity = Math.min(dish.quantity, line.quantity - line.sentQuantity)
        line.sentQuantity = roundTo3Decimals(line.sentQuantity + quantity)
        dish.quantity = roundTo3Decimals(dish.quantity - quantity)
      }
    }
  }
  return { lines: shared, missing: sent.filter(({ quantity }) => quantity > 0) }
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
  return changeEach(lines, dishes, (line, wanted) => {
    const quantity = Math.min(wanted, roundTo3Decimals(line.quantity - line.sentQuantity))
    return [{ ...line, sentQuantity: roundTo3Decimals(line.sentQuantity + quantity) }, quantity]
  })
}

/** The kitchen is told to forget these. */
export function withoutSentDish(lines: CartLine[], dish: CartLine): CartLine[] {
  return changeEach(lines, [dish], (line, wanted) => {
    const quantity = Math.min(wanted, line.sentQuantity)
    const [left, sentQuantity] = [line.quantity - quantity, line.sentQuantity - quantity].map(roundTo3Decimals)
    return [{ ...line, quantity: left!, sentQuantity: sentQuantity! }, quantity]
  }).filter(({ quantity }) => quantity > 0)
}

/** `change` takes what it can of the quantity that is still wanted. */
function changeEach(
  lines: CartLine[],
  dishes: CartLine[],
  change: (line: CartLine, wanted: number) => [CartLine, number],
): CartLine[] {
  const changed = [...lines]
  for (const dish of dishes) {
    let wanted = dish.quantity
    for (const isAlike of [isSameArticle(dish), isSameProduct(dish)]) {
      for (const [index, line] of changed.entries()) {
        if (!isAlike(line)) continue
        const [next, quantity] = change(line, wanted)
        changed[index] = next
        wanted = roundTo3Decimals(wanted - quantity)
      }
    }
  }
  return changed
}

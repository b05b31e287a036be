import { roundTo3Decimals } from '../common/quantities'
import { type CartLine, isSameArticle, isSameProduct } from './Cart'

/**
 * Deals quantities out to the lines of the same article and then, since a note or a price may have changed, of the same
 * product. `take` changes a line and tells how much of the dish it has taken. Gives what is left.
 */
export function dealOut(
  dishes: CartLine[],
  lines: CartLine[],
  take: (line: CartLine, quantity: number, dish: CartLine) => number,
): CartLine[] {
  const left = dishes.map(dish => ({ ...dish }))
  for (const isAlike of [isSameArticle, isSameProduct]) {
    for (const dish of left) {
      for (const line of lines.filter(isAlike(dish))) {
        dish.quantity = roundTo3Decimals(dish.quantity - take(line, dish.quantity, dish))
      }
    }
  }
  return left.filter(({ quantity }) => quantity > 0)
}

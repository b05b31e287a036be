import { withoutDust } from '../common/quantities'

/**
 * How much of a lot is on the shelf where all lots hold more than the stock: a count has found the rest missing. When that
 * is more than the lot, it was missing elsewhere too.
 */
export function quantityThere(quantity: number, inLots: number, stock: number): number {
  const missing = Math.max(0, withoutDust(inLots - stock))
  return missing < quantity ? quantity - missing : Math.min(quantity, Math.max(0, stock))
}

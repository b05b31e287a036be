/*
 * Nets two lists of quantities into one signed difference per product.
 */
import { withoutDust } from '../common/quantities'
import type { ReceptionLineInput } from './Reception'

type Quantified = Pick<ReceptionLineInput, 'productId' | 'quantity'>

/** How much more has come of each article than was entered. */
export function quantityChanges(entered: Quantified[], right: Quantified[]): Map<number, number> {
  const changes = new Map<number, number>()
  const add = (productId: number, quantity: number) =>
    changes.set(productId, withoutDust((changes.get(productId) ?? 0) + quantity))
  // Entered 5 and right 3 leave -2; repeated lines of a product add up, and equal totals still
  // keep an entry.
  for (const { productId, quantity } of entered) add(productId, -quantity)
  for (const { productId, quantity } of right) add(productId, quantity)
  return changes
}

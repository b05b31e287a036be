/*
 * Ties the payment of a cart to its dining order: first a check that nobody else has changed the
 * order, then its closing with the sale. Carts without an order pass through both untouched.
 */
import { manualDiscount } from '../../cart/Cart'
import { hasSameLines } from '../../cart/mergeCarts'
import type { Question } from '../../checkout/Question'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { Sale } from '../../data/db/tables'
import { DiningRepository } from './DiningRepository'

/** An order is paid once, with all that was ordered, whoever took it down. */
export class DiningStep implements SaleStep {
  private readonly orders: DiningRepository

  constructor(db: AppDatabase) {
    this.orders = new DiningRepository(db)
  }

  question({ cart }: SaleInHand): Question | undefined {
    if (!cart.order) return
    const now = this.orders.withOthersChanges(cart)
    if (!hasSameLines(now.items, cart.items) || manualDiscount(now) !== manualDiscount(cart))
      return { kind: 'figures', moved: 'total' }
  }

  record({ cart }: SaleInHand, { id }: Sale): undefined {
    if (!cart.order) return
    // Lines go first: both calls demand an open order, and marking it paid closes it.
    this.orders.saveOrderLines(cart.order.id, cart)
    this.orders.markPaid(cart.order.id, id)
  }
}

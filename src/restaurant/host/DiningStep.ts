import type { Question } from '../../checkout/Question'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { Sale } from '../../data/db/tables'
import { lacksSentDishes } from '../sentDishes'
import { DiningRepository } from './DiningRepository'

/** An order is paid once, with all that the kitchen has had of it. */
export class DiningStep implements SaleStep {
  private readonly orders: DiningRepository

  constructor(db: AppDatabase) {
    this.orders = new DiningRepository(db)
  }

  question({ cart: { order, items } }: SaleInHand): Question | undefined {
    if (order && lacksSentDishes(this.orders.linesOf(order.id), items)) return { kind: 'figures', moved: 'total' }
  }

  record({ cart }: SaleInHand, { id }: Sale): undefined {
    if (!cart.order) return
    this.orders.saveOrderLines(cart.order.id, cart)
    this.orders.markPaid(cart.order.id, id)
  }
}

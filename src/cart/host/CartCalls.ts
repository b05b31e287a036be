import type { AppDatabase } from '../../data/db/AppDatabase'
import type { PromotionRule } from '../PromotionRule'
import { PromotionRepository } from './PromotionRepository'

/** What the cart on the page reads of the shop. */
export class CartCalls {
  private readonly promotions: PromotionRepository

  constructor(db: AppDatabase) {
    this.promotions = new PromotionRepository(db)
  }

  activePromotions(): PromotionRule[] {
    return this.promotions.activePromotions()
  }
}

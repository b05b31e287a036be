import { currentUserId } from '../../auth/host/demandRight'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { Refused } from '../../link/Refused'
import { refuseNegative } from '../../link/refuseNegative'
import {
  type PromotionDraft,
  PromotionRepository,
  type PromotionStats,
  type PromotionWithTargets,
} from './PromotionRepository'

/** Keeping the promotions that the till applies. */
export class PromotionCalls {
  private readonly promotions: PromotionRepository

  constructor(db: AppDatabase) {
    this.promotions = new PromotionRepository(db)
  }

  list(): { promotions: PromotionWithTargets[]; stats: PromotionStats } {
    return { promotions: this.promotions.allPromotions(), stats: this.promotions.stats() }
  }

  /** A new promotion without an id. */
  save(draft: PromotionDraft, id?: number): void {
    refuseNegative(draft.value, draft.minPurchase, draft.maxDiscount, draft.usageLimit)
    const sameCode = draft.code && this.promotions.findByCode(draft.code)
    if (sameCode && sameCode.id !== id) throw new Refused(`Ce code est déjà celui de « ${sameCode.name} ».`)
    if (id === undefined) this.promotions.create(draft, currentUserId())
    else if (!this.promotions.update(id, draft)) throw new Refused("Cette promotion n'existe plus.")
  }

  setActive(id: number, isActive: boolean): void {
    this.promotions.setActive(id, isActive)
  }

  delete(id: number): void {
    this.promotions.delete(id)
  }
}

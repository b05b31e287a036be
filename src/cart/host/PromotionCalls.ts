/*
 * Lists, saves, switches and deletes promotions, noting the signed-in user as the creator of new
 * ones. New drafts and changes pass the same check before anything is written, and a failed one
 * throws, so nothing of it is kept.
 */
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

  create(draft: PromotionDraft): void {
    this.check(draft)
    this.promotions.create(draft, currentUserId())
  }

  /** What is left out stays as it is. */
  update(id: number, changes: Partial<PromotionDraft>): void {
    this.check(changes, id)
    if (!this.promotions.update(id, changes)) throw new Refused("Cette promotion n'existe plus.")
  }

  private check({ code, value, minPurchase, maxDiscount, usageLimit }: Partial<PromotionDraft>, id?: number): void {
    refuseNegative(value, minPurchase, maxDiscount, usageLimit)
    // A null or empty code isn't looked up, so promotions without one don't clash here.
    const sameCode = code && this.promotions.findByCode(code)
    // For a new promotion `id` is undefined and whoever has the code is in the way; for a changed
    // one, finding itself is fine.
    if (sameCode && sameCode.id !== id) throw new Refused(`Ce code est déjà celui de « ${sameCode.name} ».`)
  }

  setActive(id: number, isActive: boolean): void {
    this.promotions.setActive(id, isActive)
  }

  delete(id: number): void {
    this.promotions.delete(id)
  }
}

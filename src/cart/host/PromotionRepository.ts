import { desc, eq, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PromotionsTable } from '../../data/db/tables'
import { type PromotionRule, promotionRule } from '../PromotionRule'

export class PromotionRepository {
  constructor(private readonly db: AppDatabase) {}

  /** Those that may be used now, newest first. One whose last day is picked without a time ends as that day begins. */
  activePromotions(): PromotionRule[] {
    const { isActive, startDate, endDate, usageLimit, usageCount, createdAt, id } = PromotionsTable
    const now = new Date()
    return this.db
      .select()
      .from(PromotionsTable)
      .where(sql`${isActive} and ifnull(${startDate} <= ${now}, true) and ifnull(${endDate} >= ${now}, true)
        and ifnull(${usageCount} < ${usageLimit}, true)`)
      .orderBy(desc(createdAt), desc(id))
      .all()
      .map(promotionRule)
  }

  /** For each sale that it took something off. */
  incrementUsage(id: number): void {
    const usageCount = sql`${PromotionsTable.usageCount} + 1`
    this.db.update(PromotionsTable, { usageCount }, eq(PromotionsTable.id, id))
  }
}

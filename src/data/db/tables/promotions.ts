/*
 * Defines discounts, as a percentage or a fixed amount, with optional limits on dates, uses and
 * size. appliesTo decides whether categoryId, productId or neither counts.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * The meaning of value hangs on type: 10 on a purchase of 2000 takes off 200 as a percentage and
 * 10 as a fixed amount. Nulls do not clash in a unique column, so many promotions can go without a
 * code.
 */
export const PromotionsTable = table('promotions', {
  id: id(),
  name: text(100).notNull(),
  code: text().unique(),
  type: text<'percentage' | 'fixed'>().notNull(),
  value: real().notNull(),
  minPurchase: real().notNull().default(0),
  maxDiscount: real(),
  appliesTo: text<'all' | 'category' | 'product'>().notNull().default('all'),
  categoryId: wholeNumber(),
  productId: wholeNumber(),
  startDate: dateTime(),
  endDate: dateTime(),
  usageLimit: wholeNumber(),
  usageCount: wholeNumber().notNull().default(0),
  isActive: boolean().notNull().default(true),
  promotionCreatedBy: wholeNumber(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Promotion = typeof PromotionsTable.$inferSelect
export type PromotionsCompanion = UpdateRecord<typeof PromotionsTable>

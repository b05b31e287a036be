/*
 * Links a product to a parent with a whole-number factor; productId is unique, so a product has
 * one parent at most, while a parent may have several packs.
 */
import { id, insertedAt, table, text, type UpdateRecord, wholeNumber } from '../columns'

export const ProductPacksTable = table('product_packs', {
  id: id(),
  parentId: wholeNumber().notNull(),
  productId: wholeNumber().notNull().unique(),
  label: text().notNull(),
  factor: wholeNumber().notNull(),
  createdAt: insertedAt(),
})
export type ProductPack = typeof ProductPacksTable.$inferSelect
export type ProductPacksCompanion = UpdateRecord<typeof ProductPacksTable>

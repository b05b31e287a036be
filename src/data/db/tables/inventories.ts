/*
 * Defines stock counts and their lines. A count starts as draft, and its lines hold the expected
 * quantity, then the counted one and the difference. The totals on the count restate what the
 * lines say, so they have to be refreshed when lines change.
 */
import { dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

export const InventoriesTable = table('inventories', {
  id: id(),
  reference: text().notNull().unique(),
  name: text(100).notNull(),
  status: text<'draft' | 'in_progress' | 'completed' | 'cancelled'>().notNull().default('draft'),
  startedAt: dateTime(),
  completedAt: dateTime(),
  totalProducts: wholeNumber().notNull().default(0),
  totalCounted: wholeNumber().notNull().default(0),
  totalDifference: real().notNull().default(0),
  notes: text(),
  inventoryCreatedBy: wholeNumber(),
  inventoryCompletedBy: wholeNumber(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Inventory = typeof InventoriesTable.$inferSelect
export type InventoriesCompanion = UpdateRecord<typeof InventoriesTable>

/**
 * A null countedQuantity is a product not counted yet. Reading it as 0 would turn it into a loss:
 * with 12 expected, all 12 would seem to be missing.
 */
export const InventoryItemsTable = table('inventory_items', {
  id: id(),
  inventoryId: wholeNumber().notNull(),
  productId: wholeNumber().notNull(),
  variantId: wholeNumber(),
  expectedQuantity: real().notNull(),
  countedQuantity: real(),
  difference: real(),
  notes: text(),
  countedAt: dateTime(),
  itemCountedBy: wholeNumber(),
})
export type InventoryItem = typeof InventoryItemsTable.$inferSelect
export type InventoryItemsCompanion = UpdateRecord<typeof InventoryItemsTable>

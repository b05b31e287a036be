/*
 * Keeps stock in three ways: the quantity at hand for a product or variant, the movements that
 * changed it, and the lots it came in. Nothing here derives one from another, so code that changes
 * a quantity has to write the matching rows too.
 */
import { unique } from 'drizzle-orm/sqlite-core'
import { dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * SQLite takes nulls in a unique key as different from each other, so the pair binds the rows that
 * have a variantId.
 */
export const StockTable = table(
  'stock',
  {
    id: id(),
    productId: wholeNumber().notNull(),
    variantId: wholeNumber(),
    quantity: real().notNull().default(0),
    reservedQuantity: real().notNull().default(0),
    location: text(),
    lastUpdatedAt: dateTime(),
    createdAt: insertedAt(),
  },
  stock => [unique().on(stock.productId, stock.variantId)],
)
export type StockData = typeof StockTable.$inferSelect
export type StockCompanion = UpdateRecord<typeof StockTable>

type MovementType =
  | 'sale'
  | 'purchase'
  | 'initial'
  | 'return'
  | 'adjustment'
  | 'expired'
  | 'destruction'
  | 'split_out'
  | 'split_in'
  | 'repair'
  | 'repair_return'

/**
 * Taking 3 from a stock of 10 is written as quantity -3, before 10, after 7.
 */
export const StockMovementsTable = table('stock_movements', {
  id: id(),
  productId: wholeNumber().notNull(),
  variantId: wholeNumber(),
  type: text<MovementType>().notNull(),
  /** Negative when it leaves the stock. */
  quantity: real().notNull(),
  quantityBefore: real().notNull(),
  quantityAfter: real().notNull(),
  reference: text(),
  notes: text(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
})
export type StockMovement = typeof StockMovementsTable.$inferSelect
export type StockMovementsCompanion = UpdateRecord<typeof StockMovementsTable>

/**
 * Lots are counted by product: there is no variantId here.
 */
export const ProductBatchesTable = table('product_batches', {
  id: id(),
  productId: wholeNumber().notNull(),
  batchNumber: text(),
  expiryDate: dateTime(),
  quantity: real().notNull().default(0),
  initialQuantity: real().notNull().default(0),
  purchaseId: wholeNumber(),
  createdAt: insertedAt(),
})
export type ProductBatch = typeof ProductBatchesTable.$inferSelect
export type ProductBatchesCompanion = UpdateRecord<typeof ProductBatchesTable>

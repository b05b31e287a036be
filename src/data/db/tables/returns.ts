/*
 * Lays out the record of goods brought back: one row for the return as a whole, and one for each
 * line of it, tied to it by returnId. No foreign key is declared, so code that writes a line must
 * bring the right ids itself.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * The listed words for type, refundMethod and status bind TypeScript code only: SQLite is given no
 * check on them.
 */
export const ReturnsTable = table('returns', {
  id: id(),
  reference: text().notNull().unique(),
  saleId: wholeNumber().notNull(),
  customerId: wholeNumber(),
  userId: wholeNumber().notNull(),
  type: text<'refund' | 'credit'>().notNull().default('refund'),
  subtotal: real().notNull().default(0),
  taxAmount: real().notNull().default(0),
  total: real().notNull().default(0),
  insurerAmount: real().notNull().default(0),
  refundMethod: text<'cash' | 'original' | 'credit'>(),
  reason: text(),
  notes: text(),
  status: text<'completed'>().notNull().default('completed'),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Return = typeof ReturnsTable.$inferSelect
export type ReturnsCompanion = UpdateRecord<typeof ReturnsTable>

/**
 * The name, price and tax are stored with the line, so it reads the same after the product
 * changes.
 */
export const ReturnItemsTable = table('return_items', {
  id: id(),
  returnId: wholeNumber().notNull(),
  saleItemId: wholeNumber().notNull(),
  productId: wholeNumber().notNull(),
  variantId: wholeNumber(),
  productName: text().notNull(),
  variantName: text(),
  quantity: real().notNull(),
  unitPrice: real().notNull(),
  taxRate: real().notNull().default(0),
  taxAmount: real().notNull().default(0),
  subtotal: real().notNull(),
  total: real().notNull(),
  reason: text(),
  restockItem: boolean().notNull().default(true),
  createdAt: insertedAt(),
})
export type ReturnItem = typeof ReturnItemsTable.$inferSelect
export type ReturnItemsCompanion = UpdateRecord<typeof ReturnItemsTable>

/*
 * Lays out orders to suppliers, their lines, and the purchases by which they were received. Lines
 * and receipts point to the order by orderId, without a foreign key.
 */
import { dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

export const SupplierOrdersTable = table('supplier_orders', {
  id: id(),
  reference: text().notNull().unique(),
  supplierId: wholeNumber().notNull(),
  status: text<'draft' | 'sent' | 'partial' | 'received' | 'cancelled'>().notNull().default('draft'),
  notes: text(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
  sentAt: dateTime(),
  expectedAt: dateTime(),
  closedAt: dateTime(),
})
export type SupplierOrder = typeof SupplierOrdersTable.$inferSelect
export type SupplierOrdersCompanion = UpdateRecord<typeof SupplierOrdersTable>

/**
 * Ordered and received quantities stand side by side: 10 ordered with 4 received leaves 6 to come.
 * receivedQuantity starts at 0.
 */
export const SupplierOrderItemsTable = table('supplier_order_items', {
  id: id(),
  orderId: wholeNumber().notNull(),
  productId: wholeNumber().notNull(),
  productName: text().notNull(),
  quantity: real().notNull(),
  unitCost: real().notNull().default(0),
  receivedQuantity: real().notNull().default(0),
})
export type SupplierOrderItem = typeof SupplierOrderItemsTable.$inferSelect
export type SupplierOrderItemsCompanion = UpdateRecord<typeof SupplierOrderItemsTable>

/**
 * purchaseId is unique and orderId is not: an order can be received in several purchases, but a
 * purchase belongs to one order at most.
 */
export const SupplierOrderReceiptsTable = table('supplier_order_receipts', {
  id: id(),
  orderId: wholeNumber().notNull(),
  purchaseId: wholeNumber().notNull().unique(),
  createdAt: insertedAt(),
})
export type SupplierOrderReceipt = typeof SupplierOrderReceiptsTable.$inferSelect
export type SupplierOrderReceiptsCompanion = UpdateRecord<typeof SupplierOrderReceiptsTable>

/*
 * Lays out what selling leaves behind: the sale, its lines, the lots that each line drew on, its
 * payments, the methods to pay with, and carts put aside. Lines, lots and payments carry saleId,
 * and lots carry saleItemId as well. These ids are plain numbers without foreign keys, so the
 * writing code keeps them in step.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * A row given its reference, userId and priceTypeId alone is a pending draft with every amount at
 * 0. The reference is unique among all rows, also those whose deletedAt is set.
 */
export const SalesTable = table('sales', {
  id: id(),
  reference: text().notNull().unique(),
  cashRegisterId: wholeNumber(),
  customerId: wholeNumber(),
  userId: wholeNumber().notNull(),
  priceTypeId: wholeNumber().notNull(),
  subtotal: real().notNull().default(0),
  taxAmount: real().notNull().default(0),
  discountAmount: real().notNull().default(0),
  discountPercent: real().notNull().default(0),
  total: real().notNull().default(0),
  paidAmount: real().notNull().default(0),
  dueAmount: real().notNull().default(0),
  changeAmount: real().notNull().default(0),
  dueDate: dateTime(),
  invoiceNumber: text(),
  paymentStatus: text<'pending' | 'partial' | 'paid' | 'refunded'>().notNull().default('pending'),
  status: text<'draft' | 'completed' | 'cancelled'>().notNull().default('draft'),
  notes: text(),
  isSynced: boolean().notNull().default(true),
  completedAt: dateTime(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
  deletedAt: dateTime(),
})
export type Sale = typeof SalesTable.$inferSelect
export type SalesCompanion = UpdateRecord<typeof SalesTable>

/**
 * Quantity, unit price, subtotal and total have no default, so an insert that leaves one out fails
 * instead of storing 0.
 */
export const SaleItemsTable = table('sale_items', {
  id: id(),
  saleId: wholeNumber().notNull(),
  productId: wholeNumber().notNull(),
  variantId: wholeNumber(),
  productName: text().notNull(),
  variantName: text(),
  sku: text(),
  quantity: real().notNull(),
  unitPrice: real().notNull(),
  costPrice: real().notNull().default(0),
  discountAmount: real().notNull().default(0),
  discountPercent: real().notNull().default(0),
  taxRate: real().notNull().default(0),
  taxAmount: real().notNull().default(0),
  subtotal: real().notNull(),
  total: real().notNull(),
  notes: text(),
  createdAt: insertedAt(),
})
export type SaleItem = typeof SaleItemsTable.$inferSelect
export type SaleItemsCompanion = UpdateRecord<typeof SaleItemsTable>

/**
 * A line of 5 of which a lot covers 3 takes two rows: 3 with the lot's id and 2 with batchId 0.
 * The column refuses null, hence the 0. saleId repeats what the line knows, and lets the triggers
 * of topics.ts name the sale from this row alone.
 */
export const SaleItemBatchesTable = table('sale_item_batches', {
  id: id(),
  saleId: wholeNumber().notNull(),
  saleItemId: wholeNumber().notNull(),
  productId: wholeNumber().notNull(),
  /** 0 for the part of the line that no lot covered. */
  batchId: wholeNumber().notNull(),
  batchNumber: text(),
  expiryDate: dateTime(),
  quantity: real().notNull(),
  returnedQuantity: real().notNull().default(0),
  createdAt: insertedAt(),
})
export type SaleItemBatch = typeof SaleItemBatchesTable.$inferSelect
export type SaleItemBatchesCompanion = UpdateRecord<typeof SaleItemBatchesTable>

/**
 * Nothing makes saleId unique here, so one sale can be paid in several parts and by several
 * methods.
 */
export const PaymentsTable = table('payments', {
  id: id(),
  saleId: wholeNumber().notNull(),
  paymentMethodId: wholeNumber().notNull(),
  amount: real().notNull(),
  reference: text(),
  notes: text(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
})
export type Payment = typeof PaymentsTable.$inferSelect
export type PaymentsCompanion = UpdateRecord<typeof PaymentsTable>

export const PaymentMethodsTable = table('payment_methods', {
  id: id(),
  name: text(50).notNull(),
  slug: text(50).notNull().unique(),
  icon: text(),
  color: text().notNull().default('#10b981'),
  requiresReference: boolean().notNull().default(false),
  isCash: boolean().notNull().default(false),
  isActive: boolean().notNull().default(true),
  sortOrder: wholeNumber().notNull().default(0),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type PaymentMethod = typeof PaymentMethodsTable.$inferSelect
export type PaymentMethodsCompanion = UpdateRecord<typeof PaymentMethodsTable>

/**
 * The cart lies whole in cartData, as one text. customerName and subtotal stand beside it as
 * copies, to be written together with it.
 */
export const HeldSalesTable = table('held_sales', {
  id: id(),
  userId: wholeNumber().notNull(),
  customerId: wholeNumber(),
  customerName: text(),
  cartData: text().notNull(),
  subtotal: real().notNull().default(0),
  notes: text(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type HeldSale = typeof HeldSalesTable.$inferSelect
export type HeldSalesCompanion = UpdateRecord<typeof HeldSalesTable>

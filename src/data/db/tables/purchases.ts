/*
 * Defines suppliers, the purchases made from them with their lines, and the payments. The supplier
 * row carries a running balance that a purchase on credit raises and a payment lowers, so those
 * writes belong together with its update.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * The sign runs against creditBalance in customers, where a debt is negative, so code for one
 * balance can't be reused for the other as it is.
 */
export const SuppliersTable = table('suppliers', {
  id: id(),
  name: text(150).notNull(),
  contactName: text(),
  phone: text(),
  email: text(),
  address: text(),
  notes: text(),
  /** What the shop owes: positive is a debt, negative what it has paid too much. */
  balance: real().notNull().default(0),
  isActive: boolean().notNull().default(true),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Supplier = typeof SuppliersTable.$inferSelect
export type SuppliersCompanion = UpdateRecord<typeof SuppliersTable>

/**
 * paymentStatus restates total and amountPaid, so they change together: 400 paid of 1000 is
 * 'partial'. As 'cancelled' shares the column, a cancelled purchase shows only in its amounts how
 * far it was paid.
 */
export const PurchasesTable = table('purchases', {
  id: id(),
  reference: text().notNull().unique(),
  supplierId: wholeNumber(),
  invoiceNumber: text(),
  userId: wholeNumber(),
  total: real().notNull().default(0),
  amountPaid: real().notNull().default(0),
  paymentStatus: text<'unpaid' | 'partial' | 'paid' | 'cancelled'>().notNull().default('unpaid'),
  notes: text(),
  createdAt: insertedAt(),
})
export type Purchase = typeof PurchasesTable.$inferSelect
export type PurchasesCompanion = UpdateRecord<typeof PurchasesTable>

/**
 * The total is stored beside its factors, 12 at 250 being 3000, so correcting either means working
 * it out again. A previousCost of 0 may be the default as well as a real cost.
 */
export const PurchaseItemsTable = table('purchase_items', {
  id: id(),
  purchaseId: wholeNumber().notNull(),
  productId: wholeNumber().notNull(),
  variantId: wholeNumber(),
  productName: text().notNull(),
  quantity: real().notNull(),
  unitCost: real().notNull(),
  total: real().notNull(),
  previousCost: real().notNull().default(0),
})
export type PurchaseItem = typeof PurchaseItemsTable.$inferSelect
export type PurchaseItemsCompanion = UpdateRecord<typeof PurchaseItemsTable>

/**
 * The balances default to 0, so leaving them out stores zeros without an error. With a debt of
 * 800, a payment of 300 should read 800 before and 500 after.
 */
export const SupplierPaymentsTable = table('supplier_payments', {
  id: id(),
  supplierId: wholeNumber(),
  purchaseId: wholeNumber(),
  paymentMethodId: wholeNumber().notNull(),
  amount: real().notNull(),
  balanceBefore: real().notNull().default(0),
  balanceAfter: real().notNull().default(0),
  reference: text(),
  notes: text(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
})
export type SupplierPayment = typeof SupplierPaymentsTable.$inferSelect
export type SupplierPaymentsCompanion = UpdateRecord<typeof SupplierPaymentsTable>

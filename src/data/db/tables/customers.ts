/*
 * Defines customers with their credit account, and the payments made on it. The customer row
 * carries the running balance, and a payment row keeps the amount with the balance before and
 * after it. The two have to be written together, or the history no longer leads to the current
 * balance.
 */
import { boolean, dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * The code stays taken when deletedAt is set, since uniqueness covers those rows too.
 */
export const CustomersTable = table('customers', {
  id: id(),
  code: text(20).notNull().unique(),
  name: text(150).notNull(),
  email: text(),
  phone: text(),
  phoneSecondary: text(),
  address: text(),
  city: text(),
  notes: text(),
  /** Negative when the customer owes money. */
  creditBalance: real().notNull().default(0),
  /** Null is no ceiling, 0 is no credit at all. */
  creditLimit: real(),
  paymentTermDays: wholeNumber(),
  taxId: text(),
  totalPurchases: real().notNull().default(0),
  totalPaid: real().notNull().default(0),
  isActive: boolean().notNull().default(true),
  createdBy: wholeNumber(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
  deletedAt: dateTime(),
})
export type Customer = typeof CustomersTable.$inferSelect
export type CustomersCompanion = UpdateRecord<typeof CustomersTable>

/**
 * Both balances are required, so the writer has to read the current one first. With the sign of
 * creditBalance, a customer at -500 who pays 200 goes to -300. A null saleId is a payment tied to
 * no particular sale.
 */
export const CreditPaymentsTable = table('credit_payments', {
  id: id(),
  customerId: wholeNumber().notNull(),
  saleId: wholeNumber(),
  paymentMethodId: wholeNumber().notNull(),
  amount: real().notNull(),
  balanceBefore: real().notNull(),
  balanceAfter: real().notNull(),
  reference: text(),
  notes: text(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
})
export type CreditPayment = typeof CreditPaymentsTable.$inferSelect

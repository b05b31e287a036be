/*
 * Defines quotes and their lines. A quote starts as draft, moves through its statuses and is
 * linked to a sale by saleId. Its subtotal, discount, tax and total are stored and start at 0, so
 * a change to the lines has to work them out again.
 */
import { dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * 'selling' and 'converted' are separate states, so a test for a finished quote must not take one
 * for the other.
 */
export const QuotesTable = table('quotes', {
  id: id(),
  reference: text().notNull().unique(),
  customerId: wholeNumber(),
  customerName: text(),
  userId: wholeNumber(),
  status: text<'draft' | 'sent' | 'accepted' | 'refused' | 'cancelled' | 'selling' | 'converted'>()
    .notNull()
    .default('draft'),
  validUntil: dateTime(),
  subtotal: real().notNull().default(0),
  discountAmount: real().notNull().default(0),
  taxAmount: real().notNull().default(0),
  total: real().notNull().default(0),
  notes: text(),
  saleId: wholeNumber(),
  createdAt: insertedAt(),
  updatedAt: dateTime(),
})
export type Quote = typeof QuotesTable.$inferSelect
export type QuotesCompanion = UpdateRecord<typeof QuotesTable>

/**
 * productId may be null, so a line can stand for something outside the catalogue, and the required
 * description then says what it is. A discount exists on the quote only.
 */
export const QuoteItemsTable = table('quote_items', {
  id: id(),
  quoteId: wholeNumber().notNull(),
  productId: wholeNumber(),
  description: text().notNull(),
  quantity: real().notNull(),
  unitPrice: real().notNull(),
  taxRate: real().notNull().default(0),
  sortOrder: wholeNumber().notNull().default(0),
})
export type QuoteItem = typeof QuoteItemsTable.$inferSelect
export type QuoteItemsCompanion = UpdateRecord<typeof QuoteItemsTable>

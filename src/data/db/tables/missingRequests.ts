/*
 * Defines requests for items, open until ordered or closed. The label is required while productId
 * may be null, so something outside the catalogue can be asked for; customerId is optional too,
 * with contactName and phone beside it.
 */
import { dateTime, id, insertedAt, real, table, text, type UpdateRecord, wholeNumber } from '../columns'

export const MissingRequestsTable = table('missing_requests', {
  id: id(),
  productId: wholeNumber(),
  label: text().notNull(),
  quantity: real().notNull().default(1),
  customerId: wholeNumber(),
  contactName: text(),
  phone: text(),
  status: text<'open' | 'ordered' | 'closed'>().notNull().default('open'),
  orderId: wholeNumber(),
  notifiedAt: dateTime(),
  userId: wholeNumber(),
  createdAt: insertedAt(),
  closedAt: dateTime(),
})
export type MissingRequest = typeof MissingRequestsTable.$inferSelect
export type MissingRequestsCompanion = UpdateRecord<typeof MissingRequestsTable>

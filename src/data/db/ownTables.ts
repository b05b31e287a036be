import { sql } from 'drizzle-orm'
import { primaryKey, unique } from 'drizzle-orm/sqlite-core'
import type { AppDatabaseBase } from './AppDatabaseBase'
import { dateTime, id, insertedAt, real, table, text, wholeNumber } from './columns'
import { createTableText } from './createTableText'

/** What has been recorded under the key of a cart or a form, and was answered: asked again, the answer is the same. */
export const RecordedCallsTable = table(
  'recorded_calls',
  {
    key: text().notNull(),
    call: text().notNull(),
    answer: text().notNull(),
    createdAt: insertedAt(),
  },
  recorded => [primaryKey({ columns: [recorded.key, recorded.call] })],
)

/** A manager lets this user do what the right is for, once: when this key is recorded. */
export const ApprovalsTable = table(
  'approvals',
  {
    key: text().notNull(),
    userId: wholeNumber().notNull(),
    permission: text().notNull(),
    /** The largest that was approved; none: any. */
    amount: real(),
    authoriserId: wholeNumber().notNull(),
    createdAt: insertedAt(),
  },
  approval => [primaryKey({ columns: [approval.key, approval.userId, approval.permission] })],
)

/** Payments that the till has asked for through the change-voucher service, for the cart of this key. */
export const VoucherRequestsTable = table(
  'voucher_requests',
  {
    cartKey: text().notNull(),
    kid: wholeNumber().notNull(),
    code: text().notNull(),
    amount: wholeNumber().notNull(),
    /** In seconds, as it is signed. */
    requestedAt: wholeNumber().notNull(),
    wrongCodes: wholeNumber().notNull().default(0),
  },
  request => [primaryKey({ columns: [request.cartKey, request.code] })],
)

/** What was taken of a debt, and into which drawer: until that is counted, the payment can be taken back. */
export const DebtPaymentsTable = table('debt_payments', {
  paymentId: wholeNumber().notNull().unique(),
  registerId: wholeNumber(),
})

/** The promotion that has taken something off a sale: cancelled, it leaves the promotion as it was. */
export const SalePromotionsTable = table('sale_promotions', {
  saleId: wholeNumber().notNull().unique(),
  promotionId: wholeNumber().notNull(),
})

/** What a promotion has taken off the lines that it was for, whatever it has become since. */
export const PromotedLinesTable = table('promoted_lines', {
  saleItemId: wholeNumber().notNull().unique(),
  discount: real().notNull(),
})

/** Whose the medicines of a sale are, when its customer only pays or owes it. */
export const SalePatientsTable = table('sale_patients', {
  saleId: wholeNumber().notNull().unique(),
  /** None without a record. */
  customerId: wholeNumber(),
})

/** What was recorded between the opening and the closing of a till session, whatever the clock said. */
export const SessionLedgersTable = table('session_ledgers', {
  registerId: wholeNumber().notNull().unique(),
  /** The last ones before the opening; none for a session that an older program opened. */
  saleBefore: wholeNumber(),
  paymentBefore: wholeNumber(),
  returnBefore: wholeNumber(),
  /** The last one before the closing. */
  lastPayment: wholeNumber(),
  /** The Z report as it was signed, in base64. */
  report: text(),
})

/** What a closed session took by Wave, card and the like, and this one gave back when its sale or payment was cancelled. */
export const SessionRefundsTable = table('session_refunds', {
  registerId: wholeNumber().notNull(),
  method: text().notNull(),
  amount: real().notNull(),
})

/** Which payments there were when goods came back, whatever the clock said. */
export const ReturnLedgersTable = table('return_ledgers', {
  returnId: wholeNumber().notNull().unique(),
  lastPayment: wholeNumber().notNull(),
})

/** What a refund has put back on the customer's credit note, beside the money. */
export const ReturnCreditsTable = table('return_credits', {
  returnId: wholeNumber().notNull().unique(),
  amount: real().notNull(),
})

/** What an insurer has refused of a sale, from when on its customer owes it; below zero once that is taken back. */
export const ChargedRefusalsTable = table('charged_refusals', {
  saleId: wholeNumber().notNull(),
  amount: real().notNull(),
  createdAt: insertedAt(),
})

/** Between which movements of its stock a medicine was a narcotic: those stay in the register, whatever it is now. */
export const NarcoticSpansTable = table('narcotic_spans', {
  productId: wholeNumber().notNull().unique(),
  /** The last one before it became a narcotic. */
  movementBefore: wholeNumber().notNull().default(0),
  /** None while it is one. */
  lastMovement: wholeNumber(),
  endedAt: dateTime(),
})

/** What each cart of an open restaurant order held when it was last saved. */
export const DiningSavesTable = table('dining_saves', {
  /** Rises with every save. */
  id: id(),
  orderId: wholeNumber().notNull(),
  cartKey: text().notNull(),
  cart: text().notNull(),
})

/** What a delivery of one order has brought of an earlier one. */
export const OrderRestsTable = table('order_rests', {
  orderId: wholeNumber().notNull(),
  purchaseId: wholeNumber().notNull(),
  productId: wholeNumber().notNull(),
  quantity: real().notNull(),
})

/** How many times a prescription was served at once, if not one: none when it was the rest of the time before. */
export const RenewalTimesTable = table('renewal_times', {
  prescriptionId: wholeNumber().notNull().unique(),
  times: wholeNumber().notNull(),
})

/** As the server names them, in the order in which it has to hear of them. */
export const syncedTables = [
  'categories',
  'products',
  'users',
  'cash_registers',
  'sales',
  'sale_items',
  'payments',
  'inventory_movements',
] as const
export type SyncedTable = (typeof syncedTables)[number]

/** What the server has yet to hear of: which record, not what is in it, which is read when it is sent. */
export const SyncQueueTable = table(
  'sync_queue',
  {
    /** Rises with every change, so that what has been sent is told from what has changed since. */
    id: id(),
    tableName: text<SyncedTable>().notNull(),
    recordId: wholeNumber().notNull(),
    operation: text<'insert' | 'update' | 'delete'>().notNull(),
    /** A JSON list of the payload's keys; none: all of them. */
    fields: text(),
    /** In milliseconds, as the server gets them. */
    createdAt: wholeNumber().notNull(),
    updatedAt: wholeNumber().notNull(),
  },
  entry => [unique().on(entry.tableName, entry.recordId)],
)
export type SyncQueueEntry = typeof SyncQueueTable.$inferSelect

/** The one server that gets this shop's data, and how far the exchange with it has come. */
export const SyncServerTable = table(
  'sync_server',
  {
    url: text().notNull(),
    /** Since when it is being given everything, in milliseconds; 0 when that is still to begin. */
    resentAt: wholeNumber().notNull(),
    lastSyncAt: dateTime(),
    /** Up to where its catalogue has been read. It lies with the products: a restored backup gets them again. */
    cataloguePosition: wholeNumber().notNull().default(0),
  },
  server => [primaryKey({ columns: [server.url] })],
)

/** The tables that still go to the server whole, from the newest record to the oldest. */
export const SyncResendsTable = table(
  'sync_resends',
  {
    tableName: text<SyncedTable>().notNull(),
    /** This one and those after it have been sent. */
    lastId: wholeNumber().notNull(),
    /** How many there were to send, without those sent since. */
    waiting: wholeNumber().notNull(),
  },
  resend => [primaryKey({ columns: [resend.tableName] })],
)

/** Has a row once the open counts of this file are compared with the stock of their own moment. */
export const CountsCarriedTable = table('counts_carried', { createdAt: insertedAt() })

/** Tables that only this program knows: they belong to no version of the schema, and any file may lack them. */
export function createOwnTables(db: AppDatabaseBase): void {
  const tables = [
    ...[RecordedCallsTable, ApprovalsTable, VoucherRequestsTable, SalePromotionsTable, DiningSavesTable],
    ...[PromotedLinesTable, SessionLedgersTable, ReturnLedgersTable, NarcoticSpansTable, DebtPaymentsTable],
    ...[SyncQueueTable, SyncServerTable, SyncResendsTable, CountsCarriedTable, SalePatientsTable],
    ...[OrderRestsTable, SessionRefundsTable, ReturnCreditsTable, ChargedRefusalsTable, RenewalTimesTable],
  ]
  for (const table of tables) db.run(sql.raw(createTableText(table)))
}

import { sql } from 'drizzle-orm'
import { primaryKey, unique } from 'drizzle-orm/sqlite-core'
import type { AppDatabaseBase } from './AppDatabaseBase'
import { id, insertedAt, real, table, text, wholeNumber } from './columns'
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

/** What the server has yet to hear of: which record, not what is in it, which is read when it is sent. */
export const SyncQueueTable = table(
  'sync_queue',
  {
    /** Rises with every change, so that what has been sent is told from what has changed since. */
    id: id(),
    tableName: text().notNull(),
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

/** Tables that only this program knows: they belong to no version of the schema, and any file may lack them. */
export function createOwnTables(db: AppDatabaseBase): void {
  for (const table of [RecordedCallsTable, ApprovalsTable, SyncQueueTable]) db.run(sql.raw(createTableText(table)))
}

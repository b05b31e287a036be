import { sql } from 'drizzle-orm'
import type { AppDatabaseBase } from './AppDatabaseBase'
import { type SyncedTable, type SyncQueueEntry, SyncQueueTable } from './ownTables'

/** To be called with the write itself, in its transaction. */
export const queueRowInsert = (db: AppDatabaseBase, table: SyncedTable, recordId: number) =>
  queue(db, table, recordId, 'insert')

/** With `fields`, keys of the payload, the server gets those alone. */
export const queueRowUpdate = (db: AppDatabaseBase, table: SyncedTable, recordId: number, fields?: string[]) =>
  queue(db, table, recordId, 'update', fields)

export const queueRowDelete = (db: AppDatabaseBase, table: SyncedTable, recordId: number) =>
  queue(db, table, recordId, 'delete')

/** One entry a record: what changes again joins what was waiting, and goes to the end. */
function queue(
  db: AppDatabaseBase,
  tableName: SyncedTable,
  recordId: number,
  operation: SyncQueueEntry['operation'],
  fields?: string[],
): void {
  if (!db.hasServer) return
  const waiting = entryOf(db, tableName, recordId)
  // Whatever is still written of a deleted record, the server has to lose it, unless the record comes back.
  if (waiting?.operation === 'delete' && operation !== 'insert') return
  const isStillNew = waiting?.operation === 'insert' && operation !== 'delete'
  const now = Date.now()
  const entry = {
    tableName,
    recordId,
    operation: isStillNew ? 'insert' : operation,
    fields: fields ? JSON.stringify(fields) : null,
    createdAt: isStillNew ? waiting.createdAt : now,
    updatedAt: now,
  }
  if (waiting && operation !== 'delete') entry.fields = joined(waiting.fields, entry.fields)
  db.run(sql`delete from ${SyncQueueTable} where ${isOf(tableName, recordId)}`)
  db.insert(SyncQueueTable, entry)
}

function entryOf(db: AppDatabaseBase, table: SyncedTable, recordId: number) {
  return db.get<Pick<SyncQueueEntry, 'operation' | 'fields' | 'createdAt'>>(sql`
    select operation, fields, created_at as createdAt from ${SyncQueueTable}
    where ${isOf(table, recordId)}`)
}

const isOf = (table: SyncedTable, recordId: number) => sql`table_name = ${table} and record_id = ${recordId}`

function joined(waiting: string | null, added: string | null): string | null {
  if (waiting === null || added === null) return null
  return JSON.stringify([...new Set([...JSON.parse(waiting), ...JSON.parse(added)])])
}

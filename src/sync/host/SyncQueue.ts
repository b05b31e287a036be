import { and, asc, eq, lte, ne, type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import {
  type SyncedTable,
  type SyncQueueEntry,
  SyncQueueTable,
  SyncResendsTable,
  syncedTables,
} from '../../data/db/ownTables'
import { localIsoTime } from '../localIsoTime'
import type { InitialSyncService } from './InitialSyncService'
import { changedRecords, type Payload } from './SyncPayloads'

/** Some records of one table that go to the server together. */
export interface Portion {
  table: SyncedTable
  kind: 'data' | 'deletes'
  payloads: Payload[]
  /** With those that aren't sent, having no record any more. */
  size: number
  /** To be called once the server has them. */
  taken(): void
}

const batchSize = 200

/** What waits for the server: the changes that were noted, and what is left of a full re-send. */
export class SyncQueue {
  constructor(
    private readonly db: AppDatabase,
    private readonly resend: InitialSyncService,
  ) {}

  get pendingCount(): number {
    const { count } = this.db.get<{ count: number }>(sql`select count(*) as count from ${SyncQueueTable}`)!
    return count + this.resend.waitingCount
  }

  /** 0 when nothing has been noted. */
  newestEntry(): number {
    return this.db.get<{ id: number }>(sql`select coalesce(max(id), 0) as id from ${SyncQueueTable}`)!.id
  }

  /**
   * What goes out next, of the entries up to this one: what others refer to before them, deletions last. The full
   * re-send of a table comes before its changes, so that the server knows each record that it is told to change.
   */
  async nextBatch(newest: number): Promise<Portion[]> {
    const sources = [
      ...syncedTables.flatMap(table => [
        (room: number) => this.resend.next(table, room),
        (room: number) => this.changes(table, newest, room),
      ]),
      ...syncedTables.map(table => (room: number) => this.deletions(table, newest, room)),
    ]
    const batch: Portion[] = []
    for (const source of sources) {
      const room = batchSize - batch.reduce((sum, { size }) => sum + size, 0)
      const portion = room > 0 && (await source(room))
      if (portion) batch.push(portion)
    }
    return batch
  }

  private changes(table: SyncedTable, newest: number, room: number): Portion | undefined {
    const entries = this.entries(table, ne(SyncQueueTable.operation, 'delete'), newest, room)
    const records = changedRecords(
      this.db,
      table,
      entries.map(entry => entry.recordId),
    )
    return this.portion('data', entries, entry => {
      const record = records.get(entry.recordId)
      return record && changePayload(entry, record)
    })
  }

  private deletions(table: SyncedTable, newest: number, room: number): Portion | undefined {
    const entries = this.entries(table, eq(SyncQueueTable.operation, 'delete'), newest, room)
    return this.portion('deletes', entries, ({ recordId, updatedAt }) => ({
      local_id: String(recordId),
      deleted_at: localIsoTime(updatedAt),
    }))
  }

  private entries(table: SyncedTable, isWanted: SQL, newest: number, count: number): SyncQueueEntry[] {
    const { tableName, id } = SyncQueueTable
    return this.db
      .select()
      .from(SyncQueueTable)
      .where(and(eq(tableName, table), isWanted, lte(id, newest)))
      .orderBy(asc(id))
      .limit(count)
      .all()
  }

  /** What has changed since waits under a new id, and stays. */
  private portion(
    kind: Portion['kind'],
    entries: SyncQueueEntry[],
    payloadOf: (entry: SyncQueueEntry) => Payload | undefined,
  ): Portion | undefined {
    if (entries.length === 0) return undefined
    const ids = entries.map(entry => entry.id)
    return {
      table: entries[0]!.tableName,
      kind,
      payloads: entries.map(payloadOf).filter(payload => payload !== undefined),
      size: entries.length,
      taken: () => this.db.delete(SyncQueueTable, sql`id ${amongIds(ids)}`),
    }
  }

  clear(): void {
    this.db.transaction(() => {
      this.db.delete(SyncQueueTable, sql`true`)
      this.db.delete(SyncResendsTable, sql`true`)
    })
  }
}

function changePayload(
  { recordId, operation, fields, createdAt, updatedAt }: SyncQueueEntry,
  record: Payload,
): Payload {
  const sent = fields ? Object.fromEntries(JSON.parse(fields).map((key: string) => [key, record[key]])) : record
  return {
    ...sent,
    local_id: String(recordId),
    ...(operation === 'insert' && { created_at: localIsoTime(createdAt) }),
    updated_at: localIsoTime(updatedAt),
  }
}

import { eq, ne, sql } from 'drizzle-orm'
import type { Background } from '../../app/host/Background'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  type SyncedTable,
  SyncQueueTable,
  SyncResendsTable,
  SyncServerTable,
  syncedTables,
} from '../../data/db/ownTables'
import { localIsoTime } from '../localIsoTime'
import type { RecordCounts } from './SyncPayloads'
import type { Portion } from './SyncQueue'

/**
 * Gives the server everything that the shop has. Only how far it has come is kept: half a million sales wait in one
 * row, and a restart goes on where it was.
 */
export class InitialSyncService {
  constructor(
    private readonly db: AppDatabase,
    private readonly background: Background,
  ) {}

  get waitingCount(): number {
    return this.db.get<{ count: number }>(sql`select coalesce(sum(waiting), 0) as count from ${SyncResendsTable}`)!
      .count
  }

  /** The table whose turn it is. */
  position(): { table: SyncedTable; waiting: number } | undefined {
    const waiting = new Map(
      this.db
        .select()
        .from(SyncResendsTable)
        .all()
        .map(resend => [resend.tableName, resend.waiting]),
    )
    const table = syncedTables.find(table => waiting.has(table))
    return table && { table, waiting: waiting.get(table)! }
  }

  /** From the start. What was waiting goes with it, but for what the server has to delete. */
  async begin(url: string): Promise<RecordCounts> {
    const counts = await this.background.run.localCounts()
    this.db.transaction(() => {
      const resentAt = Date.now()
      this.db.delete(SyncServerTable, ne(SyncServerTable.url, url))
      this.db.upsert(SyncServerTable, { url, resentAt }, [SyncServerTable.url], { resentAt })
      this.db.delete(SyncQueueTable, ne(SyncQueueTable.operation, 'delete'))
      for (const tableName of syncedTables) {
        const position = { lastId: this.newestId(tableName) + 1, waiting: counts[tableName] }
        this.db.upsert(SyncResendsTable, { tableName, ...position }, [SyncResendsTable.tableName], position)
      }
    })
    return counts
  }

  private newestId(table: SyncedTable): number {
    const name = table === 'inventory_movements' ? 'stock_movements' : table
    return this.db.get<{ id: number }>(sql`select coalesce(max(id), 0) as id from ${sql.identifier(name)}`)!.id
  }

  private resentAt(): number | undefined {
    return this.db.select().from(SyncServerTable).get()?.resentAt
  }

  /** The next records of the table; none once all of them have been sent. */
  async next(table: SyncedTable, count: number): Promise<Portion | undefined> {
    const isTable = eq(SyncResendsTable.tableName, table)
    const position = this.db.select().from(SyncResendsTable).where(isTable).get()
    const resentAt = this.resentAt()
    if (!position || resentAt === undefined) return undefined
    const records = await this.background.run.recordsBefore(table, position.lastId, count)
    const moment = localIsoTime(resentAt)
    return {
      table,
      kind: 'data',
      payloads: [...records].map(([id, record]) => ({
        ...record,
        local_id: String(id),
        created_at: moment,
        updated_at: moment,
      })),
      size: records.size,
      taken: () => {
        const hasBegunAnew = this.resentAt() !== resentAt
        if (hasBegunAnew) return
        const lastId = [...records.keys()].at(-1)
        const waiting = Math.max(0, position.waiting - records.size)
        if (records.size < count) this.db.delete(SyncResendsTable, isTable)
        else this.db.update(SyncResendsTable, { lastId, waiting }, isTable)
      },
    }
  }
}

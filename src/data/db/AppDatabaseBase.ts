import type { Database, RunResult, Statement } from 'better-sqlite3'
import { getTableName, SQL } from 'drizzle-orm'
import { type BetterSQLite3Database, BetterSQLiteSession } from 'drizzle-orm/better-sqlite3'
import { type SQLiteColumn, SQLiteSelectBuilder, type SQLiteTable } from 'drizzle-orm/sqlite-core'
import { AppDialect } from './AppDialect'
import { checkIntegrity } from './checkIntegrity'
import { fieldsOf, storedValue, type UpdateRecord } from './columns'
import { readableFault, readably } from './readableFault'
import type { Changes, TableTopic } from './topics'

/** Work inside a transaction can't wait for anything: a promise doesn't compile. */
type Immediate<T> = T extends PromiseLike<unknown> ? never : T

/** Statements, typed by the table definitions, on a connection that is opened by the first of them. */
export class AppDatabaseBase {
  /** Without one, nothing is noted for the server. */
  hasServer = false

  private connection?: Connection
  private isClosed = false
  private waitingForCommit: (() => void)[] = []
  private listeners: ((changes: Changes) => void)[] = []

  constructor(private readonly open: () => Database) {}

  /** Writes everything or nothing. Inside another transaction, a failure undoes only this one's share. */
  transaction<T>(work: () => Immediate<T>): T {
    const { handle } = this.connected()
    return handle.inTransaction ? this.innerTransaction(handle, work) : this.outermostTransaction(handle, work)
  }

  /** Reads everything as of one moment, whatever is written meanwhile through another connection. */
  snapshot<T>(read: () => Immediate<T>): T {
    return readably(() => this.connected().handle.transaction(read).deferred())
  }

  private outermostTransaction<T>(handle: Database, work: () => Immediate<T>): T {
    let changes: Changes = new Map()
    try {
      const result = handle
        .transaction(() => {
          const result = work()
          changes = this.takeChanges()
          return result
        })
        .immediate()
      this.committed(changes)
      return result
    } catch (error) {
      this.waitingForCommit = []
      throw readableFault(error)
    } finally {
      this.connected().undoneBy = undefined
    }
  }

  private innerTransaction<T>(handle: Database, work: () => Immediate<T>): T {
    const waitingBefore = this.waitingForCommit.length
    try {
      return handle.transaction(work)()
    } catch (error) {
      this.waitingForCommit.length = waitingBefore
      const fault = readableFault(error)
      // A full disk makes SQLite undo the outer transaction too: what followed would be written piece by piece.
      if (!handle.inTransaction) this.connected().undoneBy = fault
      throw fault
    }
  }

  /** For whatever leaves the database: runs once the outermost transaction is committed, at once when none is running. */
  afterCommit(action: () => void): void {
    this.waitingForCommit.push(action)
    if (!this.connection?.handle.inTransaction) this.committed(new Map())
  }

  /** Tells of every commit which rows it changed, before whoever wrote them goes on. */
  onCommit(listener: (changes: Changes) => void): void {
    this.listeners.push(listener)
  }

  private committed(changes: Changes): void {
    const announcements = changes.size > 0 ? this.listeners.map(tell => () => tell(changes)) : []
    for (const action of [...announcements, ...this.waitingForCommit.splice(0)]) {
      try {
        action()
      } catch (error) {
        // The data is written: the caller must not take this for a failed write and repeat it.
        console.error(error)
      }
    }
  }

  private takeChanges(): Changes {
    const changes: Changes = new Map()
    if (!this.connected().notesChanges) return changes
    const rows = this.prepared('SELECT DISTINCT topic, id FROM temp.changes').all() as {
      topic: TableTopic
      id: number
    }[]
    if (rows.length > 0) this.prepared('DELETE FROM temp.changes').run()
    for (const { topic, id } of rows) {
      const ids = changes.get(topic)
      if (ids) ids.push(id)
      else changes.set(topic, [id])
    }
    return changes
  }

  insert<T extends SQLiteTable>(table: T, values: T['$inferInsert']): number {
    return Number(this.runInsert('INSERT', table, values).lastInsertRowid)
  }

  /** False when a row with the same key is already there, which stays as it is. */
  insertIgnore<T extends SQLiteTable>(table: T, values: T['$inferInsert']): boolean {
    return this.runInsert('INSERT OR IGNORE', table, values).changes > 0
  }

  /** Inserts the row, or writes `changes` to the one that already has these values in the `key` columns. */
  upsert<T extends SQLiteTable>(
    table: T,
    values: T['$inferInsert'],
    key: SQLiteColumn[],
    changes: UpdateRecord<T>,
  ): void {
    checkIntegrity(table, changes, false)
    const names = key.map(column => `"${column.name}"`).join(', ')
    const { assignments, params } = assignmentsOf(table, changes)
    this.runInsert('INSERT', table, values, ` ON CONFLICT (${names}) DO UPDATE SET ${assignments}`, params)
  }

  private runInsert<T extends SQLiteTable>(
    verb: string,
    table: T,
    values: T['$inferInsert'],
    ending = '',
    endingParams: unknown[] = [],
  ) {
    checkIntegrity(table, values as UpdateRecord<T>, true)
    const { names, texts, params } = writtenColumns(table, values)
    const text = `${verb} INTO "${getTableName(table)}" (${names.join(', ')}) VALUES (${texts.join(', ')})${ending}`
    return this.write(text, [...params, ...endingParams])
  }

  /** The number of rows changed. */
  update<T extends SQLiteTable>(table: T, changes: UpdateRecord<T>, where: SQL | undefined): number {
    checkIntegrity(table, changes, false)
    const { assignments, params } = assignmentsOf(table, changes)
    if (!assignments) return 0
    const condition = conditionOf(where)
    const text = `UPDATE "${getTableName(table)}" SET ${assignments} WHERE ${condition.sql}`
    return this.write(text, [...params, ...condition.params]).changes
  }

  /** The number of rows deleted. */
  delete(table: SQLiteTable, where: SQL | undefined): number {
    const { sql, params } = conditionOf(where)
    return this.write(`DELETE FROM "${getTableName(table)}" WHERE ${sql}`, params).changes
  }

  select = ((fields?: never) =>
    new SQLiteSelectBuilder({ fields, session: this.session, dialect })) as BetterSQLite3Database['select']

  private session = new BetterSQLiteSession(
    { prepare: (text: string) => this.prepared(text, 'lists') } as Database,
    dialect,
    undefined,
  )

  /** Rows as SQLite gives them: moments in seconds, booleans as 0 and 1. */
  all<Row extends StoredRow<Row>>(query: SQL): Row[] {
    const { sql, params } = dialect.sqlToQuery(query)
    return readably(() => this.prepared(sql).all(...params) as Row[])
  }

  get<Row extends StoredRow<Row>>(query: SQL): Row | undefined {
    const { sql, params } = dialect.sqlToQuery(query)
    return readably(() => this.prepared(sql).get(...params) as Row | undefined)
  }

  /** Runs a statement that gives no rows, and tells how many it changed. */
  run(query: SQL): number {
    const { sql, params } = dialect.sqlToQuery(query)
    return this.write(sql, params).changes
  }

  /** A single statement is a transaction too: what it changes is told. */
  private write(text: string, params: unknown[]): RunResult {
    const run = () => this.prepared(text).run(...params)
    return this.connected().handle.inTransaction ? run() : this.transaction(run)
  }

  /** Writes the whole file anew as it is at this moment, in one go: for a thread that nobody waits for. */
  async copyTo(file: string): Promise<void> {
    const allPages = 0x7fffffff
    await this.connected().handle.backup(file, { progress: () => allPages })
  }

  /** For good: another file may take the place of this one, and late work must not reach it. */
  close(): void {
    this.isClosed = true
    this.connection?.handle.close()
    this.connection = undefined
  }

  private connected(): Connection {
    if (this.connection) return this.connection
    if (this.isClosed) throw new Error('Les données de la caisse sont fermées.')
    try {
      const handle = this.open()
      // Long reading takes half the time when pages stay where the system has them.
      handle.pragma(`mmap_size = ${mostMapped}`)
      const notesChanges = handle.prepare("SELECT 1 FROM temp.sqlite_master WHERE name = 'changes'").get() !== undefined
      this.connection = { handle, notesChanges, objects: new Map(), lists: new Map() }
      return this.connection
    } catch (error) {
      throw readableFault(error)
    }
  }

  private prepared(text: string, rows: 'objects' | 'lists' = 'objects'): Statement {
    const { handle, undoneBy, [rows]: statements } = this.connected()
    if (undoneBy) throw undoneBy
    const known = statements.get(text)
    if (known) return known
    const statement = handle.prepare(text)
    if (statements.size >= mostStatements) statements.delete(statements.keys().next().value as string)
    statements.set(text, statement)
    return statement
  }
}

/** As much as SQLite allows; what lies beyond is read as usual. */
const mostMapped = 0x7fff0000

/** The select builder switches its statements to rows as lists, so it has its own. */
interface Connection {
  handle: Database
  notesChanges: boolean
  /** Why SQLite has undone the transaction that is still running: until it ends, nothing more may be written. */
  undoneBy?: unknown
  objects: Map<string, Statement>
  lists: Map<string, Statement>
}

/** SQLite knows neither dates nor booleans. */
type StoredRow<Row> = { [Field in keyof Row]: string | number | null | Uint8Array }

const mostStatements = 500
const dialect = new AppDialect()

function conditionOf(where: SQL | undefined) {
  if (!where) throw new Error('A write needs a condition')
  return dialect.sqlToQuery(where)
}

function assignmentsOf(table: SQLiteTable, changes: object) {
  const { names, texts, params } = writtenColumns(table, changes)
  return { assignments: names.map((name, index) => `${name} = ${texts[index]}`).join(', '), params }
}

function writtenColumns(table: SQLiteTable, values: object) {
  const written = { names: [] as string[], texts: [] as string[], params: [] as unknown[] }
  for (const { field, column } of fieldsOf(table)) {
    const value = (values as Record<string, unknown>)[field]
    if (value === undefined) continue
    written.names.push(`"${column.name}"`)
    if (value instanceof SQL) {
      const { sql, params } = dialect.sqlToQuery(value)
      written.texts.push(sql)
      written.params.push(...params)
    } else {
      written.texts.push('?')
      written.params.push(storedValue(value))
    }
  }
  return written
}

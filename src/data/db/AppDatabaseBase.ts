import type { Database, Statement } from 'better-sqlite3'
import { getTableColumns, getTableName, is, SQL } from 'drizzle-orm'
import { type BetterSQLite3Database, drizzle } from 'drizzle-orm/better-sqlite3'
import { type SQLiteColumn, SQLiteSyncDialect, type SQLiteTable } from 'drizzle-orm/sqlite-core'
import { checkIntegrity } from './checkIntegrity'
import { storedValue, type UpdateRecord } from './columns'

/** Statements, typed by the table definitions, on a connection that is opened by the first of them. */
export class AppDatabaseBase {
  private connection?: Connection
  private waitingForCommit: (() => void)[] = []

  constructor(private readonly open: () => Database) {}

  /** Writes everything or nothing. Inside another transaction, a failure undoes only this one's share. */
  transaction<T>(work: () => T): T {
    const { handle } = this.connected()
    const outermost = !handle.inTransaction
    const waitingBefore = this.waitingForCommit.length
    try {
      const result = handle.transaction(work).immediate()
      if (outermost) this.committed()
      return result
    } catch (error) {
      this.waitingForCommit.length = waitingBefore
      throw error
    }
  }

  /** For whatever leaves the database: runs once the outermost transaction is committed, at once when none is running. */
  afterCommit(action: () => void): void {
    this.waitingForCommit.push(action)
    if (!this.connected().handle.inTransaction) this.committed()
  }

  private committed(): void {
    for (const action of this.waitingForCommit.splice(0)) {
      try {
        action()
      } catch (error) {
        // The data is written: the caller must not take this for a failed write and repeat it.
        console.error(error)
      }
    }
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
    const given = givenColumns(table, values)
    const names = given.map(({ name }) => `"${name}"`).join(', ')
    const places = given.map(({ text }) => text).join(', ')
    const text = `${verb} INTO "${getTableName(table)}" (${names}) VALUES (${places})${ending}`
    return this.prepared(text).run(...given.flatMap(({ params }) => params), ...endingParams)
  }

  /** The number of rows changed. */
  update<T extends SQLiteTable>(table: T, changes: UpdateRecord<T>, where: SQL | undefined): number {
    checkIntegrity(table, changes, false)
    const { assignments, params } = assignmentsOf(table, changes)
    if (!assignments) return 0
    const condition = conditionOf(where)
    const text = `UPDATE "${getTableName(table)}" SET ${assignments} WHERE ${condition.text}`
    return this.prepared(text).run(...params, ...condition.params).changes
  }

  /** The number of rows deleted. */
  delete(table: SQLiteTable, where: SQL | undefined): number {
    const { text, params } = conditionOf(where)
    return this.prepared(`DELETE FROM "${getTableName(table)}" WHERE ${text}`).run(...params).changes
  }

  select = ((fields?: never) => this.builder.select(fields as never)) as BetterSQLite3Database['select']

  private builder = drizzle({ client: { prepare: (text: string) => this.prepared(text, 'lists') } as Database })

  /** Rows as SQLite gives them: moments in seconds, booleans as 0 and 1. */
  all<Row>(query: SQL): Row[] {
    const { text, params } = compiled(query)
    return this.prepared(text).all(...params) as Row[]
  }

  get<Row>(query: SQL): Row | undefined {
    const { text, params } = compiled(query)
    return this.prepared(text).get(...params) as Row | undefined
  }

  /** Runs a statement that gives no rows, and tells how many it changed. */
  run(query: SQL): number {
    const { text, params } = compiled(query)
    return this.prepared(text).run(...params).changes
  }

  close(): void {
    this.connection?.handle.close()
    this.connection = undefined
  }

  private connected(): Connection {
    this.connection ??= { handle: this.open(), objects: new Map(), lists: new Map() }
    return this.connection
  }

  private prepared(text: string, rows: 'objects' | 'lists' = 'objects'): Statement {
    const { handle, [rows]: statements } = this.connected()
    const known = statements.get(text)
    if (known) return known
    const statement = handle.prepare(text)
    if (statements.size >= mostStatements) statements.delete(statements.keys().next().value as string)
    statements.set(text, statement)
    return statement
  }
}

/** The select builder switches its statements to rows as lists, so it has its own. */
interface Connection {
  handle: Database
  objects: Map<string, Statement>
  lists: Map<string, Statement>
}

const mostStatements = 500
const dialect = new SQLiteSyncDialect()

interface Text {
  text: string
  params: unknown[]
}

function compiled(query: SQL): Text {
  const { sql, params } = dialect.sqlToQuery(query)
  return { text: sql, params: params.map(storedValue) }
}

function conditionOf(where: SQL | undefined): Text {
  if (!where) throw new Error('A write needs a condition')
  return compiled(where)
}

function assignmentsOf(table: SQLiteTable, changes: object) {
  const given = givenColumns(table, changes)
  return {
    assignments: given.map(({ name, text }) => `"${name}" = ${text}`).join(', '),
    params: given.flatMap(({ params }) => params),
  }
}

function givenColumns(table: SQLiteTable, values: object): ({ name: string } & Text)[] {
  return Object.entries(getTableColumns(table)).flatMap(([field, { name }]) => {
    const value = (values as Record<string, unknown>)[field]
    if (value === undefined) return []
    return is(value, SQL) ? [{ name, ...compiled(value) }] : [{ name, text: '?', params: [storedValue(value)] }]
  })
}

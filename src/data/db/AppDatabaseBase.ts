import type { Database, Statement } from 'better-sqlite3'
import { getTableName, SQL } from 'drizzle-orm'
import { type BetterSQLite3Database, BetterSQLiteSession } from 'drizzle-orm/better-sqlite3'
import { type SQLiteColumn, SQLiteSelectBuilder, type SQLiteTable } from 'drizzle-orm/sqlite-core'
import { AppDialect } from './AppDialect'
import { checkIntegrity } from './checkIntegrity'
import { fieldsOf, storedValue, type UpdateRecord } from './columns'
import { readableFault } from './readableFault'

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
      throw readableFault(error)
    }
  }

  /** For whatever leaves the database: runs once the outermost transaction is committed, at once when none is running. */
  afterCommit(action: () => void): void {
    this.waitingForCommit.push(action)
    if (!this.connection?.handle.inTransaction) this.committed()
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
    const { names, texts, params } = writtenColumns(table, values)
    const text = `${verb} INTO "${getTableName(table)}" (${names.join(', ')}) VALUES (${texts.join(', ')})${ending}`
    return this.prepared(text).run(...params, ...endingParams)
  }

  /** The number of rows changed. */
  update<T extends SQLiteTable>(table: T, changes: UpdateRecord<T>, where: SQL | undefined): number {
    checkIntegrity(table, changes, false)
    const { assignments, params } = assignmentsOf(table, changes)
    if (!assignments) return 0
    const condition = conditionOf(where)
    const text = `UPDATE "${getTableName(table)}" SET ${assignments} WHERE ${condition.sql}`
    return this.prepared(text).run(...params, ...condition.params).changes
  }

  /** The number of rows deleted. */
  delete(table: SQLiteTable, where: SQL | undefined): number {
    const { sql, params } = conditionOf(where)
    return this.prepared(`DELETE FROM "${getTableName(table)}" WHERE ${sql}`).run(...params).changes
  }

  select = ((fields?: never) =>
    new SQLiteSelectBuilder({ fields, session: this.session, dialect })) as BetterSQLite3Database['select']

  private session = new BetterSQLiteSession(
    { prepare: (text: string) => this.prepared(text, 'lists') } as Database,
    dialect,
    undefined,
  )

  /** Rows as SQLite gives them: moments in seconds, booleans as 0 and 1. */
  all<Row>(query: SQL): Row[] {
    const { sql, params } = dialect.sqlToQuery(query)
    return this.prepared(sql).all(...params) as Row[]
  }

  get<Row>(query: SQL): Row | undefined {
    const { sql, params } = dialect.sqlToQuery(query)
    return this.prepared(sql).get(...params) as Row | undefined
  }

  /** Runs a statement that gives no rows, and tells how many it changed. */
  run(query: SQL): number {
    const { sql, params } = dialect.sqlToQuery(query)
    return this.prepared(sql).run(...params).changes
  }

  close(): void {
    this.connection?.handle.close()
    this.connection = undefined
  }

  private connected(): Connection {
    if (this.connection) return this.connection
    try {
      this.connection = { handle: this.open(), objects: new Map(), lists: new Map() }
      return this.connection
    } catch (error) {
      throw readableFault(error)
    }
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

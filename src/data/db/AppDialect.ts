import { type SQL, sql } from 'drizzle-orm'
import { SQLiteColumn, SQLiteSyncDialect } from 'drizzle-orm/sqlite-core'
import { storedValue } from './columns'

type SelectConfig = Parameters<SQLiteSyncDialect['buildSelectQuery']>[0]

export class AppDialect extends SQLiteSyncDialect {
  /** Takes moments, booleans and secrets wherever they stand in an SQL text. */
  override sqlToQuery(query: SQL) {
    const compiled = super.sqlToQuery(query)
    compiled.params = compiled.params.map(storedValue)
    return compiled
  }

  /** Names the columns of one table in one go: drizzle takes longer over each of them than SQLite over the row. */
  override buildSelectQuery(config: SelectConfig) {
    const columns = Object.values(config.fields)
    if (config.joins || !columns.every(column => column instanceof SQLiteColumn && column.table === config.table))
      return super.buildSelectQuery(config)
    const names = columns.map(column => `"${(column as SQLiteColumn).name}"`).join(', ')
    return super.buildSelectQuery({ ...config, fieldsFlat: [{ path: [], field: sql.raw(names) }] })
  }
}

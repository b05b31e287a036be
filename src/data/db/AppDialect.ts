/*
 * Renders drizzle queries as SQL text and parameters by a short route. `write` walks a query's
 * chunks and appends to one `Written`; if it meets a piece it can't render, that partial result is
 * dropped and drizzle renders the whole query. Plain selects from one table are built of simple
 * chunks, so they can go the short way too.
 */
import { Column, getTableName, Name, Param, SQL, StringChunk, sql, Table } from 'drizzle-orm'
import { SQLiteColumn, SQLiteSyncDialect } from 'drizzle-orm/sqlite-core'
import { storedValue } from './columns'

type SelectConfig = Parameters<SQLiteSyncDialect['buildSelectQuery']>[0]

interface Written {
  sql: string
  params: unknown[]
}

/** drizzle's way from a query to its text takes longer than most of the shop's statements run: the usual pieces go past it. */
export class AppDialect extends SQLiteSyncDialect {
  override sqlToQuery(query: SQL): Written {
    const written: Written = { sql: '', params: [] }
    if (write(query, written)) return written
    const { sql, params } = super.sqlToQuery(query)
    return { sql, params: params.map(storedValue) }
  }

  override buildSelectQuery(config: SelectConfig) {
    const { table, fields, where, orderBy, limit, setOperators, joins, distinct, groupBy, having, offset } = config
    const columns = Object.values(fields)
    const hasMore = joins || distinct || groupBy || having || offset || setOperators.length > 0
    // The names below are written without their table, which is clear only while all are columns
    // of this one; expressions and other tables' columns go to drizzle.
    if (hasMore || !columns.every(column => column instanceof SQLiteColumn && column.table === table))
      return super.buildSelectQuery(config)
    const names = columns.map(column => `"${(column as SQLiteColumn).name}"`).join(', ')
    const whereSql = where && sql` where ${where}`
    const orderSql = orderBy?.length ? sql` order by ${sql.join(orderBy, sql`, `)}` : undefined
    // Compared with undefined because 0 is a limit too.
    const limitSql = limit === undefined ? undefined : sql` limit ${limit}`
    return sql`select ${sql.raw(names)} from ${table}${whereSql}${orderSql}${limitSql}`
  }
}

/** False for a piece that is left to drizzle. */
function write(piece: unknown, written: Written): boolean {
  // Stops at the first refused chunk and leaves `written` half filled, so the caller must discard
  // it.
  if (piece instanceof SQL) return piece.queryChunks.every(chunk => write(chunk, written))
  if (piece instanceof StringChunk) written.sql += piece.value.join('')
  else if (piece instanceof Column) written.sql += `"${getTableName(piece.table)}"."${piece.name}"`
  else if (piece instanceof Table) written.sql += `"${getTableName(piece)}"`
  else if (piece instanceof Name) written.sql += `"${piece.value}"`
  else if (piece !== undefined) {
    const value = piece instanceof Param ? piece.value : piece
    // Dates and secrets stop being objects once converted; what still is one, such as an array,
    // needs drizzle. Null passes as a parameter.
    if (typeof storedValue(value) === 'object' && value !== null) return false
    written.sql += '?'
    written.params.push(storedValue(value))
  }
  return true
}

/*
 * Builds the CREATE TABLE statement for SQLite from a Drizzle table definition. The column clauses
 * come first and the constraints of the whole table after them, as SQLite's grammar demands. A
 * column's text is put together from its kind, its default and the foreign keys of its table.
 */
import { SQL } from 'drizzle-orm'
import { getTableConfig, type SQLiteColumn, SQLiteSyncDialect, type SQLiteTable } from 'drizzle-orm/sqlite-core'
import { type ColumnKind, kindOf, storedValue } from './columns'

export function createTableText(table: SQLiteTable): string {
  const { name, columns, primaryKeys, uniqueConstraints } = getTableConfig(table)
  const clauses = [
    ...columns.map(columnDefinition),
    ...primaryKeys.map(key => `PRIMARY KEY (${quotedNames(key.columns)})`),
    ...uniqueConstraints.map(key => `UNIQUE (${quotedNames(key.columns)})`),
  ]
  // A table that exists is left as it is, so a column added to the definition later has to reach
  // it by another statement.
  return `CREATE TABLE IF NOT EXISTS "${name}" (${clauses.join(', ')});`
}

/** The column as CREATE TABLE and ALTER TABLE … ADD COLUMN take it. */
export function columnDefinition(column: SQLiteColumn): string {
  const kind = kindOf(column)
  const parts = [`"${column.name}"`, storageTypes[kind], column.notNull ? 'NOT NULL' : 'NULL']
  if (column.default !== undefined) parts.push('DEFAULT', defaultText(column))
  // SQLite takes AUTOINCREMENT on an INTEGER PRIMARY KEY alone, so a text key has to be declared
  // for the table instead, as a composite one is.
  if (column.primary) parts.push('PRIMARY KEY AUTOINCREMENT')
  if (column.isUnique) parts.push('UNIQUE')
  if (kind === 'boolean') parts.push(`CHECK ("${column.name}" IN (0, 1))`)
  return [...parts, ...references(column)].join(' ')
}

const storageTypes: Record<ColumnKind, string> = {
  text: 'TEXT',
  secret: 'TEXT',
  real: 'REAL',
  integer: 'INTEGER',
  boolean: 'INTEGER',
  datetime: 'INTEGER',
}

function defaultText(column: SQLiteColumn): string {
  // Just the SQL text is kept, not its parameters, so such a default must be written without bound
  // values.
  if (column.default instanceof SQL) return new SQLiteSyncDialect().sqlToQuery(column.default).sql
  if (typeof column.default === 'string') return `'${column.default.replaceAll("'", "''")}'`
  if (kindOf(column) === 'real') return realText(column.default as number)
  return String(storedValue(column.default))
}

/** A real with its decimal part, be it zero. */
export function realText(value: number): string {
  // 5 becomes 5.0 and 0.25 stays 0.25.
  return Number.isInteger(value) ? value.toFixed(1) : String(value)
}

function references(column: SQLiteColumn): string[] {
  // Drizzle keeps foreign keys with the table, so the column finds its own there; without one the
  // list is empty and adds nothing.
  return getTableConfig(column.table as SQLiteTable)
    .foreignKeys.map(key => key.reference())
    .filter(key => key.columns[0] === column)
    .map(key => `REFERENCES ${getTableConfig(key.foreignTable).name} (${key.foreignColumns[0]?.name})`)
}

function quotedNames(columns: SQLiteColumn[]): string {
  return columns.map(column => `"${column.name}"`).join(', ')
}

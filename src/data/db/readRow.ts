import { getTableName } from 'drizzle-orm'
import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { fieldsOf } from './columns'

/** The table's record in a row of a raw query. With a prefix, its columns are labelled "prefix.column". */
export function readRow<T extends SQLiteTable>(table: T, row: object, prefix?: string): T['$inferSelect'] {
  const values = row as Record<string, unknown>
  const entries = fieldsOf(table).map(({ field, column }) => {
    const stored = values[prefix ? `${prefix}.${column.name}` : column.name] ?? null
    if (stored === null && column.notNull) throw new Error(`${getTableName(table)}.${column.name} has no value`)
    return [field, stored === null ? null : column.mapFromDriverValue(stored)]
  })
  return Object.fromEntries(entries)
}

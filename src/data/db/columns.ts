import { type BuildColumns, getTableColumns, type SQL, sql } from 'drizzle-orm'
import * as drizzle from 'drizzle-orm/sqlite-core'
import { Secret } from './Secret'

export { real } from 'drizzle-orm/sqlite-core'

/** A table whose SQL column names are the snake_case forms of its field names. */
export function table<Name extends string, Columns extends Record<string, drizzle.SQLiteColumnBuilderBase>>(
  name: Name,
  columns: Columns,
  keys?: (self: BuildColumns<Name, Columns, 'sqlite'>) => drizzle.SQLiteTableExtraConfigValue[],
) {
  for (const [field, builder] of Object.entries(columns)) {
    const { config } = builder as unknown as { config: { name: string; keyAsName: boolean } }
    Object.assign(config, { name: snakeCase(field), keyAsName: false })
  }
  return drizzle.sqliteTable(name, columns, keys)
}

function snakeCase(field: string): string {
  return field.replace(/[A-Z]/g, letter => `_${letter.toLowerCase()}`)
}

/** The columns to write, each with its value or an SQL expression; those left out keep theirs. */
export type UpdateRecord<T extends drizzle.SQLiteTable> = {
  [Field in keyof T['$inferInsert']]?: T['$inferInsert'][Field] | SQL
}

/**
 * A text, of at most `longest` UTF-16 units where a bound is given; a bounded text is never empty.
 * `text<'in' | 'out'>()` is written with one of these words, elsewhere known as `CashMovement['type']`. A shop's older
 * file may hold another: whoever shows or follows such a column keeps an answer for it.
 */
export function text<Word extends string = string>(longest?: number) {
  return drizzle.text({ length: longest }).$type<Word>()
}

export const wholeNumber = drizzle.customType<{ data: number; driverData: number | string }>({
  dataType: () => 'integer',
  fromDriver: stored => Math.trunc(Number(stored)),
})

export const boolean = drizzle.customType<{ data: boolean; driverData: number }>({
  dataType: () => 'boolean',
  toDriver: storedValue,
  fromDriver: stored => stored !== 0,
})

/** A moment in whole seconds. */
export const dateTime = drizzle.customType<{ data: Date; driverData: number }>({
  dataType: () => 'datetime',
  toDriver: storedValue,
  fromDriver: seconds => new Date(seconds * 1000),
})

export const secret = drizzle.customType<{ data: Secret; driverData: string }>({
  dataType: () => 'secret',
  toDriver: storedValue,
  fromDriver: stored => new Secret(stored),
})

const rowNumber = drizzle.customType<{ data: number; driverData: number; notNull: true; default: true }>({
  dataType: () => 'integer',
})

export function id() {
  return rowNumber().primaryKey()
}

const currentTime: SQL = sql`(CAST(strftime('%s', CURRENT_TIMESTAMP) AS INTEGER))`

/** The moment of the insert, unless one is given. */
export function insertedAt() {
  return dateTime().notNull().default(currentTime)
}

/** A value as SQLite takes it. */
// biome-ignore lint/suspicious/noExplicitAny: serves columns of every kind
export function storedValue(value: unknown): any {
  if (value instanceof Date) return Math.floor(value.getTime() / 1000)
  if (typeof value === 'boolean') return value ? 1 : 0
  if (value instanceof Secret) return value.reveal()
  return value
}

export type ColumnKind = 'text' | 'secret' | 'real' | 'integer' | 'boolean' | 'datetime'

export function kindOf(column: drizzle.SQLiteColumn): ColumnKind {
  return column.getSQLType().replace(/\(.*/, '') as ColumnKind
}

export interface Field {
  field: string
  column: drizzle.SQLiteColumn
  kind: ColumnKind
  required: boolean
  longest: number | undefined
}

const fields = new WeakMap<drizzle.SQLiteTable, Field[]>()

/** The columns in their order, with what every write asks of them. */
export function fieldsOf(table: drizzle.SQLiteTable): Field[] {
  const known = fields.get(table)
  if (known) return known
  const found = Object.entries(getTableColumns(table)).map(([field, column]) => ({
    field,
    column,
    kind: kindOf(column),
    required: column.notNull && !column.hasDefault && !column.primary,
    longest: (column as { length?: number }).length,
  }))
  fields.set(table, found)
  return found
}

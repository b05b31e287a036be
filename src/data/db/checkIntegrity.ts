import { getTableName, SQL } from 'drizzle-orm'
import type { SQLiteColumn, SQLiteTable } from 'drizzle-orm/sqlite-core'
import { type Field, fieldsOf, kindOf, type UpdateRecord } from './columns'
import { realText } from './createTableText'
import { localText } from './localText'

/** A refused write. Its message names each field at fault and shows the values, secrets masked. */
export class InvalidDataException extends Error {
  override name = 'InvalidDataException'
}

/** Refuses values that the table can't hold, before anything is written. */
export function checkIntegrity<T extends SQLiteTable>(table: T, values: UpdateRecord<T>, inserting: boolean): void {
  const given = values as Record<string, unknown>
  const failures: string[] = []
  for (const field of fieldsOf(table)) {
    const failure = fault(field, given[field.field], inserting)
    if (failure) failures.push(`• ${field.field}: ${failure}\n`)
  }
  if (failures.length === 0) return
  throw new InvalidDataException(
    `Sorry, ${textForm(table, given)} cannot be used for that because: \n${failures.join('')}`,
  )
}

function fault({ column, required, longest }: Field, value: unknown, inserting: boolean): string | undefined {
  if (value === undefined) return inserting && required ? "This value was required, but isn't present" : undefined
  if (value === null) {
    return column.notNull
      ? "This column is not nullable and doesn't have a default value. Null fields thus can't be inserted."
      : undefined
  }
  if (longest === undefined || typeof value !== 'string') return undefined
  if (value.length < 1) return 'Must at least be 1 characters long.'
  if (value.length > longest) return `Must at most be ${longest} characters long.`
}

function textForm(table: SQLiteTable, values: Record<string, unknown>): string {
  const name = getTableName(table).replace(/(?:^|_)(\w)/g, (_, letter) => letter.toUpperCase())
  const fields = fieldsOf(table).map(({ field, column }) => {
    const value = values[field]
    return `${field}: ${value === undefined ? 'Value.absent()' : `Value(${valueText(column, value)})`}`
  })
  return `${name}Companion(${fields.join(', ')})`
}

function valueText(column: SQLiteColumn, value: unknown): string {
  if (value instanceof SQL) return 'SQL'
  if (value instanceof Date) return localText(value)
  if (typeof value === 'number' && kindOf(column) === 'real') return realText(value)
  return String(value)
}

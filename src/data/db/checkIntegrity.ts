/*
 * Compares the values of a write with the table's columns and throws one exception that lists all
 * faults together. `checkIntegrity` asks `fault` about each column in table order; only when
 * something failed does `textForm` describe the whole row for the message. Both rely on `kinds` to
 * tell whether a value suits its column. Fields that the table doesn't have are neither checked
 * nor shown.
 */
import { inspect } from 'node:util'
import { getTableName, SQL } from 'drizzle-orm'
import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { type ColumnKind, type Field, fieldsOf, type UpdateRecord } from './columns'
import { realText } from './createTableText'
import { localText } from './localText'
import { Secret } from './Secret'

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

function fault({ column, kind, required, longest }: Field, value: unknown, inserting: boolean): string | undefined {
  // In an update, a missing value leaves the column as it is. In an insert it is a fault only
  // where the column is not null, has no default and isn't the primary key.
  if (value === undefined) return inserting && required ? "This value was required, but isn't present" : undefined
  if (value === null) {
    return column.notNull
      ? "This column is not nullable and doesn't have a default value. Null fields thus can't be inserted."
      : undefined
  }
  // What an expression yields is known only once SQLite runs it, so neither kind nor length can be
  // checked here.
  if (value instanceof SQL) return undefined
  // Must come before the length check, which reads the value as a string.
  if (!kinds[kind].holds(value)) return `Must be ${kinds[kind].name}.`
  if (longest === undefined) return undefined
  const { length } = value as string
  // Reached only for columns with a bound; a text without one may be empty.
  if (length < 1) return 'Must at least be 1 characters long.'
  if (length > longest) return `Must at most be ${longest} characters long.`
}

/** SQLite would store anything anywhere: a '5' added to a stock of 10 gave 105. */
const kinds: Record<ColumnKind, { name: string; holds: (value: unknown) => boolean }> = {
  text: { name: 'a text', holds: value => typeof value === 'string' },
  secret: { name: 'a secret', holds: value => value instanceof Secret },
  real: { name: 'a finite number', holds: Number.isFinite },
  integer: { name: 'a whole number', holds: Number.isSafeInteger },
  boolean: { name: 'true or false', holds: value => typeof value === 'boolean' },
  datetime: { name: 'a valid date', holds: value => value instanceof Date && !Number.isNaN(value.getTime()) },
}

function textForm(table: SQLiteTable, values: Record<string, unknown>): string {
  // Turns `price_types` into `PriceTypes`: the first letter and each one after an underscore
  // become capitals, and the underscores go.
  const name = getTableName(table).replace(/(?:^|_)(\w)/g, (_, letter) => letter.toUpperCase())
  const fields = fieldsOf(table).map(({ field, kind }) => {
    const value = values[field]
    return `${field}: ${value === undefined ? 'Value.absent()' : `Value(${valueText(kind, value)})`}`
  })
  return `${name}Companion(${fields.join(', ')})`
}

function valueText(kind: ColumnKind, value: unknown): string {
  if (value === null) return 'null'
  if (value instanceof SQL) return 'SQL'
  // Must precede the check of the kind: a plain string given for a secret would otherwise be
  // printed by `inspect`.
  if (kind === 'secret') return '•••'
  // A value of the wrong kind is shown as code would write it, so the text '5' keeps its quotes
  // and differs from the number 5. This also keeps invalid dates from `localText`.
  if (!kinds[kind].holds(value)) return inspect(value)
  if (kind === 'datetime') return localText(value as Date)
  return kind === 'real' ? realText(value as number) : String(value)
}

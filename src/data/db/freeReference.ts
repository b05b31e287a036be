import { sql } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { AppDatabaseBase } from './AppDatabaseBase'

/**
 * The reference of a new document, to be drawn in the transaction that writes it: that of this number, or the first
 * free one above it. Counting the documents of a day isn't enough: the clock or the time zone may have been changed.
 */
export function freeReference(
  db: AppDatabaseBase,
  column: SQLiteColumn,
  number: number,
  reference: (number: number) => string,
): string {
  const isTaken = (candidate: string) =>
    db.get(sql`select 1 from ${column.table} where ${column} = ${candidate}`) !== undefined
  while (isTaken(reference(number))) number++
  return reference(number)
}

import { sql } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { AppDatabaseBase } from './AppDatabaseBase'

/** "DEV-2025-0007": one more than the highest of the year. What somebody has typed otherwise doesn't count. */
export function nextYearlyReference(db: AppDatabaseBase, column: SQLiteColumn, prefix: string, now: Date): string {
  const start = `${prefix}-${now.getFullYear()}-`
  const rows = db.all<{ reference: string }>(sql`
    select ${column} as reference from ${column.table} where ${column} >= ${start} and ${column} < ${`${start}:`}`)
  const numbers = rows.map(({ reference }) => reference.slice(start.length)).filter(text => /^\d+$/.test(text))
  const highest = numbers.reduce((highest, text) => Math.max(highest, Number(text)), 0)
  return start + String(highest + 1).padStart(4, '0')
}

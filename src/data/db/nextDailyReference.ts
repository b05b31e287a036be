/*
 * Numbers a document by counting those created on the same day, then leaves it to freeReference to
 * step over numbers already in use.
 */
import { and, gte, lt, sql } from 'drizzle-orm'
import type { SQLiteColumn } from 'drizzle-orm/sqlite-core'
import { startOfDay } from '../../common/days'
import { formatDocumentNumber } from '../../common/format'
import type { AppDatabaseBase } from './AppDatabaseBase'
import { freeReference } from './freeReference'

/** "ACH2503140003": the third document of that day, whatever has become of the others. */
export function nextDailyReference(
  db: AppDatabaseBase,
  { reference, createdAt }: Record<'reference' | 'createdAt', SQLiteColumn>,
  prefix: string,
  now: Date,
): string {
  const isToday = and(gte(createdAt, startOfDay(now)), lt(createdAt, startOfDay(now, 1)))
  const { today } = db.get<{ today: number }>(sql`
    select count(*) as today from ${reference.table} where ${isToday}`)!
  // With two documents today the search begins at 3; if that reference is taken, 4 is tried next.
  return freeReference(db, reference, today + 1, number => formatDocumentNumber(prefix, now, number))
}

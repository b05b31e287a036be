import { and, eq, gte, lte, type SQL, sql } from 'drizzle-orm'
import { type ReturnsTable, SalesTable } from '../../data/db/tables'

/** Both ends count. */
export interface Period {
  from: Date
  to: Date
}

/** What stands: everybody's or one user's. */
export function isIn(table: typeof SalesTable | typeof ReturnsTable, { from, to }: Period, userId?: number) {
  const isOfUser = userId === undefined ? undefined : eq(table.userId, userId)
  return and(eq(table.status, 'completed'), gte(table.createdAt, from), lte(table.createdAt, to), isOfUser) as SQL
}

/**
 * Local days and hours begin on a quarter of an hour in every time zone, also when the clocks change. Quarters are
 * cheap to group by; SQLite's own local dates take nine times as long.
 */
export const quarterSeconds = 900
export const quarter = sql`${SalesTable.createdAt} / ${sql.raw(String(quarterSeconds))}`
export const momentOfQuarter = (quarter: number) => new Date(quarter * quarterSeconds * 1000)

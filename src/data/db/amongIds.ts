import { type SQL, sql } from 'drizzle-orm'

/** Ends a condition: "in (12, 40, …)". One parameter holds all ids, so that thousands of them are quick and allowed. */
export function amongIds(ids: number[]): SQL {
  return sql`in (select value from json_each(${JSON.stringify(ids)}))`
}

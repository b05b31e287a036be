import { type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import type { AppDatabase } from './AppDatabase'

/** For very many rows, each a list of values. The database writes them as JSON text: objects would take three times as long. */
export function readRows<Row extends unknown[]>(db: AppDatabase, columns: SQLWrapper[], source: SQL): Row[] {
  const row = sql`json_array(${sql.join(columns, sql`, `)})`
  return JSON.parse(db.get<{ rows: string }>(sql`select json_group_array(${row}) as rows from ${source}`)!.rows)
}

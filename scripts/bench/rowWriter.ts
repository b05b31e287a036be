import type { Database, Statement } from 'better-sqlite3'

export type InsertRow = (table: string, row: Record<string, string | number | null>) => number

/** Writes rows and gives their ids. All rows of a table name the same columns in the same order. */
export function rowWriter(connection: Database): InsertRow {
  const statements = new Map<string, Statement>()
  return (table, row) => {
    let statement = statements.get(table)
    if (!statement) {
      const names = Object.keys(row)
      statement = connection.prepare(`INSERT INTO ${table} (${names}) VALUES (${names.map(() => '?')})`)
      statements.set(table, statement)
    }
    return Number(statement.run(...Object.values(row)).lastInsertRowid)
  }
}

/** Numbers from 0 to 1, the same in every run. */
export function repeatableRandom(): () => number {
  let state = 1
  return () => {
    state = (state * 48_271) % 2_147_483_647
    return state / 2_147_483_647
  }
}

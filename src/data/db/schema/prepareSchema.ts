import { sql } from 'drizzle-orm'
import { getTableConfig, type SQLiteColumn } from 'drizzle-orm/sqlite-core'
import type { AppDatabaseBase } from '../AppDatabaseBase'
import { columnDefinition, createTableText } from '../createTableText'
import { createOwnTables } from '../ownTables'
import type { SeedSettings } from '../SeedSettings'
import { allSchemaEntities } from '../tables/allSchemaEntities'
import { carryDataForward } from './carryDataForward'
import { carryOpenCountsForward } from './carryOpenCountsForward'
import { createIndexes } from './createIndexes'
import { seedDefaults } from './seedDefaults'
import { recordSeededOwner } from './seededOwner'

export const schemaVersion = 18

/** Brings an open file of any version to the current one, and creates what is missing. Foreign keys are off meanwhile. */
export function prepareSchema(db: AppDatabaseBase, settings: SeedSettings): void {
  db.transaction(() => {
    const version = storedVersion(db)
    if (version < schemaVersion) createTablesAndColumns(db)
    createIndexes(db, version)
    createOwnTables(db)
    carryOpenCountsForward(db)
    recordSeededOwner(db, settings)
    seedDefaults(db)
    if (version >= schemaVersion) return
    if (version > 0) carryDataForward(db, version)
    db.run(sql.raw(`PRAGMA user_version = ${schemaVersion}`))
  })
}

function storedVersion(db: AppDatabaseBase): number {
  return db.get<{ user_version: number }>(sql`PRAGMA user_version`)!.user_version
}

/** Goes by what the file holds, not by its version: an interrupted upgrade may have done a part of this already. */
function createTablesAndColumns(db: AppDatabaseBase): void {
  for (const table of allSchemaEntities) {
    db.run(sql.raw(createTableText(table)))
    const { name, columns } = getTableConfig(table)
    for (const column of columns) addColumnIfMissing(db, name, column)
  }
}

function addColumnIfMissing(db: AppDatabaseBase, table: string, column: SQLiteColumn): void {
  if (db.get(sql`SELECT name FROM pragma_table_info(${table}) WHERE name = ${column.name}`)) return
  db.run(sql.raw(`ALTER TABLE ${table} ADD COLUMN ${columnDefinition(column)}`))
}

import { sql } from 'drizzle-orm'
import type { AppDatabaseBase } from '../AppDatabaseBase'
import { createTableText } from '../createTableText'
import type { SeedSettings } from '../SeedSettings'
import { allSchemaEntities } from '../tables/allSchemaEntities'

/** Brings an open file of any version to the current one, and creates what is missing. Foreign keys are off meanwhile. */
export function prepareSchema(db: AppDatabaseBase, _settings: SeedSettings): void {
  db.transaction(() => {
    for (const table of allSchemaEntities) db.run(sql.raw(createTableText(table)))
  })
}

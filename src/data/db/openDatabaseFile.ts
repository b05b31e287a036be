import Database from 'better-sqlite3'
import { AppDatabaseBase } from './AppDatabaseBase'
import type { SeedSettings } from './SeedSettings'
import { prepareSchema } from './schema/prepareSchema'
import { syncPermissionCatalogue } from './schema/syncPermissionCatalogue'
import { noteChanges } from './topics'

export function openDatabaseFile(file: string, settings: SeedSettings): Database.Database {
  const connection = new Database(file)
  try {
    connection.pragma('journal_mode = WAL')
    // A reopened WAL file runs at NORMAL, which can lose the last sales in a power cut.
    connection.pragma('synchronous = FULL')
    prepareConnection(connection, settings)
    noteChanges(connection)
    return connection
  } catch (error) {
    connection.close()
    throw error
  }
}

/** Foreign keys can only be switched outside a transaction, and older files may hold rows that break them. */
export function prepareConnection(connection: Database.Database, settings: SeedSettings): void {
  const db = new AppDatabaseBase(() => connection)
  connection.pragma('foreign_keys = OFF')
  prepareSchema(db, settings)
  connection.pragma('foreign_keys = ON')
  syncPermissionCatalogue(db)
}

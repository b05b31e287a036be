/*
 * Gives tests a prepared shop database without preparing it each time. The first call builds one
 * in memory and keeps its bytes; each call then opens a connection of its own from them.
 */
import Database from 'better-sqlite3'
import { readRightsFrom } from '../../auth/host/demandRight'
import type { AppDatabase } from './AppDatabase'
import { AppDatabaseBase } from './AppDatabaseBase'
import { prepareConnection } from './openDatabaseFile'
import { noteChanges } from './topics'

export const testOwner = { ownerEmail: 'titulaire@korvalo.test', ownerPassword: 'pharmacie', ownerPin: '907718' }

let seeded: Buffer | undefined

/** A new shop's database, in memory. */
export function testDatabase(): AppDatabase {
  seeded ??= seededFile()
  const file = seeded
  const db = new AppDatabaseBase(() => {
    const connection = new Database(file)
    // Temporary triggers belong to a connection and are not among the serialized bytes, so they
    // are set up anew here.
    noteChanges(connection)
    return connection
  })
  readRightsFrom(db)
  return db
}

function seededFile(): Buffer {
  const connection = new Database(':memory:')
  prepareConnection(connection, testOwner)
  return connection.serialize()
}

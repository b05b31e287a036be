import { existsSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { localText } from '../../data/db/localText'
import { moveDatabase } from '../../data/db/moveDatabase'
import { markOtherData } from '../../data/markOtherData'
import type { PreferencesStore } from '../../data/PreferencesStore'
import { SettingsRepository } from '../../settings/host/SettingsRepository'

const resetPending = 'till_reset_pending'
const keptPrinters = 'till_reset_printers'

/**
 * What this device knows of the old shop's dealings with the server, and that its owner had signed in elsewhere.
 * Without its name there, the new shop's records don't take the place of the old one's, which count from 1 as well.
 */
const forgotten = [
  'device_id',
  'sync_queue',
  'sync_deleted_ids',
  'sync_last_sync_at',
  'sync_last_pull_timestamp',
  'catalog_version_',
  'owner_setup_skipped',
]

/** Until the till is empty: what the power interrupts is finished at the next start. */
export const requestTillReset = (preferences: PreferencesStore) => preferences.set(resetPending, true)

/** Whoever restores a backup wants its data to stay. */
export const cancelTillReset = (preferences: PreferencesStore) => preferences.remove(resetPending)

export const isResetPending = (preferences: PreferencesStore) => preferences.keys(resetPending).length > 0

/**
 * Before the database is opened: puts the old one aside when the till is to be emptied. When that fails the shop opens
 * as it was, and the next start tries again.
 */
export function runPendingTillReset(documents: string, preferences: PreferencesStore): void {
  if (!isResetPending(preferences)) return
  const file = join(documents, 'korvalo.db')
  const folder = join(documents, 'Korvalo', 'backups', 'avant-caisse-vide')
  const moment = localText(new Date()).replace(' ', 'T').replaceAll(':', '-')
  try {
    // A power cut may have come after the file was moved: the printers are kept already.
    if (existsSync(file)) keepPrinters(file, preferences)
    mkdirSync(folder, { recursive: true })
    moveDatabase(file, join(folder, `korvalo_${moment}.db`))
  } catch (error) {
    return console.error(`Caisse vide : les anciennes données n’ont pas pu être mises de côté (${error})`)
  }
  preferences.transaction(() => {
    for (const key of forgotten.flatMap(beginning => preferences.keys(beginning))) preferences.remove(key)
    preferences.remove(resetPending)
    markOtherData(preferences)
  })
}

/** Opened for writing, so that the last changes are in the file itself before it is moved. */
function keepPrinters(file: string, preferences: PreferencesStore): void {
  try {
    const database = new Database(file)
    try {
      const printers = database.prepare("SELECT value FROM settings WHERE key = 'printers'").pluck().get()
      if (typeof printers === 'string') preferences.set(keptPrinters, printers)
    } finally {
      database.close()
    }
  } catch (error) {
    console.error(`Caisse vide : imprimantes illisibles (${error})`)
  }
}

/** Once the new database is open: gives it the printers of the old one. */
export function finishTillReset(db: AppDatabase, preferences: PreferencesStore): void {
  const printers = preferences.getText(keptPrinters)
  if (printers === undefined || isResetPending(preferences)) return
  new SettingsRepository(db).set('printers', printers)
  preferences.remove(keptPrinters)
}

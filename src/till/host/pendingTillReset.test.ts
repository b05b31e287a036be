/*
 * Follows the emptying of a till over a restart: the request in the preferences, the old database
 * moved aside before it is opened, and the printers carried into the new one. Each test begins in
 * a fresh folder with a database whose printers are '[1]'. The database is open only inside
 * inShop, so the reset runs between two openings as it does at a start.
 */
import { existsSync, readdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest'
import { AppDatabase } from '../../data/db/AppDatabase'
import { testOwner } from '../../data/db/testDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { finishTillReset, requestTillReset, runPendingTillReset } from './pendingTillReset'

let documents: string
let preferences: PreferencesStore
let aside: string

beforeEach(() => {
  documents = testFolder()
  aside = join(documents, 'Korvalo/backups/avant-caisse-vide')
  preferences = new PreferencesStore(join(documents, 'support'))
  onTestFinished(() => preferences.close())
  inShop(settings => settings.set('printers', '[1]'))
})

/**
 * The database is closed before returning, so `work` must be done by then. When the file has been
 * moved away, the next call begins with a new one.
 */
function inShop<Answer>(work: (settings: SettingsRepository, db: AppDatabase) => Answer): Answer {
  const db = new AppDatabase(documents, testOwner)
  const answer = work(new SettingsRepository(db), db)
  db.close()
  return answer
}

test('an emptied till keeps its printers and the choices of the device, and the old data aside', () => {
  preferences.set('owner_setup_skipped', true)
  // Two of these keys carry an ending, as the reset removes keys by how they begin. The theme is a
  // choice of the device and has to survive.
  for (const key of [
    'device_id',
    'sync_deleted_ids_products',
    'catalog_version_a',
    'sync_last_sync_at',
    'app_theme_mode',
  ])
    preferences.set(key, 'x')
  // Without a request nothing is moved, and the folder for old data isn't even made.
  runPendingTillReset(documents, preferences)
  expect(existsSync(aside)).toBe(false)

  requestTillReset(preferences)
  // As a power cut leaves it: the last change isn't in the file itself.
  const running = new Database(join(documents, 'korvalo.db'))
  running.exec("update settings set value = 'AAA' where key = 'receipt_prefix'")
  runPendingTillReset(documents, preferences)
  running.close()
  expect(preferences.keys()).toEqual(['app_theme_mode', 'shop_data', 'till_reset_printers'])
  expect(existsSync(join(documents, 'korvalo.db'))).toBe(false)
  const [old] = readdirSync(aside)
  expect(old).toMatch(/^korvalo_\d{4}-\d\d-\d\dT\d\d-\d\d-\d\d\.\d+\.db$/)
  // Read from the moved file alone: 'AAA' proves that the change made over the other connection
  // went along.
  const kept = new Database(join(aside, old!))
  expect(kept.prepare("select value from settings where key = 'receipt_prefix'").pluck().get()).toBe('AAA')
  kept.close()

  inShop((settings, db) => {
    finishTillReset(db, preferences)
    expect(settings.get('printers')).toBe('[1]')
    // Only the printers were carried over; the prefix is that of a new database again, not 'AAA'.
    expect(settings.receiptPrefix()).toBe('TKT')
  })
  expect(preferences.keys()).toEqual(['app_theme_mode', 'shop_data'])
})

test('data that can’t be put aside stay in use, and the next start tries again', () => {
  const log = vi.spyOn(console, 'error').mockReturnValue()
  requestTillReset(preferences)
  // A plain file where the folder should be makes mkdirSync fail, before the database is touched.
  const blocked = join(documents, 'Korvalo')
  writeFileSync(blocked, 'not a folder')
  runPendingTillReset(documents, preferences)
  inShop((settings, db) => {
    // The request is still pending, so this returns without writing the kept printers or removing
    // them.
    finishTillReset(db, preferences)
    expect(settings.get('printers')).toBe('[1]')
  })
  rmSync(blocked)
  // Nothing was requested anew: the flag left by the failed run is enough.
  runPendingTillReset(documents, preferences)
  expect(existsSync(join(documents, 'korvalo.db'))).toBe(false)
  log.mockRestore()
})

/*
 * Leaves on disk what an interrupted restore or a requested reset would leave, then starts a shop
 * on it and looks at which files remain. Each test has a data folder and preferences of its own,
 * and the preferences outlive the shops, as a pending reset is kept there.
 */
import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { beforeEach, expect, onTestFinished, test } from 'vitest'
import { AppDatabase } from '../../data/db/AppDatabase'
import { moveDatabase } from '../../data/db/moveDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { requestTillReset } from '../../till/host/pendingTillReset'
import { type HostConfig, readConfig } from './config'
import { ServedShop } from './ServedShop'

let config: HostConfig
let preferences: PreferencesStore
let file: string

beforeEach(() => {
  config = readConfig({ KORVALO_DATA: testFolder() })
  mkdirSync(config.documents)
  preferences = new PreferencesStore(config.support)
  onTestFinished(() => preferences.close())
  file = join(config.documents, 'korvalo.db')
})

/**
 * The constructor alone finishes what was interrupted, so opening and closing is a whole start.
 */
const start = () => new ServedShop(config, preferences).close()

test('the old data go when the power went before a restore could take them away, and never fill an emptied till', async () => {
  const makeFile = () => {
    const db = new AppDatabase(config.documents, config)
    // The file is there only once something has been read.
    db.get(sql`SELECT 1`)
    db.close()
  }
  makeFile()
  moveDatabase(file, `${file}.safety_backup`)
  makeFile()
  writeFileSync(`${file}.restored`, 'half a file')

  await start()
  expect(readdirSync(config.documents)).toEqual(['korvalo.db'])
  requestTillReset(preferences)
  // The second start would bring the old data back if a safety copy had been left, since a missing
  // file is replaced by it.
  for (const _ of ['emptied', 'opened again']) await start()
  expect(existsSync(file)).toBe(false)
})

test('a till that was to be emptied keeps the backup that was restored since', async () => {
  const shop = new ServedShop(config, preferences)
  const owner = { id: 'page', userId: 1 }
  await shop.answer(owner, 'opening', 'open', [])
  const { fileName } = (await shop.answer(owner, 'backups', 'createBackup', [])) as { fileName: string }
  requestTillReset(preferences)
  expect(await shop.answer(owner, 'backups', 'restoreBackup', [fileName])).toMatchObject({ success: true })
  await shop.close()
  // Without the cancelled request, this start would empty the restored till.
  await start()
  expect(existsSync(file)).toBe(true)
})

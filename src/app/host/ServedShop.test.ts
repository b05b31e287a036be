import { existsSync, mkdirSync, readdirSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { expect, onTestFinished, test } from 'vitest'
import { AppDatabase } from '../../data/db/AppDatabase'
import { moveDatabase } from '../../data/db/moveDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { requestTillReset } from '../../till/host/pendingTillReset'
import { readConfig } from './config'
import { ServedShop } from './ServedShop'

test('the old data go when the power went before a restore could take them away, and never fill an emptied till', async () => {
  const config = readConfig({ KORVALO_DATA: testFolder() })
  mkdirSync(config.documents)
  const preferences = new PreferencesStore(config.support)
  onTestFinished(() => preferences.close())
  const start = () => new ServedShop(config, preferences).close()
  const file = join(config.documents, 'korvalo.db')
  const makeFile = () => {
    const db = new AppDatabase(config.documents, config)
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
  for (const _ of ['emptied', 'opened again']) await start()
  expect(existsSync(file)).toBe(false)
})

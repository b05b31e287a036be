/*
 * Damages one page of a real database file and checks that writeBackup rejects it and leaves
 * nothing behind.
 */
import { readdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { AppDatabase } from '../../data/db/AppDatabase'
import { testOwner } from '../../data/db/testDatabase'
import { testFolder } from '../../data/testFolder'
import { writeBackup } from './backupArchive'

test('damaged data don’t become a backup that nobody could restore', async () => {
  const folder = testFolder()
  const open = () => {
    const db = new AppDatabase(folder, testOwner)
    db.get(sql`SELECT 1`)
    return db
  }
  open().close()
  const file = join(folder, 'korvalo.db')
  const data = readFileSync(file)
  // Rounds down to the start of the page that holds this text: an offset of 10000 gives 2 * 4096 =
  // 8192. That whole page is then overwritten.
  const page = Math.floor(data.indexOf('Client Comptoir') / 4096) * 4096
  writeFileSync(file, data.fill(0xff, page, page + 4096))

  const db = open()
  await expect(writeBackup(db, join(folder, 'new.korvalo.backup'), '1')).rejects.toThrow('sont endommagées')
  db.close()
  // Neither the copy, the unfinished archive nor the backup itself may remain beside the database.
  expect(readdirSync(folder).filter(name => !name.startsWith('korvalo.db'))).toEqual([])
})

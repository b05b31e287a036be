/*
 * Checks when untilChanged reads again, with two connections to one file. The till writes and the
 * other only reads, because SQLite's data_version tells a connection of the writes of others, not
 * of its own.
 */
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { testFolder } from '../testFolder'
import { AppDatabaseBase } from './AppDatabaseBase'
import { untilChanged } from './untilChanged'

test('an answer is read again once somebody else has written, or something else is asked', () => {
  const file = join(testFolder(), 'korvalo.db')
  const till = new Database(file)
  till.exec('pragma journal_mode = wal; create table sold (quantity)')
  const db = new AppDatabaseBase(() => new Database(file, { readonly: true }))
  let readings = 0
  const count = untilChanged(db, (least: number) => {
    readings++
    return db.get<{ count: number }>(sql`select count(*) as count from sold where quantity >= ${least}`)!.count
  })
  expect([count(1), count(1), readings]).toEqual([0, 0, 1])
  till.exec('insert into sold values (1)')
  // count(1) reads again because of the insert, count(2) because the question differs: 1 + 2 = 3
  // readings.
  expect([count(1), count(2), readings]).toEqual([1, 0, 3])
  till.close()
  db.close()
})

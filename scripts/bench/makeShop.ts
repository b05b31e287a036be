/*
 * Builds a shop's database from nothing: the app's own `AppDatabase` lays down the empty file,
 * then a plain connection fills it in bulk. All of this happens in a subfolder, and the file is
 * moved out as the last step but the cleaning up, so a run that breaks off leaves no half-filled
 * `korvalo.db` in its final place.
 */
import { mkdirSync, renameSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { sql } from 'drizzle-orm'
import { readConfig } from '../../src/app/host/config'
import { AppDatabase } from '../../src/data/db/AppDatabase'
import { repeatableRandom, rowWriter } from './rowWriter'
import { ShopHistory, type ShopSize } from './ShopHistory'
import { writeCatalogue } from './writeCatalogue'

/** To be raised whenever the content changes: the bench keeps the shop for the day. */
export const largeShopVersion = 3

/** Both have closed for the night. */
export const largeShop = untilYesterday({ medicines: 13_000, otherGoods: 6_000, days: 5 * 365, sales: 500_000 })
export const sampleShop = untilYesterday({ medicines: 180, otherGoods: 60, days: 60, sales: 1500 })

function untilYesterday(size: Omit<ShopSize, 'firstDay'>): ShopSize {
  // Whole UTC days, in seconds: with 60 days on day 20000 since 1970, the first is day 19940, or
  // 1722816000, and the sixtieth is day 19999, yesterday.
  return { ...size, firstDay: Math.floor(Date.now() / 86_400_000 - size.days) * 86_400 }
}

/** Writes the `korvalo.db` of a pharmacy of this size, always the same. The file appears once it is complete. */
export function makeShop(folder: string, size: ShopSize): void {
  const unfinished = join(folder, 'unfinished')
  rmSync(unfinished, { recursive: true, force: true })
  mkdirSync(unfinished, { recursive: true })
  createEmptyShop(unfinished)
  fill(join(unfinished, 'korvalo.db'), size)
  renameSync(join(unfinished, 'korvalo.db'), join(folder, 'korvalo.db'))
  rmSync(unfinished, { recursive: true })
}

function createEmptyShop(folder: string): void {
  const db = new AppDatabase(folder, readConfig({}))
  db.get(sql`SELECT 1`)
  db.close()
}

function fill(file: string, size: ShopSize): void {
  const connection = new Database(file)
  // Without a journal a broken run can't be rolled back; `makeShop` deletes the unfinished folder
  // and starts again instead.
  connection.pragma('journal_mode = OFF')
  connection.pragma('synchronous = OFF')
  // The indexes that SQLite makes for primary keys and unique columns can't be dropped. Their
  // `sql` is null, which fails the comparison and keeps them out.
  const indexes = connection.prepare("SELECT name, sql FROM sqlite_master WHERE type = 'index' AND sql > ''").all()
  for (const { name } of indexes as { name: string }[]) connection.exec(`DROP INDEX ${name}`)
  connection.transaction(() => writeRows(connection, size))()
  for (const { sql } of indexes as { sql: string }[]) connection.exec(sql)
  connection.close()
}

function writeRows(connection: Database.Database, size: ShopSize): void {
  const insert = rowWriter(connection)
  const random = repeatableRandom()
  // The catalogue is written while the arguments are evaluated, so it gets `random` before the
  // history does. Another order would give another shop.
  new ShopHistory(insert, random, writeCatalogue(insert, random, size), size).write()
}

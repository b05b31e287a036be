/*
 * Opens the shop's database over files in different states: absent, older, later, interrupted,
 * damaged or impossible to copy. Constructing an AppDatabase creates no file; its first statement
 * opens it, and an older file is copied and then upgraded on the way. Each test works in a fresh
 * folder and looks at the version, the rows and the copies left behind.
 */
import { copyFileSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { sql } from 'drizzle-orm'
import { beforeEach, expect, test, vi } from 'vitest'
import { testFolder } from '../testFolder'
import { AppDatabase } from './AppDatabase'
import { olderFile } from './schema/olderFile'
import { schemaVersion } from './schema/prepareSchema'
import { ProductsTable } from './tables'
import { testOwner } from './testDatabase'

let documents: string
let file: string
let copies: string

beforeEach(() => {
  documents = testFolder()
  file = join(documents, 'korvalo.db')
  copies = join(documents, 'Korvalo/backups/migrations')
})

function pragma(db: AppDatabase, name: string) {
  return Object.values(db.get<object>(sql.raw(`PRAGMA ${name}`)) ?? {})[0]
}

test('the file is made by the first statement, and safe against a power cut at every opening', () => {
  // The first round creates the file and the second reopens it. SQLite keeps the journal mode in
  // the file, but synchronous and foreign_keys belong to the connection and have to be set each
  // time.
  for (const isMade of [false, true]) {
    const db = new AppDatabase(documents, testOwner)
    expect(existsSync(file)).toBe(isMade)
    expect(['user_version', 'journal_mode', 'synchronous', 'foreign_keys'].map(name => pragma(db, name))).toEqual([
      schemaVersion,
      'wal',
      2,
      1,
    ])
    db.close()
  }
  expect(existsSync(copies)).toBe(false)
})

test('an older file is copied, then upgraded; the copy and the four last others stay', () => {
  writeFileSync(file, olderFile(12))
  mkdirSync(copies, { recursive: true })
  // The names differ only in the old version. As text, v10 comes first and is the one expected to
  // go, while v9 sorts after v17 and stays.
  const others = [10, 17, 9, 16, 15].map(version => `avant_v${schemaVersion}_depuis_v${version}_2024-01-01T00-00-00.db`)
  for (const name of others) for (const end of ['', '-wal']) writeFileSync(join(copies, name + end), '')

  const db = new AppDatabase(documents, testOwner)
  expect(pragma(db, 'user_version')).toBe(schemaVersion)
  db.close()

  const kept = readdirSync(copies).filter(name => name.endsWith('.db'))
  expect(kept).toEqual([
    expect.stringMatching(`^avant_v${schemaVersion}_depuis_v12_\\d{4}-\\d\\d-\\d\\dT\\d\\d-\\d\\d-\\d\\d\\.db$`),
    ...others.slice(1).sort(),
  ])
  // Five databases and the -wal files of the four older ones make nine: the dropped copy took its
  // journal along.
  expect(readdirSync(copies)).toHaveLength(kept.length + 4)
  // Still version 12, so the copy was made before the upgrade.
  expect(new Database(join(copies, kept[0]!)).pragma('user_version', { simple: true })).toBe(12)
})

test('what a power cut left half-written is undone before the copy', () => {
  const cut = join(documents, 'running.db')
  writeFileSync(cut, olderFile(12))
  const running = new Database(cut)
  // With one page of cache, SQLite has to write the open transaction into the file before it ends.
  // The file copied below is therefore half-changed and needs its journal.
  running.pragma('cache_size = 1')
  running.exec("BEGIN; UPDATE settings SET value = 'lost'; UPDATE products SET name = hex(zeroblob(9000));")
  copyFileSync(cut, file)
  copyFileSync(`${cut}-journal`, `${file}-journal`)
  running.close()
  // A read-only connection can't roll the journal back, so this failure proves that the file
  // really needs recovery.
  expect(() => new Database(file, { readonly: true }).pragma('user_version')).toThrow()

  const db = new AppDatabase(documents, testOwner)
  // The interrupted change made names of 18000 characters, two for each of 9000 bytes, so a length
  // over 200 would betray it.
  expect(db.all(sql`SELECT * FROM ${ProductsTable} WHERE length(name) > 200`)).toEqual([])
  db.close()
  const copy = new Database(join(copies, readdirSync(copies)[0]!))
  expect(copy.pragma('integrity_check', { simple: true })).toBe('ok')
  expect(copy.prepare('SELECT count(*) FROM products WHERE length(name) > 200').pluck().get()).toBe(0)
})

test('a file of a later version keeps its number and needs no copy', () => {
  const db = new AppDatabase(documents, testOwner)
  db.run(sql.raw(`PRAGMA user_version = ${schemaVersion + 1}`))
  db.close()
  const later = new AppDatabase(documents, testOwner)
  expect(pragma(later, 'user_version')).toBe(schemaVersion + 1)
  expect(existsSync(copies)).toBe(false)
  later.close()
})

test('a failed opening fails its statement alone, and leaves one copy', () => {
  writeFileSync(file, olderFile(12))
  const blocked = new Database(file)
  // Makes the upgrade itself fail, at its first update of a role.
  blocked.exec("CREATE TRIGGER fault BEFORE UPDATE ON roles BEGIN SELECT RAISE(ABORT, 'disk fault'); END")
  const inTheWay = join(documents, 'Korvalo')
  // A file where the folder belongs makes the first attempt fail to copy as well, so a later one
  // has to.
  writeFileSync(inTheWay, 'no folder for a copy')
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const db = new AppDatabase(documents, testOwner)
  const open = () => db.select().from(ProductsTable).all()
  // The name of a copy holds the second it was made. Moving the clock between attempts gives a
  // second copy another name, so it would be counted and not overwrite the first.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2024-05-01T08:00:00') })
  expect(open).toThrow('disk fault')
  rmSync(inTheWay)
  for (const second of [5, 10]) {
    vi.setSystemTime(new Date(2024, 4, 1, 8, 0, second))
    expect(open).toThrow('disk fault')
  }
  vi.useRealTimers()
  log.mockRestore()
  blocked.exec('DROP TRIGGER fault')
  blocked.close()
  // The same object opens at last, and still with the copy from the failed attempts.
  expect(open().length).toBeGreaterThan(0)
  expect(readdirSync(copies)).toHaveLength(1)
  db.close()
})

test('a damaged file is left as it is, and the shop opens once a sound one is in its place', () => {
  // The first bytes hold SQLite's signature; without it the file is not taken for a database.
  const damaged = olderFile(12).fill('x', 0, 50)
  writeFileSync(file, damaged)
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const db = new AppDatabase(documents, testOwner)
  expect(() => pragma(db, 'user_version')).toThrow('korvalo.db, est endommagé')
  log.mockRestore()
  expect(readFileSync(file).equals(damaged)).toBe(true)
  // The failure isn't remembered: the next statement of the same object opens the new file.
  writeFileSync(file, olderFile(12))
  expect(pragma(db, 'user_version')).toBe(schemaVersion)
  db.close()
})

test('a shop whose file can’t be copied opens all the same', () => {
  writeFileSync(file, olderFile(12))
  writeFileSync(join(documents, 'Korvalo'), 'not a folder')
  const log = vi.spyOn(console, 'error').mockReturnValue()
  const db = new AppDatabase(documents, testOwner)
  expect(pragma(db, 'user_version')).toBe(schemaVersion)
  // Exactly one message: the failed copy is logged and the upgrade goes on.
  expect(log.mock.calls.flat()).toEqual([expect.stringMatching(/^Sauvegarde avant migration impossible : /)])
  log.mockRestore()
  db.close()
})

/*
 * Exercises the preferences store on real files: typed values, secrets, a change cut short and a
 * damaged file. The tests share the folder and the store through two variables that are set anew
 * before each test. A test that replaces the store closes the old one first, because an open store
 * keeps its file locked.
 */
import { cpSync, existsSync, readdirSync, readFileSync, statSync, truncateSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { PreferencesStore } from './PreferencesStore'
import { testFolder } from './testFolder'

let folder: string
let store: PreferencesStore

beforeEach(() => {
  folder = testFolder()
  store = new PreferencesStore(folder)
})
afterEach(() => store.close())

function reopen(): void {
  store.close()
  store = new PreferencesStore(folder)
}

test('values come back with their type, also after a restart', () => {
  store.set('ui_touch_mode', 'mouse')
  store.set('ui_reduced_effects', false)
  store.set('nav_dock_magnification', 1.3)
  store.set('sync_deleted_ids_products', ['7', '12'])
  // An empty list is a stored value, not an absence: its key is listed below.
  store.set('sync_deleted_ids_sales', [])
  reopen()
  expect(store.getText('ui_touch_mode')).toBe('mouse')
  expect(store.getFlag('ui_reduced_effects')).toBe(false)
  expect(store.getNumber('nav_dock_magnification')).toBe(1.3)
  expect(store.getTexts('sync_deleted_ids_products')).toEqual(['7', '12'])
  expect(store.keys('sync_deleted_ids')).toEqual(['sync_deleted_ids_products', 'sync_deleted_ids_sales'])
  expect(() => store.getFlag('ui_touch_mode')).toThrow(TypeError)

  store.remove('ui_touch_mode')
  expect(store.getText('ui_touch_mode')).toBeUndefined()
})

test('a secret comes back, and no file holds it or is open to others', () => {
  store.setSecret('device_secret', 'clé-très-secrète')
  for (const name of readdirSync(folder)) {
    const file = join(folder, name)
    expect(readFileSync(file).includes('clé-très-secrète')).toBe(false)
    // The mask 0o077 keeps the rights of group and others: 0o600 leaves 0, while 0o640 would leave
    // 0o040. The name is there so that a failure tells which file.
    expect({ name, open: statSync(file).mode & 0o077 }).toEqual({ name, open: 0 })
  }
  reopen()
  expect(store.getSecret('device_secret')).toBe('clé-très-secrète')
})

test('a power cut at any moment of a change leaves the old value or the new one', () => {
  const [before, after] = ['a'.repeat(9000), 'b'.repeat(9000)]
  const journal = join(folder, 'preferences.db-wal')
  store.set('sync_queue', before)
  // The journal already holds the first value, so only what is added after this point belongs to
  // the second change.
  const start = statSync(journal).size
  store.set('sync_queue', after)
  const written = statSync(journal).size - start

  const found = Array.from({ length: 17 }, (_, sixteenths) => {
    const copy = join(folder, `cut-${sixteenths}`)
    for (const file of ['preferences.db', 'preferences.db-wal']) cpSync(join(folder, file), join(copy, file))
    // Keeps 0 to 16 sixteenths of the second change. SQLite marks a commit in its last frame, so
    // the first sixteen copies lack it and fall back to the old value.
    truncateSync(join(copy, 'preferences.db-wal'), start + Math.floor((written * sixteenths) / 16))
    const survivor = new PreferencesStore(copy)
    const value = survivor.getText('sync_queue')
    survivor.close()
    return value === before ? 'old' : value === after ? 'new' : value
  })
  expect(found).toEqual([...Array(16).fill('old'), 'new'])
})

// From byte 0 nothing of a database is left; from 4096, SQLite's default page size, the first page
// stays whole and the damage lies behind it.
test.each([0, 4096])('a file damaged from byte %i on is put aside, and everything chosen anew', start => {
  store.set('ui_touch_mode', 'mouse')
  store.close()
  const file = join(folder, 'preferences.db')
  writeFileSync(file, readFileSync(file).fill('x', start))
  const log = vi.spyOn(console, 'error').mockReturnValue()
  store = new PreferencesStore(folder)
  log.mockRestore()
  store.set('app_theme_mode', 'dark')
  expect([store.keys(), existsSync(`${file}.damaged`)]).toEqual([['app_theme_mode'], true])
})

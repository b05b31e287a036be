import { existsSync, mkdirSync, readdirSync, readFileSync, rmSync, symlinkSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { strToU8, unzipSync, zipSync } from 'fflate'
import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { olderFile } from '../src/data/db/schema/olderFile'
import { testPage } from '../src/link/host/testPage'
import { openShop } from './browser'
import { owner, signIn } from './signIn'
import { startTill, withDatabase } from './till'

const shop = openShop()
let call: Awaited<ReturnType<typeof testPage>>['call']
let documents: string
let folder: string

beforeAll(async () => {
  documents = join(shop.till.data, 'documents')
  folder = join(documents, 'Korvalo/backups')
  mkdirSync(folder, { recursive: true })
  call = await signedInCalls()
})

/** The calls of a page without a screen. */
async function signedInCalls() {
  const { call } = await testPage(shop.till.address)
  await call('opening.open')
  await call('auth.loginWithPin', 1, owner.pin)
  return call
}

/** As a cart is kept, whose articles are others in other data. */
const keep = (page: Page) => page.evaluate(() => sessionStorage.setItem('kept', 'cart'))
const isKept = (page: Page) => page.evaluate(() => sessionStorage.getItem('kept') !== null)

const prefix = async () => (await call('settings.salesSettings')).receiptPrefix
const customers = (till = shop.till) =>
  withDatabase(till, db => db.prepare("select name from customers where code <> 'CLI0000'").pluck().all())

test('a page names backups alone', async () => {
  writeFileSync(join(folder, 'old.korvalo.backup'), zipSync({ 'database.db': strToU8('x') }))
  writeFileSync(join(folder, 'broken.korvalo.backup'), 'x')
  writeFileSync(join(folder, 'old.zip'), 'x')
  expect(await call('backups.listBackups')).toMatchObject([{ fileName: 'old.korvalo.backup' }])

  for (const name of ['../../korvalo.db', 'old.zip', 'none.korvalo.backup', '../backups/old.korvalo.backup']) {
    expect(await call('backups.deleteBackup', name)).toBe(false)
    expect(await call('backups.shareBackup', name)).toBeUndefined()
    expect(await call('backups.restoreBackup', name)).toMatchObject({ message: 'Fichier de sauvegarde introuvable' })
  }
  for (const name of ['old', 'broken']) expect(await call('backups.deleteBackup', `${name}.korvalo.backup`)).toBe(true)
  expect(existsSync(join(folder, 'old.korvalo.backup'))).toBe(false)
})

test('a backup holds the last change, and brings it back', async () => {
  await call('settings.setReceiptPrefix', 'OLD')
  const { fileName } = await call('backups.createBackup')
  expect(fileName).toMatch(/^backup_\d{8}_\d{4}\.korvalo\.backup$/)
  expect(readdirSync(folder)).toEqual([fileName, 'old.zip'])
  const entries = unzipSync(readFileSync(join(folder, fileName)))
  const metadata = JSON.parse(Buffer.from(entries['backup_metadata.json']!).toString())
  expect(Object.keys(metadata)).toEqual(['fileName', 'createdAt', 'sizeBytes', 'version', 'appVersion', 'tables'])
  expect(metadata).toMatchObject({ sizeBytes: entries['database.db']!.length, tables: { users: 1, sales: 0 } })
  expect(await call('backups.listBackups')).toMatchObject([{ fileName, sizeBytes: metadata.sizeBytes }])

  await call('settings.setReceiptPrefix', 'NEW')
  expect(await call('backups.restoreBackup', fileName)).toMatchObject({ success: true })
  await expect(prefix()).rejects.toThrow('rechargez la page')
  call = await signedInCalls()
  expect(await prefix()).toBe('OLD')
  expect(readdirSync(documents).filter(name => /safety|restored/.test(name))).toEqual([])

  const replaced = readdirSync(folder).find(name => name.startsWith('avant_restauration'))
  expect(await call('backups.restoreBackup', replaced)).toMatchObject({ success: true })
  call = await signedInCalls()
  expect(await prefix()).toBe('NEW')
  await call('settings.setReceiptPrefix', 'OLD')
})

test('what is no sound backup changes nothing', async () => {
  const { fileName } = await call('backups.createBackup')
  const database = unzipSync(readFileSync(join(folder, fileName)))['database.db']!
  const newer = Buffer.from(database)
  newer.writeUInt32BE(99, 60)
  const spoilt = readFileSync(join(folder, fileName)).fill(0xff, 1000, 2000)
  const older = new Database(olderFile(12))
  older.exec("CREATE TRIGGER fault BEFORE UPDATE ON roles BEGIN SELECT RAISE(ABORT, 'disk fault'); END")
  const cases: [content: Uint8Array, fault: string][] = [
    [strToU8('text'), "Erreur lors de la restauration: ce n'est pas un fichier ZIP"],
    [zipSync({ 'notes.txt': strToU8('x') }), 'Base de données non trouvée dans la sauvegarde'],
    [zipSync({ 'database.db': strToU8('x'.repeat(5000)) }), 'la sauvegarde est endommagée'],
    [zipSync({ 'database.db': database.slice(0, 50_000) }), 'la sauvegarde est endommagée'],
    [spoilt, 'la sauvegarde est endommagée'],
    [
      zipSync({ 'database.db': newer }),
      "Erreur lors de la restauration: la sauvegarde vient d'une version plus récente",
    ],
  ]
  for (const [content, fault] of cases) {
    const half = Math.floor(content.length / 2)
    const id = await call('backups.receivePart', content.slice(0, half))
    await call('backups.receivePart', content.slice(half), id)
    const message = expect.stringContaining(fault)
    expect(await call('backups.importBackup', id)).toEqual({ success: false, message })
  }
  expect(await prefix()).toBe('OLD')
})

test('an import that the disk has no room for leaves that room to the sales', async () => {
  const id = await call('backups.receivePart', strToU8('first part'))
  const imports = join(shop.till.data, 'temporary/imports')
  rmSync(join(imports, id))
  symlinkSync('/dev/full', join(imports, id))
  await expect(call('backups.receivePart', strToU8('next part'), id)).rejects.toThrow('Le disque est plein')
  expect(readdirSync(imports)).toEqual([])
})

test('a backup leaves the till as a file and comes back as one', async () => {
  const colleague = await signIn(await shop.newPage(), '/customers')
  await keep(colleague)
  const page = await signIn(await shop.newPage(), '/backup')
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: 'Exporter / Partager' }).click(),
  ])
  expect(download.suggestedFilename()).toMatch(/^backup_\d{8}_\d{4}(_\d)?\.korvalo\.backup$/)
  const file = await download.path()
  withDatabase(shop.till, db =>
    db.exec("insert into customers (code, name) values ('C1', 'Awa'); update users set email = 'other@korvalo.test'"),
  )

  await page.getByRole('button', { name: 'Importer un fichier' }).click()
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: 'Restaurer' }).click(),
  ])
  await chooser.setFiles({ name: 'clé.korvalo (1).backup', mimeType: '', buffer: readFileSync(file) })
  await page.getByText('Votre compte n’est pas dans cette sauvegarde').first().waitFor()
  expect(customers()).toEqual(['Awa'])
  await page.getByRole('button', { name: 'Restaurer quand même' }).click()
  await page.getByRole('dialog', { name: 'Restauration réussie' }).getByRole('button', { name: 'OK' }).click()
  await page.waitForURL('**/login')
  expect(customers()).toEqual([])

  await colleague.getByRole('navigation', { name: 'Menu' }).getByRole('button', { name: 'Inventaires' }).click()
  expect(await isKept(colleague)).toBe(true)
  await colleague.getByRole('button', { name: 'Recharger la page' }).click()
  await colleague.waitForURL('**/login')
  expect(await isKept(colleague)).toBe(false)
})

test('an emptied till goes on as a new shop, on every page', async () => {
  const till = await startTill()
  const page = await signIn(await shop.newPage({ baseURL: till.address }), '/settings')
  const colleague = await signIn(await shop.newPage({ baseURL: till.address }))
  await keep(colleague)
  withDatabase(till, db => db.exec("insert into customers (code, name) values ('C1', 'Awa')"))
  await page.getByRole('button', { name: 'Données' }).click()
  await page.getByText('Vider cette caisse').click()
  await page.getByText('La caisse contient 0 produit, 1 client, 0 vente.').waitFor()
  await page.getByTestId('till-empty-confirm').click()
  for (const each of [page, colleague]) await each.getByText('Bienvenue dans Korvalo').waitFor()
  expect(await isKept(colleague)).toBe(false)
  expect(customers(till)).toEqual([])
  await page.close()
  await till.stop()
})

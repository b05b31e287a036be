import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { testFolder } from '../src/data/testFolder'
import { openShop } from './browser'
import { signIn } from './signIn'
import { startTill, withDatabase } from './till'

const shop = openShop()

const customers = (till = shop.till) =>
  withDatabase(till, db => db.prepare("select name from customers where code <> 'CLI0000'").pluck().all())

test('a backup leaves the till as a file and comes back as one', async () => {
  const page = await signIn(await shop.newPage(), '/backup')
  const [download] = await Promise.all([
    page.waitForEvent('download'),
    page.getByRole('button', { name: 'Exporter / Partager' }).click(),
  ])
  expect(download.suggestedFilename()).toMatch(/^backup_\d{8}_\d{4}\.korvalo\.backup$/)
  const file = await download.path()
  withDatabase(shop.till, db => db.exec("insert into customers (code, name) values ('C1', 'Awa')"))

  await page.getByRole('button', { name: 'Importer un fichier' }).click()
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('button', { name: 'Restaurer' }).click(),
  ])
  await chooser.setFiles({ name: 'clé.korvalo.backup', mimeType: '', buffer: readFileSync(file) })
  await page.getByRole('dialog', { name: 'Restauration réussie' }).getByRole('button', { name: 'OK' }).click()
  await page.waitForURL('**/login')
  expect(customers()).toEqual([])
})

test('an emptied till begins as a new shop', async () => {
  const data = testFolder()
  const till = await startTill({ KORVALO_DATA: data })
  const page = await signIn(await shop.newPage({ baseURL: till.address }), '/settings')
  withDatabase(till, db => db.exec("insert into customers (code, name) values ('C1', 'Awa')"))
  await page.getByRole('button', { name: 'Données' }).click()
  await page.getByText('Vider cette caisse').click()
  await page.getByText('La caisse contient 0 produit, 1 client, 0 vente.').waitFor()
  await page.getByTestId('till-empty-confirm').click()
  const ended = new Promise(resolve => till.process.once('close', resolve))
  await page.getByTestId('till-restart').click()
  expect(await ended).toBe(0)

  const again = await startTill({ KORVALO_DATA: data, KORVALO_PORT: String(till.port) })
  await page.getByText('Bienvenue dans Korvalo').waitFor()
  expect(customers(again)).toEqual([])
  await page.close()
  await again.stop()
})

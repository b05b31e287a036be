import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { openShop } from './browser'
import { scan } from './scan'
import { signIn } from './signIn'
import { withDatabase } from './till'

const shop = openShop()

beforeAll(async () => {
  const page = await signIn(await shop.newPage(), '/settings')
  await page.getByRole('button', { name: 'Apparence' }).click()
  await page.getByRole('button', { name: 'Souris' }).click()
  for (const [name, sku, quantity, isFeatured] of [
    ['Coca-Cola 33cl', 'COCA33', 0, 0],
    ['Doliprane 500 mg', 'DOLI', 40, 1],
    ['Doliprane 1000 mg', 'DOLI1000', 3, 0],
    ['Éosine aqueuse', 'EOSI', 0, 0],
    ['Gants en latex', 'GANT', 25, 0],
  ]) {
    write('insert into products (name, sku, is_featured) values (?, ?, ?)', name, sku, isFeatured)
    write('insert into stock (product_id, quantity) select max(id), ? from products', quantity)
  }
  await page.close()
})

function write(statement: string, ...values: unknown[]): void {
  withDatabase(shop.till, db => db.prepare(statement).run(...values))
}

const listed = (page: Page) =>
  page
    .locator('tbody tr [aria-label^="Sélectionner "]')
    .evaluateAll(boxes => boxes.map(box => box.ariaLabel?.replace('Sélectionner ', '')))
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('products are searched for, filtered and deleted together', async () => {
  const page = await signIn(await shop.newPage(), '/products')
  await page.getByText('5 articles · 1 en stock bas · 2 en rupture').waitFor()
  await page.keyboard.press('F2')
  await page.keyboard.type('aqueuse eos')
  await expect.poll(() => listed(page)).toEqual(['Éosine aqueuse'])
  await scan(page, 'DOLI1000')
  await expect.poll(() => listed(page)).toEqual(['Doliprane 1000 mg'])
  await page.getByLabel('Produit, référence ou code-barres').fill('zinc')
  await page.getByText('Aucun produit trouvé').waitFor()
  await button(page, 'Effacer les filtres').click()
  await button(page, 'Rupture 2').click()
  await expect.poll(() => listed(page)).toEqual(['Coca-Cola 33cl', 'Éosine aqueuse'])
  await button(page, 'Tous 5').click()

  await page.getByLabel('Sélectionner Doliprane 500 mg').focus()
  for (const key of 'Space ArrowUp Space ArrowDown ArrowDown Space Tab'.split(' ')) await page.keyboard.press(key)
  await expect.poll(() => page.locator(':focus').innerText()).toBe('Imprimer les étiquettes')
  await page.getByLabel('Produit, référence ou code-barres').fill('doli')
  await page.getByText('2 produits sélectionnés').waitFor()
  await button(page, 'Supprimer').click()
  const dialog = page.getByRole('dialog', { name: 'Supprimer 2 produits' })
  await dialog.getByRole('button', { name: 'Supprimer' }).click()
  await page.getByText('2 produits supprimés').waitFor()
  await button(page, 'Effacer les filtres').click()
  await expect.poll(() => listed(page)).toEqual(['Coca-Cola 33cl', 'Gants en latex', 'Éosine aqueuse'])
  expect(await page.getByLabel('Sélectionner Gants en latex').isChecked()).toBe(false)
})

test('a category gets its colour, and leaves its products when it goes', async () => {
  const page = await signIn(await shop.newPage(), '/categories')
  await button(page, 'Créer une catégorie').click()
  const dialog = page.getByRole('dialog')
  await dialog.getByRole('button', { name: 'Créer' }).click()
  await page.getByText('Le nom est requis').waitFor()
  await page.getByLabel('Nom de la catégorie').fill('Soins')
  await button(page, 'Rose').click()
  await dialog.getByRole('button', { name: 'Créer' }).click()
  await button(page, 'Modifier Soins').click()
  expect(await button(page, 'Rose').getAttribute('aria-pressed')).toBe('true')
  await page.getByLabel('Nom de la catégorie').fill('Premiers soins')
  await page.keyboard.press('Enter')
  await page.getByText('Premiers soins').waitFor()

  write("update products set category_id = (select id from categories) where sku = 'GANT'")
  const list = await signIn(await shop.newPage(), '/products')
  await list.locator('tbody').getByText('Premiers soins').waitFor()
  await list.getByRole('combobox', { name: 'Catégorie' }).click()
  await list.getByRole('option', { name: 'Premiers soins' }).click()
  await list.getByText('Éosine').waitFor({ state: 'detached' })
  await page.reload()
  await button(page, 'Supprimer Premiers soins').click()
  await page.getByText('Ses 1 produit restent en vente, sans catégorie.').waitFor()
  await dialog.getByRole('button', { name: 'Supprimer' }).click()
  await page.getByText('Aucune catégorie').waitFor()
  await list.getByText('Éosine').waitFor()
  expect(await list.getByText('Premiers soins').count()).toBe(0)
})

test('the examples of a new till are taken away, and nothing else', async () => {
  const page = await signIn(await shop.newPage(), '/products')
  await page.getByText("1 produit d'exemple installé avec Korvalo").waitFor()
  await page.getByTestId('demo-remove').click()
  await page.getByTestId('demo-remove-confirm').click()
  await page.getByText("1 produit d'exemple retiré").waitFor()
  await page.getByTestId('demo-banner').waitFor({ state: 'detached' })
  await expect.poll(() => listed(page)).toEqual(['Gants en latex', 'Éosine aqueuse'])
})

test('a product that was switched off is found and sold again', async () => {
  write("insert into products (name, sku, is_active) values ('Sirop', 'SIROP', 0)")
  write('insert into product_prices (product_id, price_type_id, price) select max(id), 1, 500 from products')
  const page = await signIn(await shop.newPage(), '/products')
  await button(page, '1 désactivé').click()
  await page.getByRole('dialog').getByRole('button', { name: 'Sirop' }).click()
  await page.getByRole('switch', { name: 'Produit actif' }).click()
  await button(page, 'Enregistrer les modifications').click()
  await page.getByLabel('Sélectionner Sirop').waitFor()
  await button(page, '1 désactivé').waitFor({ state: 'detached' })
})

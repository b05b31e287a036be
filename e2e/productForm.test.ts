import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openShop } from './browser'
import { scan } from './scan'
import { signIn } from './signIn'
import { withDatabase } from './till'

const shop = openShop()

const row = (query: string) => withDatabase(shop.till, db => db.prepare(query).get())

async function fill(page: Page, values: Record<string, string>): Promise<void> {
  for (const [label, value] of Object.entries(values)) await page.getByLabel(label, { exact: true }).fill(value)
}

const saved = (page: Page) => page.waitForURL(url => url.pathname === '/products')

/** A picture of 1200 × 900, taken with the tablet on its side. */
async function turnedPhoto(page: Page): Promise<Buffer> {
  const address = await page.evaluate(() => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1200, height: 900 })
    canvas.getContext('2d')?.fillRect(0, 0, 600, 900)
    return canvas.toDataURL('image/jpeg')
  })
  const picture = Buffer.from(address.split(',')[1] as string, 'base64')
  const orientation = '457869660000 4d4d002a00000008 0001 0112 0003 00000001 0006 0000 00000000'.replaceAll(' ', '')
  const exif = Buffer.from(`ffe10022${orientation}`, 'hex')
  return Buffer.concat([picture.subarray(0, 2), exif, picture.subarray(2)])
}

test('a medicine is created by keyboard, scanner and camera, then given a lot and a sale unit', async () => {
  const page = await signIn(await shop.newPage(), '/products/create')
  await page.getByLabel('Nom du produit *').fill('Amoxicilline 500 mg')
  await scan(page, '3400930000007')
  await page.getByTestId('is-medicine').check()
  await page.getByTestId('medicine-dci').fill('Amoxicilline')
  await page.getByLabel('Forme', { exact: true }).pressSequentially('gelu')
  await page.getByRole('option', { name: 'Gélule' }).click()
  await page.getByTestId('list-list1').click()
  await page.getByLabel("Numéro d'AMM").focus()
  for (const text of ['1 par jour', '650,5', '2500']) {
    await page.keyboard.press('Enter')
    await page.keyboard.insertText(text)
  }
  await fill(page, { 'Quantité en stock': '3' })

  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Prendre une photo' }).click()
  await (await chooser).setFiles({ name: 'photo.jpg', mimeType: 'image/jpeg', buffer: await turnedPhoto(page) })
  await page.getByRole('button', { name: 'Retirer' }).waitFor()
  await page.keyboard.press('Control+Enter')
  await saved(page)
  expect(row('select name, barcode, cost_price, form, prescription_list from products join medicines')).toEqual({
    name: 'Amoxicilline 500 mg',
    barcode: '3400930000007',
    cost_price: 650.5,
    form: 'Gélule',
    prescription_list: 'list1',
  })

  await page.goto('/products/1/edit')
  const photo = page.getByRole('button', { name: 'Changer la photo' }).locator('img')
  await photo.evaluate((image: HTMLImageElement) => image.decode())
  expect(await photo.evaluate((image: HTMLImageElement) => [image.naturalWidth, image.naturalHeight])).toEqual([
    600, 800,
  ])

  await page.getByTestId('add-batch').click()
  await page.getByTestId('batch-qty').fill('3')
  await page.keyboard.press('Enter')
  const nextYear = new Date().getFullYear() + 1
  await page.keyboard.insertText(`3006${nextYear % 100}`)
  await page.getByText(`Périme le 30/06/${nextYear}`).waitFor()
  await page.keyboard.press('Enter')
  await page.getByText('Lot sans numéro').waitFor()

  await page.getByTestId('add-pack').click()
  await page.getByTestId('pack-factor').fill('12')
  await page
    .getByText("À l'unité : 2 520 FCFA · conditionnement : 2 500 FCFA".replaceAll(/(\d) (\d)/g, '$1\u202f$2'))
    .waitFor()
  await page.getByTestId('pack-save').click()
  await page.getByRole('button', { name: 'Ouvrir' }).click()
  await page.getByText('12 ouvert(s), 36 vendables').waitFor()
  await expect.poll(() => page.getByLabel('Quantité en stock').inputValue()).toBe('2')

  await fill(page, { 'Prix Détail': '3000' })
  await page.getByRole('button', { name: 'Enregistrer les modifications' }).click()
  await page.getByText(/^Comprimé : 250 FCFA au lieu de 210 FCFA$/m).waitFor()
  await page.getByRole('button', { name: 'Oui' }).click()
  await saved(page)
  expect(row('select price from product_prices order by id desc limit 1')).toEqual({ price: 250 })
})

test('an edit writes what was changed, and asks before it is lost', async () => {
  const gloves = `insert into products (id, name, sku, cost_price, tax_rate_id)
      select 50, 'Gants', 'GANTS', 36.666666, id from tax_rates where rate = 18;
    insert into product_prices (product_id, price_type_id, price) values (50, 1, 83.5)`
  withDatabase(shop.till, db => db.exec(gloves))
  const page = await signIn(await shop.newPage({}), '/products/50/edit')
  await expect.poll(() => page.getByLabel("Prix d'achat (coût)").inputValue()).toBe('36,67')
  await fill(page, { 'Nom du produit *': 'Gants stériles' })
  await page.getByRole('button', { name: 'Annuler' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler' }).click()
  await fill(page, { 'Prix Gros': '6' })
  const save = page.getByRole('button', { name: 'Enregistrer les modifications' })
  await save.click()
  await page.getByText(/^Prix Gros : 6 FCFA, moins que le prix d’achat/).waitFor()
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler' }).press('Enter')
  await fill(page, { 'Prix Gros': '60' })
  await page.getByText(/^Hors taxe : le client paie 71 FCFA$/).waitFor()
  await save.click()
  await saved(page)
  expect(
    row(`select name, cost_price, price from products join product_prices on product_id = products.id
      where products.id = 50 and price_type_id = 1`),
  ).toEqual({
    name: 'Gants stériles',
    cost_price: 36.666666,
    price: 83.5,
  })

  await page.clock.install()
  await page.goto('/products/50/edit')
  await fill(page, { 'Nom du produit *': 'Gants en latex' })
  await page.getByRole('button', { name: 'Étiquette' }).click()
  await page.getByRole('heading', { name: 'Étiquettes' }).waitFor()
  await page.clock.fastForward('10:00')
  await page.getByRole('button', { name: 'Manquants', exact: true }).click()
  await page.waitForURL('**/missing')
  await page.getByTestId('return-to-form').click()
  await page.getByRole('heading', { name: 'Modifier le produit' }).waitFor()
  await expect.poll(() => page.getByLabel('Nom du produit *').inputValue()).toBe('Gants en latex')
  await page.getByRole('button', { name: 'Annuler' }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Quitter' }).click()
  await page.waitForURL('**/products')
  await page.getByRole('button', { name: 'Manquants', exact: true }).click()
  await page.waitForURL('**/missing')
})

test('a stock that was counted is compared with the one that was shown, whatever is sold and scanned since', async () => {
  const zinc = "insert into products (id, name, sku, barcode, tracks_batches) values (60, 'Zinc', 'ZINC', '60', 1)"
  withDatabase(shop.till, db =>
    db.exec(`${zinc}; insert into stock (product_id, quantity) values (60, 40);
    insert into product_prices (product_id, price_type_id, price) values (60, 1, 500)`),
  )
  const [page, colleague] = [await signIn(await shop.newPage(), '/products/60/edit'), await shop.newPage()]
  const stock = page.getByLabel('Quantité en stock')
  await stock.fill('37')
  await signIn(colleague, '/products/60/edit')
  await fill(colleague, { 'Quantité en stock': '39' })
  await colleague.getByRole('button', { name: 'Enregistrer les modifications' }).click()
  await page.getByText('39 en stock sans lot').waitFor()
  await stock.click()
  await scan(page, '3400930000007')
  await page.getByText('Code-barres conservé').waitFor()
  await expect.poll(() => stock.inputValue()).toBe('37')
  await page.getByRole('button', { name: 'Enregistrer les modifications' }).click()
  await saved(page)
  expect(row('select quantity from stock where product_id = 60')).toEqual({ quantity: 36 })
})

test('a refused save keeps the form, and so does a page that the tablet reloads behind the camera', async () => {
  const page = await signIn(await shop.newPage(), '/products/create')
  await page.getByRole('button', { name: 'Créer le produit' }).click()
  for (const fault of ['Le nom est requis', 'Prix requis']) await page.getByText(fault).waitFor()
  await fill(page, { 'Nom du produit *': 'Compresses', 'Prix Détail': '700', 'Code-barres': '3400 9300 00007' })
  const refusal = page.getByText('Ce code-barres est déjà utilisé par « Amoxicilline 500 mg ».')
  await refusal.waitFor()
  await page.getByRole('button', { name: 'Ouvrir sa fiche' }).click()
  await page.getByRole('heading', { name: 'Modifier le produit' }).waitFor()
  await page.getByRole('button', { name: 'Annuler' }).click()
  await page.getByRole('button', { name: 'Créer le produit' }).click()
  await refusal.nth(1).waitFor()

  const name = page.getByLabel('Nom du produit *')
  const chooser = page.waitForEvent('filechooser')
  await page.getByRole('button', { name: 'Prendre une photo' }).click()
  await chooser
  await page.reload()
  await name.waitFor()
  await expect.poll(() => name.inputValue()).toBe('Compresses')
  await page.reload()
  await name.waitFor()
  await expect.poll(() => name.inputValue()).toBe('')
})

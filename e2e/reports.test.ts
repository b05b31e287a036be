import { readFileSync } from 'node:fs'
import { expect, test } from 'vitest'
import { openShop } from './browser'
import { addCashier, cashier, signIn } from './signIn'
import { withDatabase } from './till'

const shop = openShop()

const insertSale = `
  insert into sales (reference, user_id, price_type_id, subtotal, total, status, payment_status, created_at)
  values (?, 1, 1, 1000, 1000, 'completed', 'paid', unixepoch())`
const insertLine = `
  insert into sale_items (sale_id, product_id, product_name, quantity, unit_price, cost_price, subtotal, total)
  select max(id), 1, 'Sirop', 1, 1000, 600, 1000, 1000 from sales`

test('the dashboard follows the sales, and shows what they earn to those who may see it', async () => {
  const page = await signIn(await shop.newPage(), '/dashboard')
  const tile = (title: string) => page.getByText(title).locator('../..')
  await page.getByText('Bonjour Pharmacien').waitFor()
  withDatabase(shop.till, db => {
    db.prepare(insertSale).run('TKT1')
    db.prepare(insertLine).run()
  })
  await page.getByRole('button', { name: 'Actualiser' }).click()
  await tile('Ventes aujourd').getByText('1\u202f000').waitFor()
  await tile('Bénéfice aujourd').getByText('Marge 40,0\u202f%').waitFor()

  addCashier(shop.till)
  const hers = await signIn(await shop.newPage({ hasTouch: true }), '/dashboard', cashier)
  await hers.getByText('Panier moyen').waitFor()
  expect(await hers.getByText('Bénéfice').count()).toBe(0)
  await hers.getByText('Aucune vente pour le moment').waitFor()
})

test('a report is exported as a spreadsheet and as a document', async () => {
  const page = await signIn(await shop.newPage(), '/reports')
  const exportAs = async (kind: string) => {
    await page.getByRole('button', { name: 'Exporter' }).click()
    await page.getByRole('menuitem', { name: kind }).click()
  }
  await page.getByText('1 vente(s) · panier moyen 1\u202f000 FCFA').waitFor()
  await page.getByTestId('report-period-last_month').click()
  await page.getByText('Aucune vente sur cette période').first().waitFor()
  await page.getByTestId('report-period-year').click()

  await exportAs('Excel')
  const saved = await page.getByText('Fichier Excel (CSV) enregistré').textContent()
  const csv = readFileSync(saved!.slice(saved!.indexOf('/')), 'utf8')
  expect(csv).toContain('\r\nBénéfice brut;400\r\nMarge (%);40,0\r\n')

  const drawn = page.waitForResponse('**/files/documents/*')
  await exportAs('PDF')
  expect((await drawn).headers()['content-type']).toBe('application/pdf')
})

test('"today" is another day after midnight', async () => {
  const page = await signIn(await shop.newPage())
  await page.clock.install({ time: new Date(2027, 0, 31, 23, 30) })
  await page.goto('/reports')
  await page.getByText("Aujourd'hui (31/01/2027)").waitFor()
  await page.clock.fastForward('30:00')
  await page.getByText("Aujourd'hui (01/02/2027)").waitFor()
})

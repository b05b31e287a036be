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

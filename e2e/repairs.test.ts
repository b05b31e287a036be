import type { Page } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { openShop } from './browser'
import { scan } from './scan'
import { signIn } from './signIn'
import { withDatabase } from './till'

const shop = openShop()

let page: Page

beforeAll(async () => {
  page = await signIn(await shop.newPage())
  withDatabase(shop.till, db =>
    db.exec(`
      insert into products (id, name, sku, barcode, cost_price, tax_rate_id)
      select 1, 'Écran A12', 'E12', '3400930000011', 9000, id from tax_rates where rate = 18;
      insert into product_prices (product_id, price_type_id, price) values (1, 1, 12712);
      insert into stock (product_id, quantity) values (1, 3);
      insert into customers (code, name, phone) values ('A', 'Awa Touré', '0102030405'), ('B', 'Binta Sy', null);
      insert into cash_registers (user_id, opening_amount, status) values (1, 1000, 'open')`),
  )
})

test('a device is taken in, repaired with a part, found by its slip and handed back', async () => {
  await page.goto('/repairs')
  await page.getByTestId('repair-new').click()
  await page.getByTestId('repair-save').click()
  await page.getByText('Décrivez la panne').waitFor()
  for (const [name, phone] of [
    ['Awa Touré', '0102030405'],
    ['Binta Sy', ''],
  ] as const) {
    await page.getByTestId('repair-customer').fill(name)
    await page.getByRole('option', { name }).click()
    await expect.poll(() => page.getByTestId('repair-phone').inputValue()).toBe(phone)
  }
  await page.getByTestId('repair-customer').fill('Awa Touré')
  await page.getByRole('option', { name: 'Awa Touré' }).click()
  await page.getByTestId('repair-customer').fill('Moussa')
  await expect.poll(() => page.getByTestId('repair-phone').inputValue()).toBe('')
  await page.getByTestId('repair-model').fill('Galaxy A12')
  await page.getByTestId('repair-unlock').fill('2580')
  await page.getByTestId('repair-problem').fill('Écran cassé')
  await page.getByTestId('repair-estimate').fill('18000')
  await page.getByTestId('repair-deposit').fill('-45000')
  await page.getByTestId('repair-save').click()
  await page.getByText('Montant invalide').waitFor()
  await page.getByTestId('repair-deposit').fill('5000')
  await page.getByTestId('repair-save').click()

  await page.getByText('enregistré. Remettez le bon de dépôt').waitFor()
  await page.getByTestId('repair-show-code').click()
  await page.getByText('2580').waitFor()
  await scan(page, '3400930000011')
  await expect.poll(() => page.getByTestId('repair-line-price').inputValue()).toBe('15000')
  await page.getByTestId('repair-line-ok').click()
  await page.getByText('Écran A12 : sorti du stock').waitFor()
  await page.getByTestId('repair-status-ready').click()
  await page.getByTestId('repair-dialog-ok').click()
  await page.getByRole('button', { name: 'Plus tard' }).click()

  await page.getByTestId('repair-edit').click()
  await page.getByTestId('repair-phone').fill('0701020304')
  // Meanwhile the workshop writes down what it has done.
  withDatabase(shop.till, db => db.exec("update repairs set diagnosis = 'Dalle changée'"))
  await page.getByTestId('repair-save').click()
  await page.getByText('Fiche enregistrée').waitFor()
  await page.getByText('Dalle changée').waitFor()

  await page.goto('/repairs')
  const [reference] = withDatabase(shop.till, db => db.prepare('select reference from repairs').pluck().all())
  await page.getByTestId('repair-tab-toCollect').waitFor()
  await page.getByTestId('repair-search').fill((reference as string).toLowerCase())
  await page.keyboard.press('Enter')
  await page.getByTestId('repair-deliver').waitFor()
  await page.goBack()
  // Pressed twice, it opens one page.
  await page.getByTestId('repair-search').focus()
  await page.keyboard.press('Enter')
  await page.keyboard.press('Enter')
  await page.getByTestId('repair-deliver').waitFor()
  await page.goBack()
  await page.getByTestId('repair-search').fill('')
  await scan(page, reference as string)
  await page.getByTestId('repair-deliver').click()
  await page.getByRole('dialog').getByText('Prix estimé').waitFor()
  await page.getByTestId('repair-deliver-paid').fill('4000')
  await page.getByTestId('repair-deliver-confirm').click()
  const refusal = page.getByText('Reste à payer : choisissez un client enregistré pour le crédit')
  await refusal.waitFor()
  await page.getByTestId('repair-deliver-paid').fill('20000')
  await page.getByText('Monnaie à rendre : 10 000 FCFA').waitFor()
  expect(await refusal.count()).toBe(0)
  await page.getByTestId('repair-deliver-confirm').click()
  await page.getByText('La vente est enregistrée dans la caisse.').waitFor()
  await page.getByRole('button', { name: 'Fermer' }).click()
  await page.getByText('Vente enregistrée en caisse').waitFor()
  const kept = withDatabase(shop.till, db =>
    db.prepare('select total, change_amount, (select quantity from stock) from sales').raw().all(),
  )
  expect(kept).toEqual([[15_000, 10_000, 2]])
})

test('a repair that was only estimated is billed when the device goes back, less what the shop owes', async () => {
  withDatabase(shop.till, db =>
    db.exec(`update customers set credit_balance = 4000 where code = 'B';
      insert into repairs (id, customer_id, reference, problem, estimated_price, deposit_amount, status)
      select 9, id, 'REP-2020-0009', 'Écran', 15000, 5000, 'ready' from customers where code = 'B'`),
  )
  await page.goto('/repairs/9')
  await page.getByText('Reste à payer (estimé)').waitFor()
  await page.getByTestId('repair-deliver').click()
  await page.getByTestId('repair-bill-estimate').click()
  await expect.poll(() => page.getByTestId('repair-deliver-paid').inputValue()).toBe('6000')
  // The customer counts out cash, and pays by telephone after all.
  await page.getByTestId('repair-deliver-paid').fill('20000')
  await page.getByText('Monnaie à rendre : 14 000 FCFA').waitFor()
  await page.getByLabel('Paiement').click()
  await page.getByRole('option', { name: 'Orange Money' }).click()
  await expect.poll(() => page.getByTestId('repair-deliver-paid').inputValue()).toBe('6000')
  await page.getByTestId('repair-deliver-confirm').click()
  await page.getByText('La vente est enregistrée dans la caisse.').waitFor()
})

import type { Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { openShop } from './browser'
import { linkOf } from './linkOf'
import { pressTwice } from './pressTwice'
import { scan } from './scan'
import { signIn } from './signIn'
import { withDatabase } from './till'

const shop = openShop()
const count = (table: string) =>
  withDatabase(shop.till, db => db.prepare(`select count(*) from ${table}`).pluck().get() as number)

test('a customer is added, insured and reached, and pays a part of what is owed', async () => {
  const page = await signIn(await shop.newPage(), '/customers')
  await page.context().route('https://wa.me/**', route => route.fulfill({ body: 'WhatsApp' }))
  await page.getByRole('button', { name: 'Ajouter un client' }).click()
  await page.getByTestId('customer-name').fill('Awa Koné')
  await pressTwice(page.getByTestId('customer-save'))
  await page.getByText('1 client', { exact: true }).waitFor()

  await page.getByRole('button', { name: 'Nouveau client' }).click()
  await page.getByTestId('customer-name').fill('Koné Awa')
  await pressTwice(page.getByTestId('customer-save'))
  await page.getByRole('button', { name: 'Choisir Awa Koné (CLI0002)' }).click()
  await page.getByRole('button', { name: 'Quitter', exact: true }).press('Enter')
  await page.getByTestId('add-contract').waitFor()
  await page.getByRole('button', { name: 'Retour', exact: true }).click()

  await page.getByRole('button', { name: 'Modifier Awa Koné' }).click()
  await page.getByTestId('add-contract').click()
  await page.getByTestId(/^contract-insurer-/).click()
  await page.getByRole('option', { name: 'MUGEF-CI (70 %)' }).click()
  await page.getByTestId('contract-member').fill('M-881')
  await pressTwice(page.getByTestId('contract-save'))
  await page.getByText('MUGEF-CI 70 %').waitFor()
  expect([count('customers'), count('patient_insurances')]).toEqual([2, 1])

  // Whoever types a number fast is no scanner.
  await page.getByLabel('Autre téléphone').focus()
  await scan(page, '0504030201', 80, 'Tab')
  await expect.poll(() => page.getByLabel('Autre téléphone').inputValue()).toBe('0504030201')

  // What is kept from within the form isn't undone by saving the form.
  await page.getByLabel('Ville / commune').fill('Bouaké')
  await page.getByTestId('statement-whatsapp').click()
  await page.getByTestId('whatsapp-phone').fill('07 08 09 10 11')
  await Promise.all([page.waitForEvent('popup'), page.getByTestId('whatsapp-open').click()])
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await expect.poll(() => page.getByLabel('Ville / commune').inputValue()).toBe('Bouaké')
  await page.getByTestId('customer-save').click()
  await page.getByText('07 08 09 10 11').waitFor()

  withDatabase(shop.till, db => {
    db.exec(`
      insert into cash_registers (user_id, status, opening_amount) values (1, 'open', 0);
      insert into sales (reference, customer_id, user_id, price_type_id, total, due_amount, status)
      values ('TKT1', 2, 1, 1, 12500, 12500, 'completed');
      update customers set credit_balance = -12500 where id = 2`)
  })
  await page.goto('/credits')
  await page.getByRole('button', { name: 'Encaisser' }).click()
  await page.getByTestId('credit-amount').fill('2.500')
  await pressTwice(page.getByTestId('credit-save'))
  await page.getByText(/^Payé: 2\s500 FCFA$/).waitFor()
  expect(count('payments')).toBe(1)
})

test('what was counted out for a credit is no longer taken whole once a colleague has taken a part of it', async () => {
  const page = await signIn(await shop.newPage(), '/credits')
  const colleague = await shop.newPage()
  const link = await linkOf(colleague)
  await signIn(colleague, '/credits')
  const amount = (on: Page) => on.getByTestId('credit-amount')
  for (const on of [page, colleague]) await on.getByRole('button', { name: 'Encaisser' }).click()
  await expect.poll(() => amount(page).inputValue()).toBe('10000')
  await amount(colleague).fill('4000')
  link.isDeaf = true
  await colleague.getByTestId('credit-save').click()
  await page
    .getByRole('dialog')
    .getByText(/^6.000/)
    .waitFor()
  await page.getByTestId('credit-save').click()
  await page.getByText('Le montant dépasse le reste à payer').waitFor()
  link.hangUp()
  await colleague.getByText(/Paiement de 4\s000 FCFA enregistré/).waitFor()
  expect(count('payments')).toBe(2)

  // It was another customer's money.
  await colleague.goto('/sales/1')
  await colleague.getByRole('button', { name: 'Annuler ce paiement' }).last().click()
  await colleague.getByRole('button', { name: 'Annuler le paiement' }).click()
  await page
    .getByRole('dialog')
    .getByText(/^10.000/)
    .waitFor()
  expect(await amount(page).inputValue()).toBe('10000')
  for (const on of [page, colleague]) await on.close()
})

test('an insured sale is billed to the insurer, and what the patient left is a credit', async () => {
  const page = await signIn(await shop.newPage(), '/insurance')
  await page.getByText('Rien à facturer').waitFor()
  withDatabase(shop.till, db => {
    db.exec(`
      insert into products (id, name, sku, barcode, track_stock) values (1, 'Sirop', 'S', '3400930000007', 0);
      insert into product_prices (product_id, price_type_id, price) values (1, 1, 9000);
      insert into medicines (product_id, reimbursable) values (1, 1);
      insert into customers (id, code, name, phone) values (50, 'CLI0050', 'Yao', '01 02 03 04 05');
      insert into patient_insurances (customer_id, insurer_id, member_number) values (50, 1, 'C-1')`)
  })
  async function insureYao() {
    await page.getByText('Panier vide').waitFor()
    await scan(page, '3400930000007')
    await page.getByRole('button', { name: 'Client comptoir' }).press('Enter')
    await page.getByText('CLI0050').waitFor()
    await scan(page, '0102030405', 80)
    await page.getByTestId('cart-insurance').click()
  }
  await page.goto('/pos')
  await insureYao()
  await page.getByTestId('coverage-save').click()
  await page.getByText('Saisissez le numéro de bon CMU.').waitFor()
  await page.keyboard.type('B12')
  await scan(page, '3400930000007')
  await page.getByText('Code scanné ignoré').waitFor()
  const contract = page.getByTestId(/^coverage-contract/).getByRole('checkbox')
  await contract.click()
  await contract.press('Enter')
  await contract.click()
  await page.getByTestId(/^coverage-voucher/).press('Enter')
  await page.getByText(/Payer 2.700/).waitFor()
  await page.getByRole('button', { name: 'Pause', exact: true }).click()
  await page.getByRole('button', { name: 'En pause' }).click()
  await page
    .getByRole('dialog')
    .getByText(/^2.700/)
    .waitFor()
  await page.getByRole('button', { name: 'Reprendre', exact: true }).click()
  await page.getByText(/Payer 2.700/).click()
  await page.getByTestId('checkout').waitFor()
  // Awa takes on what Yao, who is insured, can't pay.
  await page.getByRole('button', { name: 'Changer', exact: true }).press('Enter')
  await page.getByText('CLI0002').waitFor()
  await page.getByTestId('customer-search').fill('Koné')
  await page.getByTestId('customer-search').press('Enter')
  await pressTwice(page.getByRole('button', { name: 'Pour Yao', exact: true }))
  await page.getByText(/Awa Koné · patient : Yao · total 9.000 FCFA, assurance 6.300 FCFA/).waitFor()
  // A colleague corrects the contract meanwhile.
  withDatabase(shop.till, db => db.exec('update patient_insurances set rate = 60, year_ceiling = 5400'))
  async function sellOnCredit(asked: RegExp) {
    await page.getByTestId('pay-validate').click()
    await page.getByText(asked).waitFor()
    await page.getByTestId('confirm-credit').click()
  }
  await sellOnCredit(/Crédit de 2.700 FCFA pour Awa Koné/)
  await page.getByText(/total 9.000 FCFA, assurance 5.400 FCFA/).waitFor()
  await sellOnCredit(/Crédit de 3.600 FCFA pour Awa Koné/)
  await page.getByText(/^Assurance 5.400 FCFA · patient 3.600 FCFA$/).waitFor()

  // Yao's next sale is his alone, and he is told why.
  await page.waitForTimeout(400)
  await page.keyboard.press('Enter')
  await insureYao()
  await page.getByText('plafond annuel atteint').waitFor()
  await page.getByTestId(/^coverage-voucher/).fill('B13')
  await page.getByTestId('coverage-save').click()
  await page.getByText(/^Part assurance 0 FCFA \(plafond atteint\)$/).waitFor()

  await page.goto('/credits')
  await page.getByText(/^sur 9.000 FCFA$/).waitFor()
  await page.goto('/insurance')
  await pressTwice(page.getByRole('button', { name: 'Créer le bordereau' }))
  await page.getByTestId('bill-1').click()
  await page.getByText(/bon B12/).waitFor()
  await page.getByTestId('bill-send').click()
  await page.getByTestId('bill-sent').click()
  await page.getByText('Envoyé', { exact: true }).waitFor()
  await page.reload()
  await page.getByTestId('reject-1').click()
  await page.getByText(/^Yao · bon B12 · TKT/).waitFor()
  await page.getByTestId('reject-reason').fill('Bon périmé')
  await page.getByTestId('reject-save').click()
  await pressTwice(page.getByTestId('take-back-1'))
  await page.getByText(/Awa Koné doit 5.400 FCFA de moins/).waitFor()
  await pressTwice(page.getByTestId('take-back'))
  await page.getByTestId('take-back-1').waitFor({ state: 'detached' })
  await page.getByTestId('bill-pay').click()
  await pressTwice(page.getByTestId('bill-payment-save'))
  await page.getByText('Réglé', { exact: true }).waitFor()
  await pressTwice(page.getByTestId('revoke-1'))
  await page.getByText(/devra de nouveau 5.400 FCFA/).waitFor()
  await pressTwice(page.getByTestId('revoke'))
  await page.getByText('Envoyé', { exact: true }).waitFor()
  expect([count('insurer_bills'), count('insurer_payments')]).toEqual([1, 1])
})

test('change that was counted out stays so until the cashier hears that a colleague has spent the credit note', async () => {
  const page = await signIn(await shop.newPage(), '/pos')
  const colleague = await signIn(await shop.newPage(), '/pos')
  withDatabase(shop.till, db =>
    db.exec(
      "insert into customers (code, name, phone, credit_balance) values ('CLI0060', 'Binta', '07 07 07 07 07', 2000)",
    ),
  )
  async function pay(on: Page) {
    await on.bringToFront()
    await scan(on, '3400930000007')
    await on.getByRole('button', { name: 'Client comptoir' }).press('Enter')
    await on.getByText('CLI0060').waitFor()
    await scan(on, '0707070707', 80)
    await on.getByText(/^Payer 9.000/).click()
    await on.getByText(/avoir 2.000 FCFA/).waitFor()
    await on.keyboard.type('10000')
    await on.getByText(/^3.000/).waitFor()
  }
  for (const on of [page, colleague]) await pay(on)
  await colleague.keyboard.press('Enter')
  await colleague.getByText('Vente enregistrée').waitFor()
  await page.bringToFront()
  await page.keyboard.press('Enter')
  await page.getByText("L'avoir du client a changé : vérifiez le montant à payer.").waitFor()
  await page.getByText(/^1.000/).waitFor()
  await page.keyboard.press('Enter')
  await page.getByText('Vente enregistrée').waitFor()
})

test('a long list is found again where it was', async () => {
  const page = await signIn(await shop.newPage(), '/credits')
  withDatabase(shop.till, db => {
    db.exec(`with recursive n(i) as (select 110 union all select i + 1 from n where i < 160)
      insert into customers (code, name) select 'L' || i, 'A ' || i from n`)
  })
  await page.goto('/customers')
  const first = page.getByText('A 110')
  await first.waitFor()
  await page.mouse.move(640, 500)
  await page.mouse.wheel(0, 2000)
  await first.waitFor({ state: 'detached' })
  await page.getByRole('button', { name: 'Modifier A 140' }).click()
  await page.getByText('Coordonnées').waitFor()
  await page.goBack()
  await page.locator('[aria-label="Modifier A 140"]:focus').waitFor()
  expect(await first.count()).toBe(0)
})

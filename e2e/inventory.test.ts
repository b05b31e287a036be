import { afterAll, expect, test } from 'vitest'
import { expectSoundBooks } from './books'
import { openShop } from './browser'
import { scan } from './scan'
import { signIn } from './signIn'
import { withDatabase } from './till'
import { typeByHand } from './typeByHand'

const shop = openShop()
afterAll(() => expectSoundBooks(shop.till))

const openInventories = async () => signIn(await shop.newPage(), '/inventory')

test('an inventory counted on two tills, corrects the stock', async () => {
  const page = await openInventories()
  withDatabase(shop.till, db => {
    for (const [id, name, quantity] of [
      [1, 'Doliprane', 10],
      [2, 'Camomille', 4.5],
      [3, 'Sirop', 3],
      [4, 'Vitamine C', 8],
    ]) {
      db.prepare('insert into products (id, name, sku, barcode) values (?, ?, ?, ?)').run(
        id,
        name,
        `ART${id}`,
        `340093000000${id}`,
      )
      db.prepare('insert into stock (product_id, quantity) values (?, ?)').run(id, quantity)
    }
  })

  await page.getByRole('button', { name: 'Nouvel inventaire' }).first().click()
  await page.keyboard.type('Inventaire mensuel')
  await page.keyboard.press('Enter')
  const colleague = await openInventories()
  await colleague.getByText('Inventaire mensuel').click()
  await colleague.getByText("Démarrez l'inventaire").waitFor()
  await page.getByRole('button', { name: 'Démarrer' }).click()
  await page.getByText('Attendu: 10').waitFor()
  await colleague.getByText('Attendu: 10').waitFor()

  // Whoever counts a shelf waits for no dialog.
  for (const [index, count] of ['7', '4,25', '5'].entries()) {
    await scan(page, `340093000000${index + 1}`)
    await page.keyboard.type(count)
  }
  await expect.poll(() => page.getByRole('dialog', { name: 'Sirop' }).getByRole('textbox').inputValue()).toBe('5')
  await page.keyboard.press('Enter')
  await page.getByText('75.0% complété').waitFor()
  for (const count of ['Attendu: 10 • Compté: 7', 'Attendu: 4,5 • Compté: 4,25', 'Attendu: 3 • Compté: 5']) {
    await colleague.getByText(count).waitFor()
  }

  // One is gone, and there are still as many.
  await colleague.goto('/products/3/edit')
  await colleague.getByLabel('Prix Détail').fill('500')
  await colleague.getByLabel('Quantité en stock').fill('2')
  await colleague.getByRole('button', { name: 'Enregistrer les modifications' }).click()
  await scan(page, '3400930000003')
  const expected = page.getByRole('dialog').getByText('Attendu')
  const countAgain = async () => {
    await page.getByLabel('Quantité comptée').fill('5')
    return expected.innerText()
  }
  await expect.poll(countAgain).toBe('Attendu: 2')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Remplacer par 5' }).click()
  await page.getByText('Attendu: 2 • Compté: 5').waitFor()

  // Three had come that morning, and their bill is entered only now.
  await colleague.goto('/purchases/new')
  await colleague.getByText('Recherchez ou scannez les articles reçus.').waitFor()
  await scan(colleague, '3400930000003')
  await colleague.getByLabel('Quantité').fill('3')
  await colleague.getByLabel("Prix d'achat", { exact: true }).fill('300')
  await colleague.getByTestId('purchase-save').click()
  await colleague.getByText('Sirop : 3 de plus au comptage, 3 reçus').waitFor()
  await colleague.getByTestId('purchase-were-counted').click()
  await colleague.getByText('Articles reçus (1)').waitFor()
  await page.getByText('Attendu: 5 • Compté: 5').waitFor()

  await scan(page, '3400930000004')
  await typeByHand(page, '80')
  await page.keyboard.press('Enter')
  await page.getByText('Attendu: 8 • Compté: 80').waitFor()
  await page.getByRole('button', { name: 'Terminer' }).click()
  await page.getByText('Vitamine C : 80 comptés, 8 attendus').waitFor()
  await page.getByRole('dialog').getByRole('button', { name: 'Annuler' }).click()
  await scan(page, '3400930000004')
  await typeByHand(page, '8')
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: 'Remplacer par 8', exact: true }).click()
  await page.getByText('Attendu: 8 • Compté: 8', { exact: true }).waitFor()

  await page.getByRole('button', { name: 'Terminer' }).click()
  await page.getByRole('button', { name: 'Ajuster', exact: true }).click()
  await page.getByRole('button', { name: 'Terminer' }).waitFor({ state: 'detached' })
  const stock = withDatabase(shop.till, db =>
    db.prepare('select quantity from stock order by product_id').pluck().all(),
  )
  expect(stock).toEqual([7, 4.25, 5, 8])
})

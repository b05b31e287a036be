import { expect, test } from 'vitest'
import { openShop } from './browser'
import { addCashier, cashier, signIn } from './signIn'

const shop = openShop()

const openAsOwner = async () => signIn(await shop.newPage(), '/settings')

test('a ticket prefix and a threshold are checked, stored and shown', async () => {
  const page = await openAsOwner()
  const field = page.getByRole('dialog').getByRole('textbox')
  const save = page.getByRole('button', { name: 'Enregistrer' })

  await page.getByText('Préfixe des numéros de ticket').click()
  await field.fill('')
  await save.click()
  await page.getByText('Le préfixe est requis').waitFor()
  await field.pressSequentially('é-ph7 cocody')
  await expect.poll(() => field.inputValue()).toBe('PH7COC')
  await page.getByText(/^Aperçu : PH7COC\d{6}0001$/).waitFor()
  await page.keyboard.press('Enter')
  await page.getByText('Préfixe enregistré').waitFor()

  await page.getByText("Seuil d'alerte par défaut").click()
  await field.pressSequentially('0025')
  await save.click()
  await page.getByText('Seuil enregistré').waitFor()

  await page.getByText('Imprimer le ticket après chaque vente').click()
  await page.getByRole('switch', { checked: false }).waitFor()
  await page.reload()
  for (const text of ['PH7COC', '25 unités']) await page.getByText(text, { exact: true }).waitFor()
  await page.getByRole('switch', { checked: false }).waitFor()
})

test('a chosen look holds at once, and on a page that is open elsewhere', async () => {
  const other = await shop.newPage()
  await other.goto('/pin-login')
  const page = await openAsOwner()
  await page.emulateMedia({ reducedMotion: 'reduce' })
  const choose = (name: RegExp) => page.getByRole('main').getByRole('button', { name }).click()
  await choose(/^Apparence/)
  await choose(/^Sombre/)
  await choose(/^Souris/)
  await choose(/^Dock/)
  await page.getByRole('slider', { name: 'Taille des icônes' }).press('End')
  await page.getByText('72 px').first().waitFor()
  for (const open of [page, other]) await open.locator('html[data-theme=dark][data-density=pointer]').waitFor()

  // The dock stays from page to page, and covers none of them.
  const dock = await page.getByRole('navigation', { name: 'Menu' }).elementHandle()
  await page.getByRole('button', { name: 'Clients', exact: true }).click()
  await page.getByRole('heading', { name: 'Clients' }).waitFor()
  const end = await page.getByRole('main').evaluate(main => main.getBoundingClientRect().bottom)
  expect(await dock!.evaluate(dock => dock.isConnected && dock.getBoundingClientRect().top)).toBeGreaterThanOrEqual(end)

  await page.getByRole('button', { name: 'Paramètres', exact: true }).click()
  await choose(/^Apparence/)
  await choose(/^Barre latérale/)
  expect(await page.getByRole('slider').count()).toBe(0)
})

test('whoever may not change the shop changes the look alone', async () => {
  const page = await shop.newPage()
  await page.goto('/login')
  addCashier(shop.till)
  await signIn(page, '/settings', cashier)
  await page.getByRole('heading', { name: 'Apparence' }).waitFor()
  expect(await page.getByRole('navigation', { name: 'Sections' }).getByRole('button').allInnerTexts()).toEqual([
    'Apparence',
    'À propos',
  ])
})

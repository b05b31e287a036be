import { mkdirSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import type { BrowserContextOptions, Page } from 'playwright-core'
import { expect, test } from 'vitest'
import { testFolder } from '../src/app/host/testFolder'
import { openShop } from './browser'
import { signIn } from './signIn'
import { startTill } from './till'

const shop = openShop()

const openShell = async (options?: BrowserContextOptions) => signIn(await shop.newPage(options), '/settings')

const menuEntry = (page: Page) =>
  page.getByRole('navigation', { name: 'Menu' }).getByRole('button', { name: 'Paramètres' })
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true })

test('the navigation follows the window until the user folds or unfolds it', async () => {
  const page = await openShell()
  await button(page, 'Replier le menu').waitFor()
  await page.setViewportSize({ width: 999, height: 800 })
  await button(page, 'Déplier le menu').click()
  await button(page, 'Replier le menu').waitFor()

  await page.setViewportSize({ width: 1280, height: 470 })
  await button(page, 'Menu').click()
  await menuEntry(page).waitFor()
  await page.keyboard.press('Escape')
  await menuEntry(page).waitFor({ state: 'detached' })
  expect(await button(page, 'Menu').evaluate(menu => menu === document.activeElement)).toBe(true)
})

test('a page opened on top leads back to the one below as it was left, also after a reload', async () => {
  const page = await openShell()
  const section = page.getByRole('navigation', { name: 'Sections' }).getByRole('button', { name: 'Apparence' })
  await section.click()
  await page.getByText('Planche de composants').click()
  await page.waitForURL('**/design')
  await page.goBack()
  expect(await section.getAttribute('aria-current')).toBe('true')

  await page.getByText('Planche de composants').click()
  await page.waitForURL('**/design')
  await page.reload()
  await page.goBack()
  await section.waitFor()
})

test('Enter held down presses one button', async () => {
  const page = await openShell()
  await button(page, 'Se déconnecter').focus()
  for (let repeat = 0; repeat < 4; repeat++) await page.keyboard.down('Enter')
  await page.waitForTimeout(300)
  await page.getByRole('dialog', { name: 'Déconnexion' }).waitFor({ timeout: 1000 })
})

test('an address without a page leads back to where work goes on', async () => {
  const page = await openShell()
  await page.goto('/suppliers')
  await page.getByText('Page non trouvée').waitFor()
  await page.getByText('/suppliers', { exact: true }).waitFor()
  await button(page, "Retour à l'accueil").click()
  await menuEntry(page).waitFor()
})

test('a screen that fails leaves the menu to go on with', async () => {
  const page = await shop.newPage()
  await page.route('**/UsersScreen*.js', route => route.abort())
  await signIn(page, '/users')
  await page.getByText('Cette page n’a pas pu s’afficher').waitFor()
  await menuEntry(page).click()
  await page.waitForURL('**/settings')
  await page.unroute('**/UsersScreen*.js')
  await page.goto('/users')
  await page.getByRole('heading', { name: 'Utilisateurs' }).waitFor()
})

test('the first picture already has the theme of the device', async () => {
  const page = await openShell({ colorScheme: 'dark' })
  await page.getByRole('button', { name: 'Apparence' }).click()
  await page.getByRole('button', { name: 'Système' }).click()
  await page.locator('html[data-theme=dark]').waitFor()
  await page.route('**/assets/*.js', route => route.abort())
  await page.reload()
  await page.locator('html[data-theme=dark]').waitFor()
})

test('data that can’t be opened are named, and tried again', async () => {
  const data = testFolder()
  const file = join(data, 'documents', 'korvalo.db')
  mkdirSync(join(data, 'documents'))
  writeFileSync(file, 'not a database'.repeat(100))
  const till = await startTill({ KORVALO_DATA: data })
  const page = await shop.newPage({ baseURL: till.address })
  await page.goto('/')
  await page.getByText('Korvalo n’a pas pu s’ouvrir').waitFor()
  await page.getByText('Le fichier des données, korvalo.db, est endommagé.').waitFor()
  rmSync(file)
  await button(page, 'Réessayer').click()
  await page.waitForURL('**/login')
  await till.stop()
})

test('a host that goes away and comes back is waited for', async () => {
  const data = testFolder()
  const till = await startTill({ KORVALO_DATA: data })
  const page = await shop.newPage({ baseURL: till.address })
  await signIn(page)
  await till.stop()
  await page.getByText('La caisse ne répond plus').waitFor()
  const again = await startTill({ KORVALO_DATA: data, KORVALO_PORT: String(till.port) })
  await page.waitForURL('**/login')
  expect(await page.getByTestId('link-lost').count()).toBe(0)
  await again.stop()
})

test('a host that hangs is said to be away, and finishes its work when it goes on', async () => {
  const till = await startTill()
  const page = await signIn(await shop.newPage({ baseURL: till.address }), '/settings')
  await page.getByText('Préfixe des numéros de ticket').click()
  await page.keyboard.type('AB')
  till.process.kill('SIGSTOP')
  await page.keyboard.press('Enter')
  await page.getByText('La caisse ne répond plus').waitFor()
  till.process.kill('SIGCONT')
  await page.getByText('Préfixe enregistré').waitFor()
  await page.getByTestId('link-lost').waitFor({ state: 'detached' })
  await till.stop()
})

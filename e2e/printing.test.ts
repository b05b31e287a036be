import { rmSync } from 'node:fs'
import { afterAll, expect, test } from 'vitest'
import { encodePng } from '../src/printing/host/png'
import { testCups } from '../src/printing/host/testCups'
import { testPrinter } from '../src/printing/host/testPrinter'
import { linesOnPaper } from '../src/printing/testPaper'
import { openShop } from './browser'
import { pressTwice } from './pressTwice'
import { scan } from './scan'
import { signIn } from './signIn'
import { newDataFolder, withDatabase } from './till'

const folder = newDataFolder()
afterAll(() => rmSync(folder, { recursive: true }))
const cups = testCups(folder)
const shop = openShop({ PATH: cups.path })

test('a printer is added, tried by a hasty hand, made the usual one and taken away', async () => {
  const { port, jobs } = await testPrinter()
  const page = await signIn(await shop.newPage(), '/printers')
  await page.getByRole('button', { name: 'Ajouter une imprimante' }).click()
  const save = page.getByRole('button', { name: 'Enregistrer' })
  await save.click()
  for (const fault of ['Nom requis', 'IP requise']) await page.getByText(fault).waitFor()
  await page.getByLabel("Nom de l'imprimante").fill('Comptoir')
  await page.getByLabel('Adresse IP').fill('127.0.0.1')
  await page.getByLabel('Port').fill(String(port))
  await page.getByRole('button', { name: 'Tester la connexion' }).click()
  await page.getByText('Connexion réussie !').waitFor()
  await pressTwice(save)
  await page.getByText('1 imprimante', { exact: true }).waitFor()

  await pressTwice(page.getByRole('button', { name: "Test d'impression" }))
  await page.getByText('Impression reussie').waitFor()
  const areTickets = () => jobs.map(job => linesOnPaper(job).includes('Note: Ticket de test - Korvalo'))
  await expect.poll(areTickets).toEqual([false, true])

  const choose = async (name: string) => {
    await page.getByRole('button', { name: "Plus d'actions" }).click()
    await page.getByRole('menuitem', { name }).click()
  }
  await choose('Par défaut')
  await page.getByText('Comptoir définie par défaut').waitFor()
  await choose('Modifier')
  await page.getByText('USB', { exact: true }).click()
  await expect.poll(() => page.getByTestId('windows-printer-field').inputValue()).toBe('Ticket')
  await pressTwice(page.getByRole('button', { name: 'Imprimer un test' }))
  await page.getByText('Ticket de test envoyé à Ticket').waitFor()
  expect(linesOnPaper(cups.read('Ticket'))).toContain('Note: Ticket de test - Korvalo')
  await save.click()
  await page.getByText('USB (Windows)').waitFor()
  await choose('Supprimer')
  await page.getByText('Voulez-vous supprimer "Comptoir" ?').waitFor()
  await page.getByRole('button', { name: 'Supprimer' }).click()
  await page.getByText('Aucune imprimante configurée').waitFor()
})

test('products without a code get one, and their labels are drawn', async () => {
  const page = await signIn(await shop.newPage())
  const id = withDatabase(shop.till, db => {
    const insert = `insert into products (name, sku, cost_price, tax_rate_id)
      select 'Gaze stérile', 'GAZE-1', 100, id from tax_rates where rate = 18`
    return db.prepare(insert).run().lastInsertRowid
  })
  await page.goto(`/products/labels?ids=${id}&qty=30`)
  await page.getByText('0 étiquette(s) · 0 page(s) A4').waitFor()
  await page.getByRole('button', { name: 'Générer les codes manquants' }).click()
  await page.getByText('1 code(s)-barres interne(s) créé(s)').waitFor()
  await page.getByText('30 étiquette(s) · 2 page(s) A4').waitFor()
  await page.getByText(/^2000000000015 {2}· {2}153 FCFA$/).waitFor()
  await scan(page, 'GAZE-1')
  await page.getByText('31 étiquette(s) · 2 page(s) A4').waitFor()
  await pressTwice(page.getByRole('button', { name: 'Une étiquette de plus pour Gaze stérile' }))
  await page.getByText('33 étiquette(s) · 2 page(s) A4').waitFor()

  const drawn = page.waitForResponse('**/files/documents/*')
  await page.getByRole('button', { name: 'Aperçu et impression' }).click()
  expect((await drawn).headers()['content-type']).toBe('application/pdf')
  await page.locator('iframe[title=Etiquettes]').waitFor({ state: 'attached' })
  // What the print dialog saves it as.
  await page.waitForFunction(() => document.title === 'Etiquettes')
  await page.close()
})

test('a logo is chosen, saved and printed, the white of its transparent dots too', async () => {
  const { port, jobs } = await testPrinter()
  const page = await signIn(await shop.newPage(), '/settings')
  await page.getByRole('button', { name: 'Impression' }).click()
  await page.getByRole('button', { name: 'Logo et en-tête du ticket' }).click()
  const bytes = Uint8Array.from({ length: 100 * 50 * 4 }, (_, at) => (at % 4 < 3 ? 255 : 0))
  const buffer = encodePng({ width: 100, height: 50, channels: 4, bytes })
  const choose = async () => {
    const chooser = page.waitForEvent('filechooser')
    await page.getByRole('button', { name: 'Galerie' }).click()
    await (await chooser).setFiles({ name: 'logo.png', mimeType: 'image/png', buffer })
    await page.getByText('Logo traité: 300x150px').waitFor()
  }
  await page.evaluate(withoutGraphicsCard)
  await choose()
  page.once('dialog', dialog => dialog.accept())
  await page.reload()
  await choose()
  await page.getByLabel("Nom de l'entreprise").fill('Pharmacie du Plateau')
  await page.getByLabel('Téléphone').fill('27 20')
  await page.getByRole('button', { name: 'Retour', exact: true }).click()
  await page.getByText('Vos modifications seront perdues.').waitFor()
  await page.keyboard.press('Escape')
  await page.evaluate(goBackSlowly)
  await pressTwice(page.getByRole('button', { name: 'Enregistrer' }))
  await page.getByText('Configuration sauvegardée').waitFor()
  await page.waitForURL('**/settings')

  await page.goto('/printers')
  await pressTwice(page.getByRole('button', { name: 'Ajouter', exact: true }))
  await page.keyboard.type('Comptoir')
  await page.getByLabel('Adresse IP').fill('127.0.0.1')
  await page.getByLabel('Port').fill(String(port))
  await page.keyboard.press('Enter')
  await page.getByRole('button', { name: "Test d'impression" }).click()
  await page.getByText('Impression reussie').waitFor()
  await expect.poll(() => jobs).toHaveLength(1)
  expect(linesOnPaper(jobs[0]!).slice(0, 2)).toEqual(['[300 x 168]', 'Tel: 27 20'])
  expect(jobs[0]!.subarray(20, 900).every(byte => byte === 0)).toBe(true)
})

/** As on a busy tablet. */
function goBackSlowly(): void {
  const { go } = history
  history.go = delta => void setTimeout(() => go.call(history, delta), 200)
}

function withoutGraphicsCard(): void {
  const { getContext } = OffscreenCanvas.prototype
  OffscreenCanvas.prototype.getContext = function (this: OffscreenCanvas, kind: string) {
    return kind === 'webgl' ? null : getContext.call(this, '2d')
  } as typeof getContext
}

import type { Page } from 'playwright-core'
import { type Figure, measureBoth, typeInSearch } from './measureTill'
import { median } from './median'

const longCart = 100
const aboutKeys = { goal: 8, slowGoal: 50 }
const aboutPayment = { goal: 50, slowGoal: 100 }

/** The selling screen, with an open till: keys, scans, a long cart, and payments. */
export async function measureCounter(page: Page, barcodes: string[]): Promise<Figure[]> {
  await page.goto('/pos')
  const search = page.getByPlaceholder('Nom, molécule (DCI) ou code-barres')
  await search.waitFor()
  await page.evaluate(() => window.drawnAfter(() => {}, 1500))
  const scanFew = () => scanArticles(page, barcodes.slice(0, 12))
  const figures = [
    await measureBoth(page, 'key typed in the till’s search, drawn', aboutKeys, () => typeInSearch(search, 300)),
    await measureBoth(page, 'scan in the cart, drawn', aboutKeys, scanFew),
  ]
  await scanArticles(page, barcodes.slice(0, longCart))
  figures.push(await measureBoth(page, `scan in a cart of ${longCart} lines, drawn`, aboutKeys, scanFew))

  await page.getByRole('button', { name: 'Vider' }).click()
  let confirmation = 0
  const pay = async () => {
    await scanArticles(page, barcodes.slice(0, 10))
    const payment = await press(page, /^Payer/, 'checkout')
    await page.getByRole('button', { name: 'Montant exact' }).click()
    await page.waitForTimeout(500)
    confirmation = await press(page, /^Valider/, 'sale-completed')
    await page.waitForTimeout(500)
    await page.keyboard.press('Escape')
    await page.getByTestId('sale-completed').waitFor({ state: 'detached' })
    return payment
  }
  await pay()
  const payment = await measureBoth(page, '"Payer" to the payment', aboutPayment, () => median(3, pay))
  const validate = async () => {
    await pay()
    return confirmation
  }
  const confirmed = await measureBoth(page, '"Valider" to the confirmation', aboutPayment, () => median(3, validate))
  return [...figures, payment, confirmed]
}

/** Until the dialog that it leads to is drawn. */
async function press(page: Page, name: RegExp, dialog: string): Promise<number> {
  const time = await page.getByRole('button', { name }).evaluate(async (button, dialog) => {
    const start = performance.timeOrigin + performance.now()
    const isShown = window.shownAfter(() => (button as HTMLElement).click(), `[data-testid=${dialog}]`)
    return (await isShown) - start
  }, dialog)
  await page.waitForTimeout(300)
  return time
}

/** From the end of each code until the article stands in the cart. */
function scanArticles(page: Page, codes: string[]): Promise<number> {
  return page.evaluate(async codes => {
    const press = (key: string) => document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true }))
    const times: number[] = []
    for (const code of codes) {
      await new Promise(resolve => setTimeout(resolve, 250))
      for (const digit of code) press(digit)
      let start = 0
      // Shorter than the second for which the article's name is shown.
      const drawn = await window.drawnAfter(() => {
        start = performance.timeOrigin + performance.now()
        press('Enter')
      }, 300)
      times.push(drawn - start)
    }
    return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!
  }, codes)
}

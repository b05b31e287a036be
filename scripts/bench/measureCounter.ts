import type { Page } from 'playwright-core'
import type { Figure } from './measureTill'

/** What a cheap machine takes for the same work. */
const slowness = 6
const longCart = 100

/** The selling screen, with an open till: keys, scans and a long cart, also on a processor slowed six times. */
export async function measureCounter(page: Page, barcodes: string[]): Promise<Figure[]> {
  await page.goto('/pos')
  await page.getByPlaceholder('Nom, molécule (DCI) ou code-barres').waitFor()
  await page.evaluate(() => window.drawnAfter(() => {}, 1500))
  const works: [work: string, measure: () => Promise<number>][] = [
    ['key typed in the till’s search, drawn', () => typeInSearch(page)],
    ['scan in the cart, drawn', () => scanArticles(page, barcodes.slice(0, 12))],
  ]
  const figures = await measured(page, works)
  await scanArticles(page, barcodes.slice(0, longCart))
  const [longFigure] = await measured(page, [
    [`scan in a cart of ${longCart} lines, drawn`, () => scanArticles(page, barcodes.slice(0, 12))],
  ])
  return [...figures, longFigure!]
}

async function measured(page: Page, works: [string, () => Promise<number>][]): Promise<Figure[]> {
  const devtools = await page.context().newCDPSession(page)
  const figures: Figure[] = []
  for (const [work, measure] of works) {
    const time = await measure()
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
    figures.push({ work, goal: 8, time, slow: { goal: 50, time: await measure() } })
    await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  }
  return figures
}

/** Letter by letter, then back. */
function typeInSearch(page: Page): Promise<number> {
  return page.getByPlaceholder('Nom, molécule (DCI) ou code-barres').evaluate(async field => {
    const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set
    const times: number[] = []
    for (const text of ['a', 'am', 'amo', 'amox', 'amoxi', 'amox', 'amo', 'am', 'a', 'd', 'do', 'dol', 'dol 5', '']) {
      let start = 0
      const drawn = await window.drawnAfter(() => {
        start = performance.timeOrigin + performance.now()
        setValue?.call(field, text)
        field.dispatchEvent(new Event('input', { bubbles: true }))
      }, 300)
      times.push(drawn - start)
    }
    return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!
  })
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

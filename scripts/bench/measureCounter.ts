/*
 * Drives the selling screen through typing, scanning and paying, and yields usual, slowed and bare
 * times for each. The steps share one page and one `count`, and what one leaves in the cart or the
 * search is there for the next, so they can't be reordered freely. `drawnFrame` reads marks that
 * `markWork` sets, which is why that is installed before the page first loads.
 */
import type { Page } from 'playwright-core'
import { signIn } from '../../e2e/signIn'
import { bareFrame, drawnFrame, markWork } from './drawnFrame'
import { type Figure, measureBoth, slowed } from './measureTill'
import { median, middle } from './median'
import { say } from './say'

const longCart = 100
const aboutKeys = { goal: 25, slowGoal: 60 }

/** The selling screen, with an open till: keys, scans, a long cart and payments, as the seller waits for them. */
export async function* measureCounter(page: Page, barcodes: string[]): AsyncGenerator<Figure> {
  say('Typing and scanning at the counter')
  await page.addInitScript(markWork)
  await signIn(page, '/pos')
  const search = page.getByPlaceholder('Nom, molécule (DCI) ou code-barres')
  await search.waitFor()
  // The catalogue is being read.
  await page.waitForTimeout(3000)

  let count = 0
  // Goes round the first 12 codes: after `count` is set to 0, the thirteenth scan repeats the
  // first article.
  const scanNext = () => scan(page, barcodes[count++ % 12]!)
  const scanFew = () => median(7, () => drawnFrame(page, scanNext))
  const measureDrawing = async (
    work: string,
    goals: typeof aboutKeys,
    act: () => Promise<unknown>,
    time: () => Promise<number>,
  ) => ({
    ...(await measureBoth(page, work, goals, time)),
    bare: await bareFrame(page, act),
  })

  await search.focus()
  const letters = [...'amoxicill']
  const typeNext = () => page.keyboard.press(letters[count++ % letters.length]!)
  const typeFew = () =>
    median(letters.length, async () => {
      // The word has nine letters. Before the tenth key begins it again the field is emptied,
      // outside the recorded frame.
      if (count % letters.length === 0) await search.fill('')
      return drawnFrame(page, typeNext)
    })
  // An async generator awaits the promise it yields, so the next step starts only once this one is
  // measured.
  yield measureDrawing('key typed in the till’s search', aboutKeys, typeNext, typeFew)
  await search.fill('')
  count = 0
  yield measureDrawing('scan with the cursor in the search', aboutKeys, scanNext, scanFew)
  await search.blur()
  yield measureDrawing('scan with the cursor elsewhere', aboutKeys, scanNext, scanFew)
  // These codes include the 12 that `scanNext` goes round, so the measured scans hit articles
  // scanned before.
  for (const code of barcodes.slice(0, longCart)) await scan(page, code)
  await page.waitForTimeout(1000)
  yield measureDrawing(`scan in a cart of ${longCart} lines`, aboutKeys, scanNext, scanFew)
  await page.getByRole('button', { name: 'Vider' }).click()

  const press = (name: RegExp) => () => page.getByRole('button', { name }).click()
  // The way of measuring is an argument: `drawnFrame` times the real screen up to the awaited
  // element, while `bareFrame` takes no third argument and replays the change in an empty page.
  async function pay(frame: typeof drawnFrame): Promise<[payment: number, confirmation: number]> {
    for (const code of barcodes.slice(0, 10)) await scan(page, code)
    await page.waitForTimeout(1000)
    const payment = await frame(page, press(/^Payer/), '[data-testid=checkout]')
    await page.getByRole('button', { name: 'Montant exact' }).click()
    await page.waitForTimeout(1000)
    const confirmation = await frame(page, press(/^Valider/), '[data-testid=sale-completed]')
    await page.keyboard.press('Escape')
    // The next round scans into the selling screen, so the confirmation has to be gone first.
    await page.getByTestId('sale-completed').waitFor({ state: 'detached' })
    return [payment, confirmation]
  }
  async function payOften() {
    const times = [await pay(drawnFrame), await pay(drawnFrame), await pay(drawnFrame)]
    return [middle(times.map(([payment]) => payment)), middle(times.map(([, confirmation]) => confirmation))] as const
  }
  say('Taking payments')
  // The times of this round are dropped, which keeps the costs of a first payment out of the
  // figures.
  await pay(drawnFrame)
  const [usual, slow, bare] = [await payOften(), await slowed(page, payOften), await pay(bareFrame)]
  yield { work: '"Payer" to the payment', goal: 25, time: usual[0], slow: { goal: 120, time: slow[0] }, bare: bare[0] }
  yield {
    work: '"Valider" to the confirmation',
    goal: 25,
    time: usual[1],
    slow: { goal: 100, time: slow[1] },
    bare: bare[1],
  }
}

/** At a scanner's pace: it doesn't wait for the page. */
async function scan(page: Page, code: string): Promise<void> {
  const devtools = await page.context().newCDPSession(page)
  const keys = [...[...code].map(key => ({ key, text: key })), { key: 'Enter', text: '\r', windowsVirtualKeyCode: 13 }]
  await Promise.all(
    keys.map(async (key, index) => {
      // The timers start together, so a key's moment depends on its place alone: a 13-digit code
      // sends its last digit at 96 ms and Enter at 104 ms, whether or not the page keeps up.
      await new Promise(resolve => setTimeout(resolve, index * 8))
      await devtools.send('Input.dispatchKeyEvent', { type: 'keyDown', ...key })
    }),
  )
  await devtools.detach()
}

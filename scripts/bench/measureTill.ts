/*
 * Measures the till from two sides: a caller that talks to the host without the browser page, and
 * a page in which the time runs until the window stops changing. `measureTill` signs both in and
 * then takes its figures in turn. In the page the timing rests on `drawnAfter`, which `watchPage`
 * puts on `window` in each document loaded. `slowed` and `measureBoth` repeat a measurement on a
 * throttled processor, for the counter's figures too.
 */
import type { Locator, Page } from 'playwright-core'
import { owner, signIn } from '../../e2e/signIn'
import type { Till } from '../../e2e/till'
import { routes } from '../../src/app/page/routes'
import { emptyCart } from '../../src/cart/Cart'
import { startOfDay } from '../../src/common/days'
import { testPage } from '../../src/link/host/testPage'
import { examplePath } from '../examplePath'
import { median, middle } from './median'
import { say } from './say'

/**
 * Times and goals are in milliseconds. Unless `bare` is set, the bench looks for the bare time
 * under `work`, so the text has to equal a key of `bareWork`.
 */
export interface Figure {
  work: string
  goal: number
  time: number
  /** What a page that holds nothing else takes for the same drawing. */
  bare?: number
  /** The same on a processor slowed six times. */
  slow?: { goal: number; time: number }
}

type Caller = Awaited<ReturnType<typeof testPage>>

/** In milliseconds, as the user waits for them: until what the window shows stands still again. */
export async function* measureTill(till: Till, page: Page): AsyncGenerator<Figure> {
  const caller = await testPage(till.address)
  const users: { id: number; name: string }[] = await caller.call('auth.listPinLoginUsers')
  await caller.call('auth.loginWithPin', users.find(({ name }) => name === owner.name)?.id, owner.pin)
  const time = await median(300, () => caller.call('auth.signedIn'))
  yield { work: 'call to the host and back', goal: 1, time }

  await page.addInitScript(watchPage)
  await signIn(page, '/products')
  await page.getByText(/^[\d\s]+ articles/).waitFor()
  yield measureSearch(page)
  yield measureSave(page, caller.call)
  yield measureSale(caller)
  yield* await measureScreens(till, page)
  say('Reading reports')
  yield* await measureReports(caller.call)
  caller.close()
}

/** Of the shop's last month and year, and how long the till keeps others waiting meanwhile. */
async function measureReports(call: (name: string, ...args: unknown[]) => Promise<unknown>): Promise<Figure[]> {
  const today = startOfDay(new Date())
  const report = (days: number) => () => call('reports.packedReport', { from: startOfDay(today, -days), to: today })
  const month = await median(5, report(30))
  const year = await median(3, report(365))
  // Not awaited yet, so that the calls below have to share the host with it.
  const running = report(365)()
  const meanwhile = await median(100, () => call('auth.signedIn'))
  await running
  return [
    { work: 'report of a month', goal: 100, time: month },
    { work: 'report of a year', goal: 1000, time: year },
    { work: 'call to the host and back during a report', goal: 1, time: meanwhile },
  ]
}

declare global {
  interface Window {
    /** The moment, since 1970, of the last change that an action made to what the window shows, drawn. */
    drawnAfter(action: () => void, quiet: number): Promise<number>
  }
}

/**
 * Sent to the browser as source text, so it can use nothing from this module: its helper has to
 * stand inside.
 */
function watchPage(): void {
  const isInWindow = ({ target, addedNodes }: MutationRecord) =>
    (addedNodes.length > 0 ? [...addedNodes] : [target]).some(node => {
      const place = (node instanceof Element ? node : node.parentElement)?.getBoundingClientRect()
      return place && place.bottom >= 0 && place.top < innerHeight
    })
  // Resolves once `quiet` milliseconds have passed without a visible change, but with the moment
  // of the last one. With 400, changes at 10 and 35 ms after the action resolve it at about 435
  // ms, and the answer is the moment at 35.
  window.drawnAfter = (action, quiet) =>
    new Promise(resolve => {
      let timer: ReturnType<typeof setTimeout>
      const changed = (changes?: MutationRecord[]) => {
        // Asking for a box forces the layout, so its cost falls before the clock is read.
        document.body.getBoundingClientRect()
        // Counted from 1970, so that `measureSave` can subtract a `Date.now()` taken in Node.
        const drawn = performance.timeOrigin + performance.now()
        if (changes && !changes.some(isInWindow)) return
        clearTimeout(timer)
        timer = setTimeout(() => {
          observer.disconnect()
          resolve(drawn)
        }, quiet)
      }
      const observer = new MutationObserver(changed)
      observer.observe(document.body, { subtree: true, childList: true, characterData: true })
      action()
      // Called without changes to start the timer, so an action that alters nothing visible
      // resolves too.
      changed()
    })
}

const searchField = (page: Page) => page.getByPlaceholder('Produit, référence ou code-barres')

async function measureSearch(page: Page): Promise<Figure> {
  const time = await typeInSearch(searchField(page), 150)
  return { work: 'key typed in the product search, result drawn', goal: 8, time }
}

/** Letter by letter, then back: until the list has stood still for so long. */
export function typeInSearch(field: Locator, quiet: number): Promise<number> {
  return field.evaluate(async (field, quiet) => {
    // The prototype's setter goes past any `value` property that a UI library has put on the field
    // itself to follow its content; set through that, the text could already count as known when
    // `input` arrives.
    const setValue = Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set
    const times: number[] = []
    for (const text of ['a', 'am', 'amo', 'amox', 'amoxi', 'amox', 'amo', 'am', 'a', 'd', 'do', 'dol', 'dol 5', '']) {
      let start = 0
      const drawn = await window.drawnAfter(() => {
        start = performance.timeOrigin + performance.now()
        setValue?.call(field, text)
        field.dispatchEvent(new Event('input', { bubbles: true }))
      }, quiet)
      times.push(drawn - start)
    }
    // Of the 14 times this takes index 7, the eighth smallest.
    return times.sort((a, b) => a - b)[Math.floor(times.length / 2)]!
  }, quiet)
}

/** Somebody else saves the first product of the list. */
async function measureSave(page: Page, call: (name: string, ...args: unknown[]) => Promise<unknown>): Promise<Figure> {
  const first = (await call('catalogue.findProductByCode', 'ART13001')) as { product: { id: number } }
  const edited = (await call('products.edited', first.product.id)) as { product: Record<string, unknown> }
  await searchField(page).fill('ART13001')
  let count = 0
  const time = await median(7, async () => {
    // A new name each round: the same one again would leave the list with nothing to redraw.
    const name = `Article ${++count}`
    // Starts watching before the save goes out and is awaited only after it, so the change falls
    // within the watch.
    const drawn = page.evaluate(() => window.drawnAfter(() => {}, 400))
    const start = Date.now()
    await call('products.save', {
      ...edited.product,
      description: '',
      barcode: '',
      prices: new Map(),
      medicine: null,
      name,
    })
    await page.getByText(name, { exact: true }).first().waitFor()
    return (await drawn) - start
  })
  return { work: 'product saved, every list up to date', goal: 30, time }
}

async function measureScreens(till: Till, page: Page): Promise<Figure[]> {
  const screens = routes.filter(({ path }) => !path.endsWith('login'))
  const paths = screens.map(({ path }) => examplePath(till, path))
  const openAll = async (quiet: number) => {
    const times: number[][] = screens.map(() => [])
    // Rounds outside, pages inside: the other pages are opened before the same one comes round
    // again.
    for (let round = 0; round < 3; round++)
      for (const [index, path] of paths.entries()) times[index]!.push(await openScreen(page, path, quiet))
    return times.map(middle)
  }
  say(`Opening each of ${screens.length} pages three times`)
  const times = await openAll(400)
  say('The same on a slowed processor')
  // Their code is there by then: the page loads it ahead while nobody presses anything.
  await page.reload({ waitUntil: 'networkidle' })
  const slowTimes = await slowed(page, () => openAll(700))
  // The route's name completes the key under which `bareWork` files the screen's SQL; a route
  // without SQL there gets no bare time.
  return screens.map(({ name }, index) => ({
    work: `first data: ${name}`,
    goal: 100,
    time: times[index]!,
    slow: { goal: 300, time: slowTimes[index]! },
  }))
}

async function openScreen(page: Page, path: string, quiet: number): Promise<number> {
  // Waits out what the page before is still changing, so that it isn't counted for the new one.
  await page.evaluate(quiet => window.drawnAfter(() => {}, quiet), quiet)
  return page.evaluate(
    async ([path, quiet]) => {
      const start = performance.timeOrigin + performance.now()
      const drawn = await window.drawnAfter(() => {
        // `pushState` fires no `popstate` of its own, so the next line sends one by hand: the page
        // learns of the new address without being loaded again.
        history.pushState(null, '', path)
        dispatchEvent(new PopStateEvent('popstate'))
      }, quiet)
      return drawn - start
    },
    [path, quiet] as const,
  )
}

/** What a cheap machine takes for the same work. */
const slowness = 6

export async function slowed<T>(page: Page, work: () => Promise<T>): Promise<T> {
  const devtools = await page.context().newCDPSession(page)
  // Slows the page only; the till's host keeps its full speed.
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: slowness })
  const answer = await work()
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await devtools.detach()
  return answer
}

/** As this machine does it, then on a processor slowed six times. */
export async function measureBoth(
  page: Page,
  work: string,
  { goal, slowGoal }: { goal: number; slowGoal: number },
  measure: () => Promise<number>,
): Promise<Figure> {
  // `measure` runs twice on the same page, so what the first run leaves there is present in the
  // second.
  const time = await measure()
  return { work, goal, time, slow: { goal: slowGoal, time: await slowed(page, measure) } }
}

/** Ten lines, with their stock, lots and journal. */
async function measureSale({ callWithKey }: Caller): Promise<Figure> {
  const items = Array.from({ length: 10 }, (_, index) => ({
    productId: 13_001 + index,
    productName: 'Article',
    quantity: 1,
    sentQuantity: 0,
    allowDecimals: false,
    unitPrice: 500,
    taxRate: 0,
    priceTypeId: 1,
    priceTypeName: 'Détail',
  }))
  // Ten lines at 500 make 5000: the amount here and the shown total have to follow when a price, a
  // quantity or the number of lines changes.
  const payments = [{ paymentMethodId: 1, amount: 5000, reference: null }]
  const tender = { payments, shown: { total: 5000, insurerShare: 0 }, changeVoucher: 0 }
  const time = await median(50, async () => {
    // The pages read what the last one has changed.
    await new Promise(resolve => setTimeout(resolve, 100))
    // A fresh key each round makes the sales separate carts; the pause above and the making of the
    // cart stay outside the time.
    const cart = { ...emptyCart(crypto.randomUUID()), items }
    const start = performance.now()
    await callWithKey(cart.key, 'sales.record', cart, tender)
    return performance.now() - start
  })
  return { work: 'ten-line sale recorded', goal: 5, time }
}

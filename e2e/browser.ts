import { type BrowserContextOptions, chromium, type Page } from 'playwright-core'
import { afterAll, beforeAll } from 'vitest'
import { startTill, type Till } from './till'

export const screen = { width: 1280, height: 800 }
/** High contrast draws without glass effects, which take long without a graphics card. */
export const usualPage = { viewport: screen, locale: 'fr-FR', contrast: 'more' } as const

export const launchBrowser = (...args: string[]) =>
  chromium.launch({
    executablePath: process.env.KORVALO_CHROMIUM ?? '/usr/bin/chromium',
    args: ['--process-per-site', ...args],
  })

/** A till and a browser for the journeys of one file. */
export function openShop(environment?: Record<string, string>) {
  const shop = {} as { till: Till; newPage(options?: BrowserContextOptions): Promise<Page> }
  let close: () => Promise<void>

  beforeAll(async () => {
    const [till, browser] = await Promise.all([startTill(environment), launchBrowser()])
    shop.till = till
    async function newContext(options?: BrowserContextOptions) {
      const context = await browser.newContext({ ...usualPage, baseURL: till.address, ...options })
      await context.addInitScript(printNothing)
      return context
    }
    const context = await newContext()
    // A context of its own takes a process of its own, which is slow to start.
    shop.newPage = async options => (options ? await newContext(options) : context).newPage()
    close = async () => {
      await browser.close()
      await till.stop()
    }
  })
  afterAll(() => close?.())
  return shop
}

/** A page of a browser without a window dies of printing a document. */
function printNothing(): void {
  Object.defineProperty(HTMLIFrameElement.prototype, 'contentWindow', { value: { focus() {}, print() {} } })
}

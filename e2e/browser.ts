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
    const usual = { ...usualPage, baseURL: till.address }
    const context = await browser.newContext(usual)
    // A context of its own takes a process of its own, which is slow to start.
    shop.newPage = async options => (options ? await browser.newContext({ ...usual, ...options }) : context).newPage()
    close = async () => {
      await browser.close()
      await till.stop()
    }
  })
  afterAll(() => close?.())
  return shop
}

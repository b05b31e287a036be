import { once } from 'node:events'
import { rmSync } from 'node:fs'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import type { Page } from 'playwright-core'
import { build } from 'vite'
import { afterAll, beforeAll } from 'vitest'
import { servePage } from '../src/app/host/servePage'
import { launchBrowser, usualPage } from './browser'
import { newDataFolder } from './till'

/**
 * A page with nothing on it but what `src/ui/` can open over one, in a browser of its own: for what no screen leads to
 * without a long way round.
 */
export function openUiPage() {
  const ui = {} as { newPage(place?: string): Promise<Page> }
  let close: () => Promise<void>

  beforeAll(async () => {
    const [uiPage, browser] = await Promise.all([serveUiPage(), launchBrowser()])
    const context = await browser.newContext(usualPage)
    ui.newPage = async (place = '') => {
      const page = await context.newPage()
      await page.goto(uiPage.address + place)
      return page
    }
    close = async () => {
      await browser.close()
      uiPage.close()
    }
  })
  afterAll(() => close?.())
  return ui
}

/** The same page for another browser, as the host would serve it. */
export async function serveUiPage() {
  const outDir = newDataFolder()
  await build({ root: 'e2e/uiPage', configFile: 'vite.config.ts', logLevel: 'error', build: { outDir } })
  const server = createServer(servePage(outDir, html => html)).listen(0, '127.0.0.1')
  await once(server, 'listening')
  return {
    address: `http://127.0.0.1:${(server.address() as AddressInfo).port}`,
    close() {
      server.close()
      rmSync(outDir, { recursive: true })
    },
  }
}

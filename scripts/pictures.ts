/*
 * Makes a sample shop once, then photographs its pages in four rounds, one for each pair of theme
 * and controls. A round stores its preferences, starts a till on the shared data folder, visits
 * the routes and stops the till again. The browser serves all rounds, but each has its own context
 * and so its own sign-in.
 */
import { mkdirSync, rmSync } from 'node:fs'
import { join } from 'node:path'
import type { Browser, Page } from 'playwright-core'
import { launchBrowser, screen } from '../e2e/browser'
import { signIn } from '../e2e/signIn'
import { newDataFolder, startTill } from '../e2e/till'
import { type Route, routes } from '../src/app/page/routes'
import { PreferencesStore } from '../src/data/PreferencesStore'
import { addWorkInHand } from './addWorkInHand'
import { makeShop, sampleShop } from './bench/makeShop'
import { examplePath } from './examplePath'

/** One picture of every page of a sample shop, in both themes and with both sizes of controls. */
const folder = 'pictures'
// Clears the old pictures, so a page that is gone leaves none behind.
rmSync(folder, { recursive: true, force: true })
mkdirSync(folder)

const data = newDataFolder()
mkdirSync(join(data, 'documents'))
console.log('Making the sample shop…')
makeShop(join(data, 'documents'), sampleShop)
await addWorkInHand(data)
const browser = await launchBrowser()
for (const theme of ['light', 'dark']) {
  for (const controls of ['touch', 'mouse']) await takePictures(browser, theme, controls)
}
await browser.close()
rmSync(data, { recursive: true })
console.log(`They are in ${folder}/`)

async function takePictures(browser: Browser, theme: string, controls: string): Promise<void> {
  console.log(`Taking pictures: ${theme}, ${controls}…`)
  // Stored and closed before the till starts, while no other till of this script is running on the
  // folder.
  const preferences = new PreferencesStore(join(data, 'support'))
  preferences.set('app_theme_mode', theme)
  preferences.set('ui_touch_mode', controls)
  preferences.close()

  const till = await startTill({ KORVALO_DATA: data })
  const context = await browser.newContext({ viewport: screen, baseURL: till.address, hasTouch: controls === 'touch' })
  const page = await context.newPage()
  // Sign-in pages come first: they are taken before this context has a session.
  const isSignIn = ({ path }: Route) => path.endsWith('login')
  for (const route of routes.filter(isSignIn)) await takePicture(page, route)
  await signIn(page)
  for (const route of routes.filter(route => !isSignIn(route))) await takePicture(page, route)
  await context.close()
  await till.stop()

  async function takePicture(page: Page, { path, name }: Route): Promise<void> {
    await page.goto(examplePath(till, path))
    await page.waitForLoadState('networkidle')
    // A quiet network doesn't mean a finished drawing, so half a second more is given.
    await page.waitForTimeout(500)
    // A route named `stock` gives `stock-dark-touch.png` and three more.
    await page.screenshot({ path: join(folder, `${name}-${theme}-${controls}.png`) })
  }
}

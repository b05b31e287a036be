import { copyFileSync, existsSync, mkdirSync, rmSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import { launchBrowser, usualPage } from '../../e2e/browser'
import { owner } from '../../e2e/signIn'
import { newDataFolder, startTill } from '../../e2e/till'
import { bareWork } from './bareWork'
import { largeShop, largeShopVersion, makeShop } from './makeShop'
import { measureTill } from './measureTill'

/** Measures the till on a large shop, beside the bare work that no program could leave out. */
const kept = join(process.env.XDG_CACHE_HOME ?? join(homedir(), '.cache'), 'korvalo-bench', `shop-${largeShopVersion}`)
if (!existsSync(join(kept, 'korvalo.db'))) {
  console.log('Making the large shop, once…')
  mkdirSync(kept, { recursive: true })
  makeShop(kept, largeShop)
}

const data = newDataFolder()
const file = join(data, 'documents', 'korvalo.db')
mkdirSync(join(data, 'documents'))
copyFileSync(join(kept, 'korvalo.db'), file)

const bare = await bareWork(file)
const browser = await launchBrowser()
const signInPage = await browser.newPage()
const startedAt = performance.now()
const till = await startTill({ KORVALO_DATA: data })
await signInPage.goto(`${till.address}/pin-login`)
await signInPage.getByRole('button', { name: owner.name }).waitFor()
const start = { work: 'start to a usable sign-in page', goal: 1000, time: performance.now() - startedAt }
await signInPage.close()

const page = await browser.newPage({ ...usualPage, baseURL: till.address })
const figures = [start, ...(await measureTill(till.address, page))]

console.log(`${'work'.padEnd(52)}${'goal'.padStart(8)}${'measured'.padStart(10)}${'bare'.padStart(9)}   (ms)`)
for (const { work, goal, time } of figures) {
  const [measured, least] = [time, bare[work]].map(time => time?.toFixed(1) ?? '')
  console.log(`${work.padEnd(52)}${String(goal).padStart(8)}${measured!.padStart(10)}${least!.padStart(9)}`)
}

await browser.close()
await till.stop()
rmSync(data, { recursive: true })

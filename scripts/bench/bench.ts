/*
 * Runs the bench from top to bottom and prints a table row for each figure. A large shop is made
 * or taken from the cache, copied into a data folder of its own, then timed by the bare work and
 * after that through a running till in a browser. The order matters: `printFigure` reads `bare`,
 * so that has to be filled before the first row.
 */
import { copyFileSync, existsSync, mkdirSync, rmSync } from 'node:fs'
import { homedir } from 'node:os'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { launchBrowser, usualPage } from '../../e2e/browser'
import { owner } from '../../e2e/signIn'
import { newDataFolder, startTill } from '../../e2e/till'
import { bareWork } from './bareWork'
import { largeShop, largeShopVersion, makeShop } from './makeShop'
import { measureCounter } from './measureCounter'
import { type Figure, measureTill } from './measureTill'
import { say } from './say'

/** Measures the till on a large shop, beside the bare work that no program could leave out. */
const shops = join(process.env.XDG_CACHE_HOME ?? join(homedir(), '.cache'), 'korvalo-bench')
/**
 * The first day moves on with the date, so yesterday's shop no longer matches and a new one is
 * made.
 */
const kept = join(shops, `shop-${largeShopVersion}-${largeShop.firstDay}`)
if (!existsSync(join(kept, 'korvalo.db'))) {
  say('Making the large shop, once a day: its last month is what most screens look at')
  rmSync(shops, { recursive: true, force: true })
  mkdirSync(kept, { recursive: true })
  makeShop(kept, largeShop)
}

const data = newDataFolder()
const file = join(data, 'documents', 'korvalo.db')
mkdirSync(join(data, 'documents'))
// The saves and sales below go into this copy; the kept shop stays as it was made for the day's
// next run.
copyFileSync(join(kept, 'korvalo.db'), file)

openSession(file)
say('Measuring the bare work, then the start')
const bare = await bareWork(file)
const browser = await launchBrowser()
const signInPage = await browser.newPage()
/**
 * The browser and its page are up by now: the time covers the till's start, the navigation and the
 * wait for the owner's button.
 */
const startedAt = performance.now()
const till = await startTill({ KORVALO_DATA: data })
await signInPage.goto(`${till.address}/pin-login`)
await signInPage.getByRole('button', { name: owner.name }).waitFor()
printRow('work, in milliseconds', ['goal', 'measured', 'bare', 'goal', 'slowed 6×'])
printFigure({ work: 'start to a usable sign-in page', goal: 600, time: performance.now() - startedAt })
await signInPage.close()

const page = await browser.newPage({ ...usualPage, baseURL: till.address })
// With glass effects, as shops have it.
const counter = await browser.newPage({ ...usualPage, contrast: 'no-preference', baseURL: till.address })
for await (const figure of measureTill(till, page)) printFigure(figure)
for await (const figure of measureCounter(counter, barcodes(file))) printFigure(figure)

await browser.close()
await till.stop()
rmSync(data, { recursive: true })

function printFigure({ work, goal, time, slow, bare: drawing }: Figure): void {
  // A bare time that comes with the figure goes before the one from `bareWork`; with neither, the
  // cell stays blank.
  const [measured, least, slowed] = [time, drawing ?? bare[work], slow?.time].map(time => time?.toFixed(1) ?? '')
  printRow(work, [goal, measured, least, slow?.goal ?? '', slowed])
}

function printRow(work: string, cells: unknown[]): void {
  console.log(work.padEnd(52) + cells.map(cell => String(cell).padStart(11)).join(''))
}

/** The shop has closed for the night: the selling screen needs an open till, and every article its list. */
function openSession(file: string): void {
  const db = new Database(file)
  db.exec(`insert into cash_registers (user_id, status, opening_amount) values (1, 'open', 0);
    delete from product_reviews`)
  db.close()
}

/** Of articles that nothing is asked about. */
function barcodes(file: string): string[] {
  const db = new Database(file, { readonly: true })
  // The counter's long cart needs 100 of these; its repeated scans and its payments take the first
  // 12 and the first 10 of the same list.
  const codes = db
    .prepare(`select barcode from products where barcode is not null and is_active and deleted_at is null
      and not tracks_batches and id not in (select product_id from product_packs) limit 120`)
    .pluck()
    .all()
  db.close()
  return codes as string[]
}

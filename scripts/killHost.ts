/*
 * Tests that a call repeated after a crash takes effect once. One loop kills the host and starts
 * it again on the same data and port, while three others share a countdown of works. A call keeps
 * its key until it is answered, and then alone is it added to `meant`. Work that was lost or done
 * twice therefore shows as a difference between `meant` and the database, and sets the exit code
 * to 1.
 */
import { rmSync } from 'node:fs'
import { setTimeout as sleep } from 'node:timers/promises'
import { owner } from '../e2e/signIn'
import { newDataFolder, startTill, withDatabase } from '../e2e/till'
import { emptyCart } from '../src/cart/Cart'
import { testPage } from '../src/link/host/testPage'

/**
 * Sells, receives and takes back at three counters while the host is killed again and again, then compares the till's
 * file with what was meant: `node scripts/run.mjs scripts/killHost.ts`.
 */
const works = 1000
const price = 500

const data = newDataFolder()
let till = await startTill({ KORVALO_DATA: data })
/**
 * Taken once: each restart asks for this same port, so the counters can go on using the address.
 */
const { address, port } = till
// A link that breaks while it is being opened is opened anew.
process.on('uncaughtException', (error: NodeJS.ErrnoException) => {
  // Throwing from this handler ends the process, so errors other than broken connections still
  // stop the run.
  if (!/^ECONN/.test(error.code ?? '')) throw error
})

let answers = 0
let kills = 0
let isDone = false
const meant = { sales: 0, returns: 0, purchases: 0, stock: new Map<number, number>() }
/**
 * One line of each sale, waiting to be brought back.
 */
const sold: { saleId: number; productId: number; quantity: number }[] = []

;(await signedInPage()).close()
const products = withDatabase(till, db => {
  db.exec(`insert into cash_registers (user_id, status, opening_amount) values (1, 'open', 0)`)
  return Array.from({ length: 12 }, (_, index) => {
    const insert = db.prepare('insert into products (name, sku, cost_price, tracks_batches) values (?, ?, 300, 1)')
    const id = Number(insert.run(`Article ${index}`, `K${index}`).lastInsertRowid)
    db.prepare('insert into product_prices (product_id, price_type_id, price) values (?, 1, ?)').run(id, price)
    return id
  })
})

const shelves = counter()
// The shelves are filled one delivery at a time, before the first kill.
for (let delivery = 0; delivery < 25; delivery++) await receive(shelves)
/**
 * Not awaited here: it runs beside the counters until `isDone`.
 */
const killing = killAgainAndAgain()
let left = works
await Promise.all([serve(), serve(), serve()])
// Must come before the wait, or the killing would never end. Its last round still starts the host
// again, so `till` is a running one.
isDone = true
await killing
compare()
await till.stop()
rmSync(data, { recursive: true })

async function killAgainAndAgain(): Promise<void> {
  while (!isDone) {
    // Waits for up to 11 more answers, then up to 29 ms, so that the kill falls at varying points
    // of the work.
    const awaited = answers + below(12)
    while (!isDone && answers < awaited) await sleep(2)
    await sleep(below(30))
    // Listens before killing, so the end can't be missed. The next host starts once the old one
    // has closed.
    const ended = new Promise(resolve => till.process.once('close', resolve))
    till.process.kill('SIGKILL')
    await ended
    till = await startTill({ KORVALO_DATA: data, KORVALO_PORT: String(port) })
    kills++
  }
}

async function serve(): Promise<void> {
  const call = counter()
  // Checked and lowered in one step, with no await between, so the three counters together do
  // exactly `works` turns.
  while (left-- > 0) {
    if (left % 100 === 0) console.error(`${left} left, ${kills} times killed`)
    // `sell` stands twice: about half the turns are sales, a quarter returns and a quarter
    // deliveries.
    await pick([sell, sell, takeBack, receive])(call)
  }
}

/** Calls until there is an answer, as a page does: always with the same key. */
function counter() {
  let page: Awaited<ReturnType<typeof testPage>> | undefined
  return async (name: string, key: string, ...args: unknown[]) => {
    for (;;) {
      try {
        // Signs in again after a break, since the old page was dropped with its host.
        page ??= await soon(signedInPage())
        const answer = await soon(page.callWithKey(key, name, ...args))
        answers++
        return answer
      } catch (error) {
        // So says the link too while there is no host.
        if (!(error instanceof TypeError)) throw error
        page?.close()
        page = undefined
        await sleep(30)
      }
    }
  }
}
type Call = ReturnType<typeof counter>

async function signedInPage() {
  const page = await testPage(address)
  const users: { id: number; name: string }[] = await page.call('auth.listPinLoginUsers')
  await page.call('auth.loginWithPin', users.find(({ name }) => name === owner.name)?.id, owner.pin)
  return page
}

/** A call whose host is gone is never answered. */
async function soon<Answer>(answer: Promise<Answer>): Promise<Answer> {
  // A fresh symbol can't be mistaken for an answer, not even for an undefined one.
  const isLost = Symbol()
  const first = await Promise.race([answer, sleep(2000, isLost)])
  if (first === isLost) throw new TypeError('No answer')
  return first as Answer
}

async function receive(call: Call): Promise<void> {
  // Five batch numbers for all deliveries, so the same lot is often received again. The expiry
  // date lies 1e11 ms ahead, a little over three years.
  const lines = someProducts().map(productId => ({
    productId,
    quantity: 20 + below(30),
    unitCost: 300,
    batchNumber: `L${below(5)}`,
    expiryDate: new Date(Date.now() + 1e11),
  }))
  await call('purchases.receive', crypto.randomUUID(), {
    supplierId: null,
    invoiceNumber: '',
    notes: '',
    lines,
    payment: 'all',
    partPaid: 0,
    paymentMethodId: 1,
    paymentReference: '',
    cashRegisterId: null,
    updateCostPrice: true,
  })
  // Reached after the answer, however many attempts it took, so a delivery is counted once.
  meant.purchases++
  for (const { productId, quantity } of lines) move(productId, quantity)
}

async function sell(call: Call): Promise<void> {
  const items = someProducts().map(productId => ({
    productId,
    productName: 'Article',
    quantity: 1 + below(3),
    sentQuantity: 0,
    allowDecimals: false,
    unitPrice: price,
    taxRate: 0,
    priceTypeId: 1,
    priceTypeName: 'Détail',
  }))
  // Without tax the total is pieces times price: 2 and 3 pieces make 2500. The payment covers it
  // exactly.
  const total = items.reduce((sum, { quantity }) => sum + quantity * price, 0)
  const cart = { ...emptyCart(crypto.randomUUID()), items }
  const payments = [{ paymentMethodId: 1, amount: total, reference: null }]
  const tender = { payments, shown: { total, insurerShare: 0 }, changeVoucher: 0 }
  const { sale } = await call('sales.record', cart.key, cart, tender)
  meant.sales++
  for (const { productId, quantity } of items) move(productId, -quantity)
  sold.push({ saleId: sale.id, ...pick(items) })
}

async function takeBack(call: Call): Promise<void> {
  // Taken out before anything is awaited, so two counters can't bring back the same line. With
  // nothing to bring back, this turn becomes a sale.
  const line = sold.shift()
  if (!line) return sell(call)
  const { saleId, productId, quantity } = line
  // Finds a single row, because `someProducts` puts a product in a cart no more than once.
  const saleItemId = withDatabase(till, db =>
    db.prepare('select id from sale_items where sale_id = ? and product_id = ?').pluck().get(saleId, productId),
  )
  await call('returns.createReturn', crypto.randomUUID(), {
    saleId,
    lines: [{ saleItemId, quantity, restock: true }],
    type: 'refund',
    refundMethod: 'cash',
    reason: '',
    notes: '',
    refund: quantity * price,
  })
  meant.returns++
  move(productId, quantity)
}

function compare(): void {
  // The names left in `counts` are also the names of the tables whose rows are counted.
  const { stock, ...counts } = meant
  const faults = withDatabase(till, db => {
    const stored = (sql: string, ...values: unknown[]) =>
      db
        .prepare(sql)
        .pluck()
        .get(...values)
    const compared: [what: string, meant: unknown, stored: unknown][] = [
      ['the file', 'ok', stored('pragma integrity_check')],
    ]
    for (const [table, count] of Object.entries(counts))
      compared.push([table, count, stored(`select count(*) from ${table}`)])
    // Stock, lots and journal must each add up to the same figure: 30 received, 3 sold and 3
    // brought back leave 30 in all three.
    for (const [id, quantity] of stock) {
      compared.push(
        [`stock of ${id}`, quantity, stored('select sum(quantity) from stock where product_id = ?', id)],
        [`lots of ${id}`, quantity, stored('select sum(quantity) from product_batches where product_id = ?', id)],
        [`journal of ${id}`, quantity, stored('select sum(quantity) from stock_movements where product_id = ?', id)],
      )
    }
    return compared.filter(([, meant, stored]) => meant !== stored)
  })
  console.log(counts, `${kills} times killed`)
  for (const [what, meant, stored] of faults) console.log(`${what}: ${stored} in place of ${meant}`)
  // Sets the code without exiting, so that the till is still stopped and its folder removed.
  process.exitCode = faults.length > 0 ? 1 : 0
}

function move(productId: number, quantity: number): void {
  meant.stock.set(productId, (meant.stock.get(productId) ?? 0) + quantity)
}

function below(end: number): number {
  return Math.floor(Math.random() * end)
}

function pick<Item>(items: Item[]): Item {
  return items[below(items.length)]!
}

function someProducts(): number[] {
  // One to three products: the set drops those picked twice.
  return [...new Set([pick(products), pick(products), pick(products)])]
}

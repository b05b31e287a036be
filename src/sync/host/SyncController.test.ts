/*
 * Runs the whole exchange against a test server: the first full transfer, later changes and
 * deletions, failures, restarts and the timers that start a run. Most tests begin with inStep,
 * which sends everything once and clears the record of requests, so that what they read afterwards
 * stems from their own changes. Those that need the timers call start, which puts them under the
 * test's control.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { CategoryRepository } from '../../catalog/host/CategoryRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SalesTable, StockMovementsTable } from '../../data/db/tables'
import type { SyncController } from './SyncController'
import { testServer } from './testServer'
import { testSync } from './testSync'

// start replaces the timers for the whole process, so they must be given back before the next test
// waits on real ones.
afterEach(() => vi.useRealTimers())

/** Products beside the owner's account, all of them new to the server. */
async function inStep(productCount = 1) {
  // The database is filled before the transfer begins, so the products travel with it. The run has
  // to succeed, or the tests would start from a queue that still holds something.
  const server = await testServer()
  const shop = testSync(server.url)
  const products = new ProductRepository(shop.db)
  addProducts(shop.db, productCount)
  await shop.sync.runInitialSync()
  expect(await shop.sync.syncNow()).toEqual({ success: true, message: 'Synchronisation réussie' })
  /** Since it was last asked. */
  const pushed = () => {
    // Reads first, then empties the server's own list in place, so each call returns only what
    // came since the one before.
    const bodies = server.bodies('/sync/push')
    server.received.length = 0
    return bodies
  }
  pushed()
  return { ...shop, server, products, pushed }
}

const addProducts = (db: AppDatabase, count: number) =>
  db.transaction(() => {
    for (let number = 1; number <= count; number++)
      new ProductRepository(db).insertProduct({ name: `P${number}`, sku: `P${number}` })
  })

/** As if its first page had been there for a while. */
function start(sync: SyncController): void {
  // Only these four are replaced. The requests to the test server go on in real time, which is why
  // results are waited for and not merely reached by advancing the clock.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  sync.start()
  vi.advanceTimersByTime(2000)
}

test('everything goes in batches of 200, what others refer to first, with the till’s key', async () => {
  const server = await testServer()
  const { db, sync } = testSync(server.url)
  addProducts(db, 250)
  db.insert(SalesTable, { reference: 'T1', userId: 1, priceTypeId: 1 })
  // One product, 200 movements: enough for the movements to run over the end of a batch.
  for (let id = 1; id <= 200; id++)
    db.insert(StockMovementsTable, { productId: 1, type: 'initial', quantity: 1, quantityBefore: 0, quantityAfter: 1 })
  await sync.runInitialSync()
  // 250 products, the owner's account, 1 sale and 200 movements make 452.
  expect(sync.queue.pendingCount).toBe(452)
  await sync.syncNow()

  const batches = server
    .bodies('/sync/push')
    .map(({ data }) => Object.entries(data as object).map(([table, records]) => `${records.length} ${table}`))
  // A batch is filled across tables: 50 + 1 + 1 + 148 is 200 again, and 52 movements are left.
  // Products and users precede the sales and movements that point to them.
  expect(batches).toEqual([
    ['200 products'],
    ['50 products', '1 users', '1 sales', '148 inventory_movements'],
    ['52 inventory_movements'],
  ])
  expect(sync.queue.pendingCount).toBe(0)
  const push = server.received.find(call => call.path.endsWith('push'))
  expect(push?.headers).toMatchObject({
    'content-type': 'application/json',
    'x-product': 'korvalo',
    'x-api-key': 'key64',
    'x-device-id': 'device-1',
    'x-app-version': '1.1.2',
    'x-platform': 'android',
  })
  // The ping goes out without the key.
  expect(server.received.find(call => call.path.endsWith('ping'))?.headers).not.toHaveProperty('x-api-key')
})

test('changes go with their own keys, deletions last, and what changes on the way waits again', async () => {
  const { db, server, products, sync, pushed } = await inStep(2)
  const categories = new CategoryRepository(db)
  const category = categories.insertCategory({ name: 'Soins', slug: 'soins' })
  products.updateProduct(1, { categoryId: category })
  await sync.syncNow()
  categories.deleteCategory(category)
  products.deleteProduct(2)
  // The first push swaps the answer for a plain one and changes product 1 before replying. The
  // change thus falls between sending and confirmation, where clearing the queue could easily take
  // it along.
  server.answers['/sync/push'] = () => {
    server.answers['/sync/push'] = { success: true }
    products.updateProduct(1, { name: 'Neuf' })
    return { success: true }
  }
  await sync.syncNow()

  const [first, second, ...rest] = pushed()
  // Local time to the millisecond, with no zone at the end.
  const moment = expect.stringMatching(/^\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}$/)
  expect(first.data.categories).toMatchObject([
    { local_id: '1', name: 'Soins', created_at: moment, updated_at: moment },
  ])
  expect(first.data.products).toMatchObject([{ local_id: '1', name: 'P1', category_local_id: '1' }])
  // The product was only changed, so it has no time of creation; the new category beside it has
  // one.
  expect(first.data.products[0]).not.toHaveProperty('created_at')
  // Deleting the category detaches product 1, which goes as a change of that single field. The
  // comparison is exact: a name or any other untouched field would fail it.
  expect(second).toEqual({
    data: { products: [{ local_id: '1', category_local_id: null, updated_at: moment }] },
    deletes: {
      categories: [{ local_id: '1', deleted_at: moment }],
      products: [{ local_id: '2', deleted_at: moment }],
    },
  })
  expect(rest).toEqual([])
  // The name 'Neuf', set while the batch was on its way, is still waiting.
  expect(sync.queue.pendingCount).toBe(1)
})

test.each([
  [500, 'réponse 500'],
  [{ success: false, message: 'Clé inconnue' }, 'Clé inconnue'],
  ['<html>', 'réponse illisible'],
])('a batch answered by %j waits with those after it', async (answer, cause) => {
  const { db, server, sync } = await inStep()
  // 250 new products fill a batch of 200 and one of 50.
  db.transaction(() => {
    for (let number = 10; number < 260; number++)
      new ProductRepository(db).insertProduct({ name: 'Neuf', sku: String(number) })
  })
  // The request being answered is already on the list, so a length of 1 means the first batch.
  // inStep has emptied the list beforehand.
  server.answers['/sync/push'] = () => (server.bodies('/sync/push').length === 1 ? { success: true } : answer)
  expect(await sync.syncNow()).toEqual({ success: false, message: `Envoi au portail impossible : ${cause}` })
  expect(sync.service).toMatchObject({ status: 'failed', message: `Envoi au portail impossible : ${cause}` })
  // The 200 that were confirmed are gone from the queue; only the refused batch remains.
  expect(sync.queue.pendingCount).toBe(50)
})

test('one run at a time; without an answer nothing is lost', async () => {
  const { db, server, sync } = await inStep()
  // The second call doesn't wait: it returns at once with a message of its own, while
  // syncAfterwards below lets the first run finish and then has its turn.
  const [first, second] = await Promise.all([sync.syncNow(), sync.syncNow()])
  expect(first.success).toBe(true)
  expect(second.message).toBe('Synchronisation déjà en cours')
  const [, patient] = await Promise.all([sync.syncNow(), sync.syncAfterwards()])
  expect(patient.success).toBe(true)
  await server.stop()
  new ProductRepository(db).updateProduct(1, { name: 'Hors ligne' })
  // A server that can't be reached makes the state 'offline', not 'failed', and the change stays
  // in the queue.
  expect(await sync.syncNow()).toEqual({ success: false, message: 'Serveur inaccessible' })
  expect(sync.service.status).toBe('offline')
  expect(sync.queue.pendingCount).toBe(1)
})

test('a new address gets everything, a known one what it lacks, and a restart goes on where it was', async () => {
  const { db, preferences, server, sync, pushed } = await inStep(300)
  await sync.stop()
  // A new controller on the same database and preferences stands for a restart. The push answer is
  // set back to success each time, so a failure arranged for one start doesn't reach the next.
  // Returns the number of batches that went to the first server.
  const startAgain = async (answers: Record<string, unknown> = {}, url = server.url) => {
    Object.assign(server.answers, { '/sync/push': { success: true }, ...answers })
    const next = testSync(url, db, preferences).sync
    start(next)
    await vi.waitFor(() => expect(next.service.status).toMatch(/success|failed/))
    await next.stop()
    return pushed().length
  }
  // The server reports as many products as there are here, so nothing goes.
  expect(await startAgain({ '/sync/status': { stats: { products: { total: 300 } } } })).toBe(0)
  // Two batches are needed, and the second fails.
  let count = 0
  const second = () => (++count === 2 ? 503 : { success: true })
  // One product short, at 299 of 300, and the products are sent again, which takes two batches.
  expect(await startAgain({ '/sync/status': { stats: { products: { total: 299 } } }, '/sync/push': second })).toBe(2)
  // Only the batch that failed is sent. Starting over would have taken two.
  expect(await startAgain({ '/sync/status': {} })).toBe(1)

  const other = await testServer()
  await startAgain({}, other.url)
  // 300 products and the owner's account make 301 records, hence two batches.
  expect(other.bodies('/sync/push')).toHaveLength(2)
})

test('what changes while everything begins to go, and then begins anew, goes too', async () => {
  const { products, server, sync, pushed } = await inStep()
  await sync.runInitialSync()
  // While the first batch is under way the product changes and everything begins anew. The
  // confirmation of the old batch must not count as progress of the new transfer, or 'Neuf' would
  // never be sent.
  server.answers['/sync/push'] = async () => {
    server.answers['/sync/push'] = { success: true }
    products.updateProduct(1, { name: 'Neuf' })
    await sync.runInitialSync()
    return { success: true }
  }
  await sync.syncNow()
  expect(pushed()).toMatchObject([{ data: { products: [{ name: 'P1' }] } }, { data: { products: [{ name: 'Neuf' }] } }])
})

test('after a run the vouchers have their turn, even when the catalogue can’t be read', async () => {
  const { server, sync, refreshVouchers } = await inStep()
  server.answers['/catalog/pull'] = 500
  // Forgets the calls made during inStep, so that only this run can satisfy the check.
  refreshVouchers.mockClear()
  await sync.syncNow()
  await vi.waitFor(() => expect(refreshVouchers).toHaveBeenCalled())
})

test('a change goes by itself, three seconds after the last of them', async () => {
  const { products, sync, pushed } = await inStep()
  start(sync)
  await vi.waitFor(() => expect(sync.service.status).toBe('success'))
  products.updateProduct(1, { name: 'Un' })
  // The second change comes 2900 ms after the first and starts the wait afresh. Another 2900 ms
  // make 5800 since the first but not yet 3000 since the last, so no run has begun; the final 100
  // complete it.
  vi.advanceTimersByTime(2900)
  products.updateProduct(1, { name: 'Deux' })
  vi.advanceTimersByTime(2900)
  expect(sync.service.status).toBe('success')
  pushed()
  vi.advanceTimersByTime(100)
  // Both changes travel as one record with the latest name.
  await vi.waitFor(() => expect(pushed()).toMatchObject([{ data: { products: [{ name: 'Deux' }] } }]))
})

test('what waited goes by itself once the server answers again', async () => {
  const { products, server, sync, pushed } = await inStep()
  server.answers['/ping'] = 503
  // The timers aren't started in this test, so what is sent below is due to this call alone.
  await sync.onConnectivityChanged()
  expect(sync.service.status).toBe('offline')
  products.updateProduct(1, { name: 'Hors ligne' })
  server.answers['/ping'] = 'ok'
  await sync.onConnectivityChanged()
  expect(pushed()).toMatchObject([{ data: { products: [{ name: 'Hors ligne' }] } }])
})

test('a till without a server notes nothing, and gives everything to one that is named later', async () => {
  const { db, preferences, server, sync, pushed } = await inStep()
  await sync.stop()
  // An empty address stands for no server. This start has to undo the knowledge that the server
  // was up to date, since changes are not noted meanwhile.
  testSync('', db, preferences).sync.start()
  const later = testSync(server.url, db, preferences).sync
  start(later)
  await vi.waitFor(() => expect(later.service.status).toBe('success'))
  // The address is the same as before and P1 had already been sent there, yet it goes again.
  expect(pushed()).toMatchObject([{ data: { products: [{ name: 'P1' }] } }])
})

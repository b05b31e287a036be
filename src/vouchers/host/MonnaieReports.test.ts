/*
 * Runs whole reports against a test server and checks what is sent, in which order, and what still
 * waits afterwards. Rows go straight into the store, so that a test can choose their keys and
 * times. The number of passes shows in the requests, since each pass sends one for each key it
 * finds.
 */
import { expect, test } from 'vitest'
import { Reply } from '../../sync/host/testServer'
import { MonnaieReports } from './MonnaieReports'
import { readyPortal } from './testPortal'

async function shopWithVouchers(...keyIds: number[]) {
  const shop = await readyPortal()
  const { store } = shop.service
  shop.db.transaction(() => {
    keyIds.forEach((kid, index) => {
      store.insertVoucher({ saleId: 1, kid, code: `V${index}`, amount: 100, issuedAt: 50, token: '' })
    })
  })
  // A new object for each report, so that only the store can tell the second one what has already
  // gone.
  return { ...shop, store, report: () => new MonnaieReports(shop.service).report() }
}

test('everything is told, 200 at a time, key by key, and once', async () => {
  const { server, store, report } = await shopWithVouchers(...Array(450).fill(7), 3)
  store.insertPayment({ kid: 5, code: 'P', amount: 900, requestedAt: 1, confirmedAt: 2, confirmedVia: 'code' })
  await report()
  await report()
  const bodies = server.bodies('/monnaie/report')
  // The first pass takes 200 vouchers of key 7 and the payment of key 5, the second 200 more, and
  // the third the last 50 with the one of key 3. The second report adds no request.
  expect(bodies.map(({ kid, vouchers, payments }) => [kid, vouchers.length, payments.length])).toEqual([
    [7, 200, 0],
    [5, 0, 1],
    [7, 200, 0],
    [7, 50, 0],
    [3, 1, 0],
  ])
  expect(bodies[0].vouchers[0]).toEqual({
    ...{ code: 'V0', amount: 100, issued_at: 50, sale_number: null, sale_total: null, cash_received: null },
  })
  expect(bodies[1].payments).toEqual([{ code: 'P', amount: 900, sale_number: null }])
  expect(store.pendingCount()).toBe(0)
})

// The number is how many vouchers still wait. A 404 counts as told only if its body has an error
// field, so the first case keeps all 250 and the last none.
test.each<[string, unknown, number]>([
  ['an address that isn’t there', new Reply(404, '<html>Not found</html>'), 250],
  ['a fault', new Reply(500, { message: 'En panne' }), 250],
  ['a key that the service says it doesn’t know', new Reply(404, { error: 'unknown_key' }), 0],
])('%s: the other key’s vouchers go all the same', async (_, answer, waiting) => {
  // The 250 fill the first pass of 200, so key 7 gets its turn only if a refused key is left out
  // of the next pass.
  const { server, store, report } = await shopWithVouchers(...Array(250).fill(2), 7)
  server.answers['/monnaie/report'] = ({ body }: { body: { kid: number } }) => (body.kid === 2 ? answer : {})
  await report().then(
    () => expect(waiting).toBe(0),
    error => expect(error.message).toMatch(/En panne|404/),
  )
  expect(store.pendingCount()).toBe(waiting)
  expect(server.bodies('/monnaie/report').filter(({ kid }) => kid === 7)).toHaveLength(1)
})

test('a sale that takes the payment while the service is being told of it is told next', async () => {
  const { server, service } = await readyPortal()
  const { store } = service
  store.insertPayment({ kid: 7, code: 'P', amount: 900, requestedAt: 1, confirmedAt: 2, confirmedVia: 'code' })
  const { id } = store.unlinkedPayments(['P'])[0]!
  const told = () => server.bodies('/monnaie/report').map(({ payments }) => payments[0].sale_number)
  // The sale takes the payment while the first request is being answered. The row in the report's
  // hands still has no sale number, so marking it as told must not cover the new one, and a second
  // pass sends TKT3.
  server.answers['/monnaie/report'] = () => {
    if (told().length === 1) store.linkPaymentToSale(id, 3, 'TKT3')
    return {}
  }
  await new MonnaieReports(service).report()
  expect(told()).toEqual([null, 'TKT3'])
  expect(store.pendingCount()).toBe(0)
})

/*
 * Runs VoucherPayments on a shop database against a test service whose answers each test sets, and
 * follows a request from its code to being paid, given up or blocked. The till helper bundles
 * these with ways to read the stored payments and to compute the customer's offline code. A
 * payment counts once a row for its code is stored, whether the service or a typed code confirmed
 * it, so the tests look at that row or at paidFor.
 */
import { expect, test } from 'vitest'
import { MonnaiePaymentsTable } from '../../data/db/schema/voucherTables'
import { readyPortal } from './testPortal'
import { VoucherPayments } from './VoucherPayments'
import { offlineConfirmationCode } from './voucherTokens'

async function till() {
  const shop = await readyPortal()
  const payments = new VoucherPayments(shop.db, shop.service)
  const rows = () => shop.db.select().from(MonnaiePaymentsTable).all()
  /** What the service answers about this payment. */
  const answer = (code: string, answer: unknown) => {
    shop.server.answers[`/monnaie/payments/${code}`] = answer
  }
  // The code a customer would read out. Label, key, key id, payment code and amount all go into
  // it, so a change to one of them here makes submitCode refuse it.
  const codeOf = (code: string, amount: number) =>
    offlineConfirmationCode('C1', shop.service.deviceKey()!, 7, code, amount)
  return { ...shop, payments, rows, answer, codeOf }
}

test('a payment is asked for until the service says that this very amount is paid', async () => {
  const { server, payments, rows, answer } = await till()
  const { code, link } = payments.requestPayment('cart', 2000)
  expect(link).toMatch(new RegExp(`^https://olvex\\.test/p/P1\\.7\\.${code}\\.2000\\.\\d+\\.[\\w-]{22}$`))
  const replies = [
    { status: 'paid', amount: 1999 },
    { status: 'paid', amount: 2000 },
  ]
  // Each look takes the next reply. 1999 isn't the 2000 asked for, so the first look fails and
  // awaitPayment pauses 2.5 seconds before the second one succeeds; hence the longer time limit of
  // this test.
  answer(code, () => replies.shift())
  expect(await payments.awaitPayment(code)).toBe(true)
  expect(server.received.at(-1)!.path).toBe(`/api/monnaie/payments/${code}?kid=7`)
  expect(replies).toEqual([])
  expect(rows()).toMatchObject([{ kid: 7, code, amount: 2000, confirmedVia: 'online', saleId: null }])
  expect(payments.paidFor('cart')).toHaveLength(1)
  expect(payments.paidFor('other')).toEqual([])
}, 10_000)

test('whoever gives up while the service is confirming hears that it is paid', async () => {
  const { payments, answer } = await till()
  const { code } = payments.requestPayment('cart', 500)
  let confirm = () => {}
  const asked = new Promise<void>(isAsked =>
    answer(code, async () => {
      isAsked()
      await new Promise<void>(resolve => {
        confirm = resolve
      })
      return { status: 'paid', amount: 500 }
    }),
  )
  payments.awaitPayment(code)
  // Giving up must come after the request has reached the service: stopAwaiting then joins the
  // check already running instead of starting its own.
  await asked
  const left = payments.stopAwaiting(code)
  confirm()
  expect(await left).toBe(true)
  expect(payments.paidFor('cart')).toMatchObject([{ amount: 500 }])
})

test('given up and asked for again, even after a restart, it is the same payment: paid meanwhile, it counts', async () => {
  const { db, service, payments, answer } = await till()
  const { code, link } = payments.requestPayment('cart', 500)
  expect(await payments.stopAwaiting(code)).toBe(false)
  expect(payments.requestPayment('cart', 600).code).not.toBe(code)
  expect(payments.requestPayment('other', 500).code).not.toBe(code)

  // A second instance shares only the database with the first. Code and link come out the same
  // because the code and the time of the request are stored, and the link is signed from them.
  const restarted = new VoucherPayments(db, service)
  expect(restarted.requestPayment('cart', 500)).toMatchObject({ code, link })
  answer(code, { status: 'paid', amount: 500 })
  await restarted.lookForPayments('cart')
  expect(restarted.paidFor('cart')).toMatchObject([{ code }])
  expect(await restarted.awaitPayment(code)).toBe(true)
  // A paid request is never handed out again, even while no sale has the payment yet.
  expect(restarted.requestPayment('cart', 500).code).not.toBe(code)
})

test('paid between the last look and the giving up, it is paid', async () => {
  const { payments, answer } = await till()
  const { code } = payments.requestPayment('cart', 500)
  answer(code, { status: 'paid', amount: 500 })
  expect(await payments.stopAwaiting(code)).toBe(true)
})

test('a silent service holds up nobody who wants to pay in another way', async () => {
  const { payments, answer } = await till()
  const { code } = payments.requestPayment('cart', 500)
  answer(code, () => new Promise(() => undefined))
  const start = performance.now()
  // The last look gets one second, then the store decides. The limit below leaves a margin for
  // slow machines.
  expect(await payments.stopAwaiting(code)).toBe(false)
  expect(performance.now() - start).toBeLessThan(2500)
})

test('without a network the customer’s code proves the payment, and five wrong ones end that', async () => {
  const { server, payments, rows, codeOf } = await till()
  await server.stop()
  const { code } = payments.requestPayment('cart', 500)
  const right = codeOf(code, 500)
  const wrong = right === '000000' ? '000001' : '000000'
  expect(payments.submitCode(code, wrong)).toEqual({ isPaid: false, triesLeft: 4 })
  expect(payments.submitCode(code, `${right.slice(0, 3)} ${right.slice(3)}`)).toMatchObject({ isPaid: true })
  expect(rows()).toMatchObject([{ confirmedVia: 'code' }])

  const next = payments.requestPayment('cart', 700).code
  // The fifth wrong code uses up the last try. The sixth changes nothing, and after that even the
  // right code is refused; only a new request brings five new tries.
  for (const triesLeft of [4, 3, 2, 1, 0, 0])
    expect(payments.submitCode(next, 'x')).toEqual({ isPaid: false, triesLeft })
  expect(payments.submitCode(next, codeOf(next, 700)).isPaid).toBe(false)
  expect(payments.requestPayment('cart', 700)).toMatchObject({ code: expect.not.stringMatching(next), triesLeft: 5 })
})

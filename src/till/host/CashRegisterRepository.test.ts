/*
 * Checks the till sessions against a fresh test database, mostly by writing sales, payments and
 * refunds straight into the tables and comparing the report with sums done by hand. The setup
 * gives Awa an open session with 10,000 francs, and the helpers add rows at minutes counted from
 * its opening, because the time and the user of a row can decide which drawer it belongs to.
 * Further tests cover wrong clocks, the totals kept after each sale, and the report that closing
 * fixes.
 */
import { sql } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { addTestUser } from '../../auth/host/addTestUser'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SyncQueueTable } from '../../data/db/ownTables'
import { createVoucherTables, MonnaieVouchersTable } from '../../data/db/schema/voucherTables'
import { CashRegistersTable, PaymentMethodsTable, PaymentsTable, ReturnsTable, SalesTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { CashRegisterRepository } from './CashRegisterRepository'

const [cash, wave, card, secondCash] = [1, 4, 6, 99]
/**
 * Months count from zero in a Date, so this is nine o'clock on 4 May, local time.
 */
const nine = new Date(2026, 4, 4, 9)
const after = (minutes: number) => new Date(nine.getTime() + minutes * 60_000)

let db: AppDatabase
let registers: CashRegisterRepository
let awa: number
let ibou: number
/** Awa's session, open since nine with 10,000 francs. */
let session: number

beforeEach(() => {
  db = testDatabase()
  registers = new CashRegisterRepository(db)
  awa = addTestUser(db)
  ibou = addTestUser(db, { name: 'Ibou' })
  // Written without openRegister, so this session has no ledger row until closeRegister adds one.
  session = db.insert(CashRegistersTable, { userId: awa, openedAt: nine, openingAmount: 10_000 })
})

const report = (id = session) => registers.buildSessionReport(id)

function pay(saleId: number, paymentMethodId: number, amount: number, createdAt: Date, userId = awa): void {
  db.insert(PaymentsTable, { saleId, paymentMethodId, amount, userId, createdAt })
}

/** Sold by Awa ten minutes after nine, unless the values say otherwise. */
function sell(
  total: number,
  paid: [method: number, amount: number][],
  values: Partial<typeof SalesTable.$inferInsert> = {},
) {
  // The number of sales so far gives each sale its own reference: T0, then T1.
  const reference = `T${db.select().from(SalesTable).all().length}`
  const createdAt = values.createdAt ?? after(10)
  const received = paid.reduce((sum, [, amount]) => sum + amount, 0)
  // A sale of 7,000 paid with 10,000 gives 3,000 back. One that is paid short gives no change, and
  // what is missing is credit.
  const changeAmount = Math.max(0, received - total)
  const sale = { reference, total, changeAmount, createdAt, userId: awa, priceTypeId: 1, cashRegisterId: session }
  // The values come last, so that a test can replace any default, such as the status or the
  // session.
  const id = db.insert(SalesTable, { ...sale, status: 'completed', ...values })
  for (const [method, amount] of paid) pay(id, method, amount, createdAt, values.userId)
  return id
}

test('a user has one open session, and a new shop has none', () => {
  expect(() => registers.openRegister(awa, 0)).toThrow('Une caisse est déjà ouverte pour cet utilisateur')
  expect(registers.openRegister(ibou, 0)).toMatchObject({ status: 'open', openingAmount: 0, closedAt: null })
})

test('the drawer holds what came in as cash, without the change', () => {
  expect(report()).toMatchObject({ salesCount: 0, expectedCash: 10_000, paymentsByMethod: [], userName: 'Awa' })
  sell(7_000, [[cash, 10_000]], { discountAmount: 500 })
  sell(5_000, [
    [card, 2_000],
    [wave, 3_000],
  ])
  sell(9_000, [[cash, 9_000]], { status: 'cancelled' })
  // The cancelled 9,000 is counted apart and leaves the drawer alone. The 10,000 received less
  // 3,000 of change makes 7,000 in cash, which with the opening amount gives 17,000.
  expect(report()).toMatchObject({
    ...{ salesCount: 2, salesTotal: 12_000, discountTotal: 500, cancelledCount: 1, cancelledTotal: 9_000 },
    ...{ cashSales: 7_000, cardTotal: 2_000, mobileMoneyTotal: 3_000, creditSold: 0, expectedCash: 17_000 },
    paymentsByMethod: [
      { name: 'Espèces', amount: 7_000 },
      { name: 'Carte Bancaire', amount: 2_000 },
      { name: 'Wave', amount: 3_000 },
    ],
  })
})

test('change given as a voucher stays in the drawer', () => {
  createVoucherTables(db)
  const saleId = sell(7_000, [[cash, 10_000]])
  db.insert(MonnaieVouchersTable, { saleId, kid: 1, code: 'A', amount: 2_000, issuedAt: 0, token: '' })
  // Of the 3,000 due as change, 2,000 went out as a voucher and 1,000 in coins. So 9,000 of the
  // 10,000 received stays, and the drawer should hold 19,000.
  expect(report()).toMatchObject({ cashSales: 9_000, voucherChange: 2_000, creditSold: 0, expectedCash: 19_000 })
  // The customer gets back the price alone, and keeps the voucher.
  db.run(sql`update sales set status = 'cancelled'`)
  // The customer takes back 7,000 of the 9,000 that had stayed. The 2,000 behind the voucher
  // remains on top of the opening 10,000.
  expect(report()).toMatchObject({ cashSales: 0, cancelledVoucherChange: 2_000, expectedCash: 12_000 })
})

test('movements and cash refunds change what the drawer should hold', () => {
  registers.addMovement(session, { category: 'deposit', amount: 5_000, reason: '  ', userId: awa })
  registers.addMovement(session, {
    category: 'supplier',
    amount: 2_000,
    reason: ' Lait ',
    reference: 'F12',
    userId: awa,
  })
  // Gives the refunds by the original method something to draw on: up to 4,000 can go back by
  // card.
  pay(1, card, 4_000, after(1))
  const back = { saleId: 1, userId: awa, total: 2_500, refundMethod: 'cash' as const, createdAt: after(5) }
  db.insert(ReturnsTable, { ...back, reference: 'R1' })
  db.insert(ReturnsTable, { ...back, reference: 'R2', refundMethod: 'original' })
  db.insert(ReturnsTable, { ...back, reference: 'R3', createdAt: after(-5) })
  db.insert(ReturnsTable, { ...back, reference: 'R4', userId: ibou })
  // R1 alone is a cash refund of this session. R2 goes back by card, R3 dates from before the
  // opening, and R4 was made by Ibou.
  expect(report()).toMatchObject({ refundCount: 1, refundTotal: 2_500, cashIn: 5_000, cashOut: 2_000 })
  // 10,000 at the opening, plus 5,000 put in, less 2,000 taken out and 2,500 refunded.
  expect(report().expectedCash).toBe(10_500)
  // By card went back what had been paid so; the rest of the next refund is cash.
  db.insert(ReturnsTable, { ...back, reference: 'R5', refundMethod: 'original' })
  // R2 used 2,500 of the 4,000 paid by card, which leaves 1,500 for R5. Its other 1,000 comes out
  // of the drawer and raises the cash refunds from 2,500 to 3,500.
  expect(report()).toMatchObject({ refundCount: 2, refundTotal: 3_500 })
  expect(report().refundedOtherwise).toEqual([{ name: 'Carte Bancaire', amount: 4_000 }])
  expect(report().movements).toMatchObject([
    { type: 'in', reason: null },
    { type: 'out', reason: 'Lait', reference: 'F12' },
  ])
  expect(() => registers.addMovement(session, { category: 'deposit', amount: 0, userId: awa })).toThrow(
    'Montant invalide',
  )
})

test('credit is collected in the drawer of whoever takes the money', () => {
  const saleId = sell(10_000, [[cash, 6_000]])
  sell(500, [[cash, 2_000]])
  // The first sale leaves 4,000 owing. The second keeps 500 of the 2,000 received, so the drawer
  // holds 10,000 + 6,000 + 500.
  expect(report()).toMatchObject({ creditSold: 4_000, expectedCash: 16_500 })
  const ibous = db.insert(CashRegistersTable, { userId: ibou, openedAt: after(20) })

  // Ibou's session opens at minute 20, after this payment, so the money is expected in Awa's
  // drawer and lowers the credit of her session.
  pay(saleId, cash, 1_000, after(15), ibou)
  expect(report()).toMatchObject({ creditSold: 3_000, expectedCash: 17_500 })
  pay(saleId, cash, 2_000, after(30), ibou)
  pay(saleId, card, 500, after(31), ibou)
  // Paid by goods that came back: nobody handed any money over.
  pay(saleId, new PaymentMethodRepository(db).houseMethodId('avoir'), 300, after(32), ibou)
  expect(report()).toMatchObject({ creditSold: 3_000, expectedCash: 17_500, cardTotal: 0 })
  // What Ibou collects later belongs to his own session, as credit collected and not as sales:
  // 2,000 in cash, and 500 by card that never enters the drawer.
  expect(report(ibous)).toMatchObject({ creditCollectedCash: 2_000, creditCollectedOther: 500, expectedCash: 2_000 })
  expect(report(ibous).paymentsByMethod).toEqual([])
})

test.each([-365, 365])('a till opened with a clock %i days wrong, set right later, expects what went into it', days => {
  const owed = sell(10_000, [])
  pay(owed, cash, 1_000, after(30))
  db.update(CashRegistersTable, { status: 'closed', closedAt: after(60) }, sql`true`)
  // A day has 1,440 minutes. The opening time is a year off in either direction, while the closing
  // time and the later rows follow the right clock.
  const openedAt = after(120 + days * 1440)
  const next = db.insert(CashRegistersTable, { userId: awa, openedAt, closedAt: after(150) })
  sell(500, [[cash, 500]], { cashRegisterId: next, createdAt: openedAt })
  sell(700, [[cash, 700]], { cashRegisterId: next, createdAt: after(130) })
  pay(owed, cash, 300, after(140))
  // Both sales count through their session id, which gives 1,200, and the 300 collected makes
  // 1,500. The 1,000 paid during the earlier session must stay out, even when the wrong opening
  // time lies before it.
  expect(report(next)).toMatchObject({ cashSales: 1_200, creditCollectedCash: 300, expectedCash: 1_500 })
})

test.each([-400, 400])('the clock may move by %i days while a till is open', days => {
  const owed = sell(10_000, [])
  pay(owed, cash, 1_000, after(30))
  registers.closeRegister(report(), 11_000, null)
  // Opened through the repository, so that the ledger notes the last ids in use. Rows added from
  // here on can be told from older ones although their dates are 400 days off.
  const next = registers.openRegister(awa, 0).id
  sell(500, [[cash, 500]], { cashRegisterId: next, createdAt: after(days * 1440) })
  pay(owed, cash, 300, after(days * 1440))
  const back = { saleId: owed, userId: awa, refundMethod: 'cash' as const, createdAt: after(days * 1440) }
  db.insert(ReturnsTable, { ...back, reference: 'R1', total: 100 })
  // 500 sold, plus 300 collected, less 100 refunded. The 1,000 collected before the first session
  // closed isn't counted again.
  expect(report(next)).toMatchObject({ cashSales: 500, creditCollectedCash: 300, expectedCash: 700 })
})

test('each sale brings the totals of its session up to date, whatever has changed since the last', () => {
  const sellAndCount = () => {
    sell(7_000, [
      [cash, 5_000],
      [wave, 1_500],
    ])
    registers.updateRunningTotals(session)
  }
  // The sale and its count are rolled back together. If the count outlived the transaction, the
  // next totals would include a sale that doesn't exist.
  const undone = () => {
    sellAndCount()
    throw new Error('undone')
  }
  // Each of these could make a kept sum wrong: a sale outside the session, a later payment on a
  // counted sale, the cancelling of an older one, and work that is undone. The first changes
  // nothing, for comparison.
  const changes = [
    () => undefined,
    () => sell(4_000, [[cash, 4_000]], { cashRegisterId: null }),
    () => pay(1, cash, 500, after(12)),
    () => db.run(sql`update sales set status = 'cancelled' where id = 2`),
    () => expect(() => db.transaction(undone)).toThrow('undone'),
  ]
  for (const change of changes) {
    sellAndCount()
    change()
    sellAndCount()
    // The same change again, now in one transaction with the next sale, so that the totals are
    // read before anything is committed.
    db.transaction(() => {
      change()
      sellAndCount()
    })
    sellAndCount()
    // An open session's report is computed anew from the records, so it can verify the totals that
    // were added up sale by sale.
    const { salesTotal, cashSales, mobileMoneyTotal, creditSold, salesCount, register } = report()
    expect(register).toMatchObject({ totalSales: salesTotal, totalCash: cashSales, transactionsCount: salesCount })
    expect(register).toMatchObject({ totalMobileMoney: mobileMoneyTotal, totalCredit: creditSold })
  }
})

test('closing fixes the count and the figures of that moment', () => {
  db.hasServer = true
  sell(7_000, [[cash, 5_000]])
  const { register: closed } = registers.closeRegister(report(), 14_500, 'Erreur de monnaie')
  // 10,000 + 5,000 makes 15,000 expected. The 14,500 counted is 500 short, hence the negative
  // difference.
  expect(closed).toMatchObject({
    ...{ status: 'closed', closingAmount: 14_500, expectedAmount: 15_000, difference: -500 },
    ...{ totalSales: 7_000, totalCash: 5_000, totalCredit: 2_000, transactionsCount: 1, notes: 'Erreur de monnaie' },
  })
  expect(db.select().from(SyncQueueTable).all()).toMatchObject([{ tableName: 'cash_registers', operation: 'update' }])

  expect(() => registers.closeRegister(report(), 0, null)).toThrow('Aucune caisse ouverte')
  expect(() => registers.addMovement(session, { category: 'deposit', amount: 5, userId: awa })).toThrow('Aucune caisse')
  // A sale that is cancelled, or paid, later changes nothing in an old report.
  const signed = report()
  expect(signed).toMatchObject({ salesTotal: 7_000, expectedCash: 15_000, register: { difference: -500 } })
  // The payment is dated a minute after the closing, and the cancelling touches a sale that the
  // report includes. Both would show if the report were computed again.
  pay(1, cash, 2_000, new Date(closed.closedAt!.getTime() + 60_000))
  db.run(sql`update sales set status = 'cancelled'`)
  expect(report()).toEqual(signed)
})

test('a cash method without change keeps its whole amount', () => {
  db.insert(PaymentMethodsTable, { id: secondCash, name: 'Devises', slug: 'devises', isCash: true })
  sell(5_000, [
    [cash, 4_000],
    [secondCash, 3_000],
  ])
  // The 7,000 received for 5,000 means 2,000 of change. It is taken from the 4,000 in Espèces, and
  // Devises keeps its 3,000.
  expect(report().paymentsByMethod).toEqual([
    { name: 'Espèces', amount: 2_000 },
    { name: 'Devises', amount: 3_000 },
  ])
})

test('the newest sessions are listed with their users', () => {
  // The newest session belongs to user 999, who has no account, so its name is null. More than 30
  // sessions exist, to reach the limit of the list.
  for (let day = 1; day <= 35; day++)
    db.insert(CashRegistersTable, { userId: day === 35 ? 999 : ibou, openedAt: after(day * 1440) })
  const sessions = registers.recentSessions()
  expect(sessions).toHaveLength(30)
  expect(sessions.slice(0, 2).map(({ userName }) => userName)).toEqual([null, 'Ibou'])
})

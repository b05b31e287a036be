/*
 * Runs the credit calls against a real test database: paying a debt, taking a payment back,
 * listing open credits and drawing up a statement. Sales are inserted directly, with whatever
 * amounts a case needs, while payments go through `CreditCalls` as user 1. Each test starts from a
 * new database with one customer and one open drawer, so ids and ticket numbers count from 1 and
 * the expectations rely on them.
 */
import { eq } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { ActivityJournalRepository } from '../../auth/host/ActivityJournalRepository'
import { actingAs } from '../../auth/host/actingAs'
import { SaleRepository } from '../../checkout/host/SaleRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { ReturnLedgersTable } from '../../data/db/ownTables'
import { CashRegistersTable, CustomersTable, PaymentsTable, ReturnsTable, SalesTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { statementWhatsAppText } from '../AccountStatement'
import { creditReminderText } from '../CreditSale'
import { CreditCalls } from './CreditCalls'
import { CreditService } from './CreditService'
import { CustomersRepository } from './CustomersRepository'

/**
 * Ids of payment methods that the test database already holds; nothing here inserts them.
 */
const cash = 1
const wave = 4
const voucher = 9
let db: AppDatabase
let credits: CreditCalls
let customerId: number

// A negative `creditBalance` is a debt: here 30,000 are owed. The drawer is open because cash
// payments are refused without one. The shop and the PDF documents are left undefined, as only the
// two statement calls of `CreditCalls` use them, and no test here makes those calls.
beforeEach(() => {
  db = testDatabase()
  credits = new CreditCalls(db, new SaleRepository(db), undefined as never, undefined as never)
  customerId = db.insert(CustomersTable, { code: 'C', name: 'Awa Koné', creditBalance: -30_000 })
  db.insert(CashRegistersTable, { userId: 1, openingAmount: 0 })
})

/**
 * Months count from 0, so these are days of May 2026.
 */
const day = (date: number, hour = 0) => new Date(2026, 4, date, hour)
/**
 * The row goes straight into the table, so the customer's `creditBalance` doesn't move with it.
 * The reference counts the sales already there, which makes the first one TKT1.
 */
function sell(values: Partial<typeof SalesTable.$inferInsert>): number {
  const reference = `TKT${db.select().from(SalesTable).all().length + 1}`
  const sale = { reference, customerId, userId: 1, priceTypeId: 1, total: 10_000, paymentStatus: 'partial' as const }
  return db.insert(SalesTable, { ...sale, status: 'completed', createdAt: day(1), ...values })
}
const pay = (saleId: number, amount: number, paymentMethodId = cash) =>
  actingAs(1, () => credits.pay(saleId, { paymentMethodId, amount, reference: null }))
/**
 * Amounts are written with a narrow no-break space between thousands; an ordinary one makes the
 * expected texts readable.
 */
const plain = (text: string) => text.replace(/\u202f/g, ' ')

test('a payment takes off what is due, whatever a return has changed before', () => {
  // 4,000 of the debt went with a return.
  const saleId = sell({ total: 20_000, paidAmount: 5000, dueAmount: 11_000 })
  // The new due amount is 11,000 - 1000 = 10,000. Working it out again as total less paid would
  // give 14,000 and bring back the 4,000 that the return had settled.
  pay(saleId, 1000)
  const sale = () => db.select().from(SalesTable).all()[0]
  expect(sale()).toMatchObject({ paidAmount: 6000, dueAmount: 10_000, paymentStatus: 'partial' })
  expect(new CustomersRepository(db).findById(customerId)?.creditBalance).toBe(-29_000)

  // 10,000 are still due, so 10,001 is the smallest whole amount that is too much. NaN needs its
  // own case because it compares false with any limit.
  for (const [amount, method, message] of [
    [10_001, cash, 'Le montant dépasse le reste à payer'],
    [0, cash, 'Montant invalide'],
    [Number.NaN, cash, 'Montant invalide'],
    [100, voucher, 'mode de paiement'],
  ] as const)
    expect(() => pay(saleId, amount, method)).toThrow(message)
  expect(() => pay(sell({ dueAmount: 500, status: 'cancelled' }), 500)).toThrow("n'attend plus")

  pay(saleId, 10_000)
  expect(sale()).toMatchObject({ dueAmount: 0, paymentStatus: 'paid' })
  // Two rows in all: the refused payments have left none behind.
  expect(db.select().from(PaymentsTable).all()).toMatchObject([{ amount: 1000, userId: 1 }, { amount: 10_000 }])
})

// Follows the payments by their ids: 1 and 2 are cash on two sales, 3 is by Wave, 4 is cash again.
// The expected cash of the drawer is checked along the way, because taking back a cash payment
// must also take its money out of a drawer.
test('a payment of the wrong debt can be taken back, whatever has become of its drawer', () => {
  const saleId = sell({ dueAmount: 10_000 })
  const revocable = () => credits.revocablePayments(saleId).map(({ payment }) => payment.id)
  const registers = new CashRegisterRepository(db)
  const expected = () => registers.buildSessionReport(1).expectedCash
  pay(saleId, 10_000)
  pay(sell({ dueAmount: 500 }), 500)
  expect([revocable(), expected()]).toEqual([[1], 10_500])
  expect(credits.revocablePayments(saleId)).toMatchObject([{ drawerOf: 'Pharmacien titulaire' }])
  const revoke = () => actingAs(1, () => credits.revokePayment(saleId, 1))
  revoke()
  // The one entry is for the payment taken back; the two payments made before it are not in the
  // journal.
  expect(actingAs(1, () => new ActivityJournalRepository(db).loadJournal())).toMatchObject([
    { detail: 'Awa Koné · TKT1 · 10\u202f000 FCFA · reçu par Pharmacien titulaire', userName: 'Pharmacien titulaire' },
  ])
  expect(db.select().from(SalesTable).all()[0]).toMatchObject({ dueAmount: 10_000, paymentStatus: 'partial' })
  // -30,000 + 10,000 + 500 - 10,000 = -29,500: only the payment of the other sale still counts.
  expect(new CustomersRepository(db).findById(customerId)?.creditBalance).toBe(-29_500)
  expect([revocable(), expected()]).toEqual([[], 500])
  expect(revoke).toThrow('ne peut plus')

  pay(saleId, 700, wave)
  const refund = { saleId, userId: 1, reference: 'R', subtotal: 700, total: 700, refundMethod: 'original' } as const
  // The ledger of the return notes 3 as the last payment made before it. Payment 3 can't be taken
  // back any more, while payment 4, made afterwards, still can.
  db.insert(ReturnLedgersTable, { returnId: db.insert(ReturnsTable, refund), lastPayment: 3 })
  expect([revocable(), expected()], 'the goods came back since').toEqual([[], 500])

  pay(saleId, 300)
  registers.closeRegister(registers.buildSessionReport(1), 800, null)
  const revokeNow = () => actingAs(1, () => credits.revokePayment(saleId, 4))
  // The drawer that took the 300 is closed, so the money has to come out of another one, and none
  // is open yet.
  expect(revokeNow).toThrow("Ouvrez d'abord votre caisse")
  const { id } = registers.openRegister(1, 1000)
  revokeNow()
  pay(sell({ dueAmount: 300 }), 300)
  // The new drawer opened with 1000, gave back 300 for payment 4 and took 300 for the new sale.
  expect(registers.buildSessionReport(id).expectedCash, 'it lies with the money of yesterday').toBe(1000)

  const other = sell({ dueAmount: 400 })
  pay(other, 400, wave)
  registers.closeRegister(registers.buildSessionReport(id), 1000, null)
  const next = registers.openRegister(1, 0)
  actingAs(1, () => credits.revokePayment(other, credits.revocablePayments(other)[0]!.payment.id))
  // Money that wasn't cash is listed under its method in the session where it is given back, not
  // in the one where it was received.
  expect(registers.buildSessionReport(next.id).refundedOtherwise).toEqual([{ name: 'Wave', amount: 400 }])
})

test('cash for a credit goes into the drawer of whoever takes it, anything else needs none', () => {
  const saleId = sell({ dueAmount: 500 })
  db.update(CashRegistersTable, { status: 'closed' }, eq(CashRegistersTable.userId, 1))
  expect(() => pay(saleId, 500)).toThrow('Ouvrez la caisse pour encaisser des espèces')
  // The refused cash attempt has left the 500 due, so another method can still settle them with
  // the drawer closed.
  expect(() => pay(saleId, 500, 2)).not.toThrow()
})

// Subtracting such fractions can leave a tiny remainder, and the summary counts a sale with
// anything above 0 due. The last payment must therefore bring the debt to exactly 0.
test('a credit paid in odd parts leaves nothing owed', () => {
  new CustomersRepository(db).update(customerId, { creditBalance: -1000 })
  const saleId = sell({ total: 1000, dueAmount: 1000 })
  for (const amount of [333.33, 333.33, 333.34]) pay(saleId, amount)
  expect(credits.creditSummary()).toEqual({ count: 0, total: 0 })
  expect(credits.situation(customerId).customer.creditBalance).toBe(0)
})

// The four sales are TKT1 to TKT4. TKT2 has no due date and counts as due 30 days after 1 May, on
// the 31st, so it comes after the 9th and the 20th. TKT4 still has 50 due but is marked as paid,
// which keeps it out of the lists and sums.
test('open credits come by their due date, and are found by customer or ticket', () => {
  sell({ dueAmount: 100, dueDate: day(20), paidAmount: 12_000, changeAmount: 2100 })
  sell({ dueAmount: 0.3, createdAt: day(1) })
  sell({ dueAmount: 200, dueDate: day(9), customerId: null })
  sell({ dueAmount: 50, paymentStatus: 'paid' })
  const listed = (search: string) => credits.creditSales(search, 0, 9).map(({ reference }) => reference)
  expect([listed(''), listed('koné awa'), listed('tkt3'), listed('x')]).toEqual([
    ['TKT3', 'TKT1', 'TKT2'],
    ['TKT1', 'TKT2'],
    ['TKT3'],
    [],
  ])
  // Starting from place 1 skips TKT3. The 9900 is what the shop kept: 12,000 handed over less 2100
  // of change.
  expect(credits.creditSales('', 1, 9)).toMatchObject([
    { dueDate: day(20), paidAmount: 9900 },
    { customerName: 'Awa Koné', dueDate: day(31) },
  ])
  expect([credits.creditSummary(), credits.creditSummary('kone')]).toEqual([
    { count: 3, total: 300.3 },
    { count: 2, total: 100.3 },
  ])
  const reminder = creditReminderText(
    'Awa Koné',
    { name: 'Pharmacie', phone: ' 21 ' },
    credits.creditSalesOfCustomer(customerId),
  )
  expect(plain(reminder)).toMatch(
    /^Bonjour Awa Koné,\n\nPetit rappel de \*Pharmacie\* : il reste \*100 FCFA\* à régler sur vos achats :\n\n• 01\/05\/2026 \(TKT1\) : 100 FCFA\n/,
  )
  // The age of the credit depends on the day the test runs, so any number of days will do.
  expect(reminder).toMatch(/\n\nCe crédit date de \d+ jours\.\n\n.*🙏\nPharmacie · Tél\. 21$/)
})

test('a statement shows what moved the account, and nothing else', () => {
  const saleId = sell({ total: 20_000, changeAmount: 500, dueDate: day(31) })
  const payment = { saleId, paymentMethodId: cash }
  // 59 seconds after the sale still counts as paid at the purchase, and 60 seconds is already a
  // later payment. The first line shows 5000 because the 500 of change come off the 5500.
  db.insert(PaymentsTable, { ...payment, amount: 5500, createdAt: new Date(day(1).getTime() + 59_000) })
  db.insert(PaymentsTable, { ...payment, amount: 2000, createdAt: new Date(day(1).getTime() + 60_000) })
  // Each return is worth 3000 + 540 - 40 = 3500 to the customer. R1 paid back 2500 and leaves 1000
  // on the account; R2 paid back everything and gets no line; R3 is a credit note and counts in
  // full.
  const returned = { saleId, customerId, userId: 1, subtotal: 3000, taxAmount: 540, insurerAmount: 40 }
  db.insert(ReturnsTable, { ...returned, reference: 'R1', total: 2500, createdAt: day(3) })
  db.insert(ReturnsTable, { ...returned, reference: 'R2', total: 3500, refundMethod: 'cash', createdAt: day(4) })
  db.insert(ReturnsTable, { ...returned, reference: 'R3', total: 3500, type: 'credit', createdAt: day(5) })

  const statement = new CreditService(db).statement(customerId)
  expect(statement.lines.map(({ label, debit, credit, balance }) => [label, debit - credit, balance])).toEqual([
    ['Achat · ticket TKT1', 20_000, 20_000],
    ["Réglé à l'achat", -5000, 15_000],
    ['Règlement Espèces (ticket TKT1)', -2000, 13_000],
    ['Avoir · retour R1', -1000, 12_000],
    ['Avoir · retour R3', -3500, 8500],
  ])
  const text = plain(statementWhatsAppText(statement, 'Pharmacie'))
  expect(text).toContain('01/05/2026 · Achat · ticket TKT1 : +20 000 FCFA\n')
  expect(text).toContain('\n\n*Solde dû : 8 500 FCFA*\n')

  // Eleven more purchases make 16 lines, one more than the message shows. The purchase of TKT1
  // drops out, and the text begins with what was paid for it on the same day.
  for (let count = 0; count < 11; count++) sell({ total: 1, createdAt: day(6) })
  const [first] = new CreditService(db).statement(customerId).lines.slice(-15)
  const long = statementWhatsAppText(new CreditService(db).statement(customerId), 'Pharmacie')
  expect(long).toContain(`(15 dernières opérations)\n01/05/2026 · ${first!.label}`)
})

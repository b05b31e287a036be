/*
 * Follows insurers' bills from waiting sales through draft, sending, payment and refusal, with the
 * effects on the sale, its payments and the customer's balance. Each test starts from a fresh
 * database with one insurer and one customer. Sales are written straight into the tables by cover,
 * and the small helpers then act on them as user 1 where someone has to be named. Amounts carry
 * over from step to step within a test, so a changed figure or order shifts the expectations after
 * it.
 */
import { eq } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { ActivityJournalRepository } from '../../auth/host/ActivityJournalRepository'
import { actingAs } from '../../auth/host/actingAs'
import { SaleRepository } from '../../checkout/host/SaleRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  CustomersTable,
  InsurerBillsTable,
  InsurersTable,
  PaymentMethodsTable,
  PaymentsTable,
  SaleCoveragesTable,
  SalesTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { billState, outstanding } from '../InsurerBill'
import { CoverageRepository } from './CoverageRepository'
import { CreditService } from './CreditService'
import { InsurerBillCalls } from './InsurerBillCalls'

let db: AppDatabase
let bills: InsurerBillCalls
let insurerId: number
let customerId: number

beforeEach(() => {
  db = testDatabase()
  // The last two arguments are undefined, so these tests can't reach a call that uses them.
  bills = new InsurerBillCalls(db, new SaleRepository(db), undefined as never, undefined as never)
  insurerId = db.insert(InsurersTable, { name: 'Assur', paymentTermDays: 10 })
  customerId = db.insert(CustomersTable, { code: 'C', name: 'Awa' })
})

/** Gives the id of what the insurer owes for it. */
function cover(amount: number, values: Partial<typeof SaleCoveragesTable.$inferInsert> = {}, day = 1): number {
  // Counts the sales so far, giving T0, T1 and so on, so that references differ.
  const reference = `T${db.select().from(SalesTable).all().length}`
  // The patient's share is always 500 on top of the insurer's amount, and the sale starts out
  // fully paid.
  const sale = { reference, userId: 1, priceTypeId: 1, total: amount + 500, paidAmount: amount + 500, customerId }
  const status = 'completed' as const
  // Months count from 0, so the 2 is March.
  const saleId = db.insert(SalesTable, { ...sale, status, paymentStatus: 'paid', createdAt: new Date(2026, 2, day) })
  // The base equals the amount in spite of the rate of 70. Tests that need other values pass them
  // in, and they win over these.
  const covered = { saleId, insurerId, customerId, patientName: 'Awa', rate: 70, baseAmount: amount, amount }
  return db.insert(SaleCoveragesTable, { ...covered, ...values })
}
const coverageOf = (id: number) => db.select().from(SaleCoveragesTable).where(eq(SaleCoveragesTable.id, id)).get()!
const create = () => actingAs(1, () => bills.createBill(bills.pendingByInsurer()[0]!, []))
/**
 * Hands back the bill as it stands now, since sending compares the count and amount that were
 * shown.
 */
const markSent = (id: number) => bills.markSent(id, bills.bill(id))
const pay = (id: number, amount: number) =>
  actingAs(1, () => bills.recordBillPayment(id, { amount, method: 'Virement', reference: ' ', paidOn: new Date() }))
/**
 * A refusal is claimed from the patient unless false is passed, and then it is simply lost.
 */
const refuse = (id: number, amount: number, isClaimed = true) =>
  actingAs(1, () => bills.recordRefusal(id, { amount, isClaimed, reason: ' bon périmé ' }))

test('sales wait by insurer, and a bill takes those that were shown', () => {
  const other = db.insert(InsurersTable, { name: 'Autre' })
  cover(500, { insurerId: other })
  // Only 0.4 is left of this one after the return, less than a franc, so it isn't counted as
  // waiting.
  cover(1000, { returnedAmount: 999.6 })
  cover(1000, { status: 'cancelled' })
  // They leave 2000, 3000 - 1000 = 2000 and 70, together the 4070 of the group. The last one, of 1
  // March, sets its start.
  const [late, early, left] = [cover(2000, {}, 9), cover(3000, { returnedAmount: 1000 }, 4), cover(70)]
  const [group, ...rest] = bills.pendingByInsurer()
  expect(group).toMatchObject({ insurer: { name: 'Assur' }, count: 3, total: 4070, since: new Date(2026, 2, 1) })
  expect(rest).toMatchObject([{ insurer: { name: 'Autre' }, total: 500 }])

  // Comes after the group was read, so it must stay off the bill although it is waiting by then.
  const newcomer = cover(40)
  const id = actingAs(1, () => bills.createBill(group!, [left]))
  // The sale left out is of 1 March, so the period starts with the early one on the 4th.
  const period = { periodFrom: new Date(2026, 2, 4), periodTo: new Date(2026, 2, 9) }
  expect(bills.bill(id)).toMatchObject({
    count: 2,
    billedAmount: 4000,
    bill: { ...period, status: 'draft', userId: 1 },
  })
  expect([late, early, left, newcomer].map(id => coverageOf(id).status)).toEqual([
    'billed',
    'billed',
    'pending',
    'pending',
  ])
  // Of the group as shown, two are billed and one is left out again. The newcomer isn't in it, so
  // nothing remains.
  expect(() => actingAs(1, () => bills.createBill(group!, [left]))).toThrow('Aucune vente à facturer.')
  // To bill are 500 + 70 + 40 = 610 from three sales. The draft's 4000 is already expected.
  expect(bills.summary()).toMatchObject({ toBill: 610, pendingCount: 3, expected: 4000, overdue: 0 })
  bills.removeFromBill(late)
  // With the sale of the 9th gone, the period shrinks to the one day that is left.
  expect(bills.bill(id).bill).toMatchObject({ periodFrom: period.periodFrom, periodTo: period.periodFrom })
})

test('bills are numbered by the month, after the last one', () => {
  const now = new Date()
  // In March 2026 this gives BRD2603-.
  const month = `BRD${String(now.getFullYear()).slice(2)}${String(now.getMonth() + 1).padStart(2, '0')}-`
  const period = { insurerId, periodFrom: now, periodTo: now }
  // The highest number comes before a lower one, and a higher one belongs to another month, so
  // neither the last row nor the overall maximum gives the right answer.
  for (const number of [`${month}0012`, `${month}0007`, 'BRD0001-0099'])
    db.insert(InsurerBillsTable, { ...period, number })
  cover(10)
  expect(bills.bill(create()).bill.number).toBe(`${month}0013`)
})

test('a draft gives its sales back, the last one with the bill; a bill that was sent keeps them', () => {
  const [first, second] = [cover(10, { memberNumber: 'M', holderName: 'Awa' }), cover(20)]
  const id = create()
  bills.removeFromBill(first)
  expect([coverageOf(first), bills.bill(id).count]).toMatchObject([{ status: 'pending', billId: null }, 1])
  bills.removeFromBill(second)
  // A draft without sales doesn't remain: the bill can't be found any more.
  expect(() => bills.bill(id)).toThrow('Bordereau introuvable')

  const sent = create()
  const { saleId } = coverageOf(first)
  const insurers = db.select().from(PaymentMethodsTable).where(eq(PaymentMethodsTable.slug, 'tiers-payant')).get()!.id
  // The voucher's number is also written in the text of the insurer's payment, and a correction
  // has to change it there too.
  db.insert(PaymentsTable, { saleId, paymentMethodId: insurers, amount: 10, reference: 'Assur 70 %, bon B-1001' })
  bills.correctNumbers(first, { voucherNumber: ' B-1010 ', holderName: '' })
  expect(db.select().from(PaymentsTable).get()?.reference).toBe('Assur 70 %, bon B-1010')
  expect(() => pay(sent, 10)).toThrow("Marquez d'abord")
  expect(() => refuse(first, 10)).toThrow("n'est pas encore envoyé")
  // Figures that differ from the bill's own are refused, so nobody sends a bill other than the one
  // they saw.
  expect(() => bills.markSent(sent, { count: 9, billedAmount: 1 })).toThrow('Le bordereau a changé entre-temps')
  markSent(sent)
  const { sentAt, dueDate } = bills.bill(sent).bill
  // The insurer's term of 10 days runs from the sending.
  expect(dueDate!.getTime() - sentAt!.getTime()).toBe(10 * 24 * 3600 * 1000)
  expect(() => bills.removeFromBill(first)).toThrow('Bordereau déjà envoyé.')
  // Numbers can still be corrected after sending. The member number was never passed and stays,
  // while the holder was emptied before and is null.
  bills.correctNumbers(first, { voucherNumber: 'B-1011' })
  expect(coverageOf(first)).toMatchObject({ voucherNumber: 'B-1011', memberNumber: 'M', holderName: null })
})

test('a bill is paid up to what is left of it', () => {
  cover(50_000)
  const id = create()
  markSent(id)
  expect(billState(bills.bill(id)).label).toBe('Envoyé')
  // Below, at and above the limits: nothing, a negative amount, NaN, and one franc more than is
  // owed.
  for (const amount of [0, -5, Number.NaN, 50_001])
    expect(() => pay(id, amount)).toThrow('Montant invalide : il reste 50\u202f000 FCFA à recevoir.')
  pay(id, 20_000)
  expect(billState(bills.bill(id)).label).toBe('Réglé en partie')
  // Moves the due date into the past. Being late then shows before being partly paid.
  db.update(InsurerBillsTable, { dueDate: new Date(2020, 0, 1) }, eq(InsurerBillsTable.id, id))
  expect(billState(bills.bill(id)).label).toBe('En retard')
  expect(bills.summary()).toMatchObject({ expected: 30_000, overdue: 30_000, receivedThisMonth: 20_000 })
  // Less than a franc too much is accepted, and the bill counts as settled with nothing left to
  // expect.
  pay(id, 30_000.4)
  expect(billState(bills.bill(id)).label).toBe('Réglé')
  expect(bills.summary()).toMatchObject({ expected: 0, overdue: 0 })
  expect(bills.bill(id).payments).toMatchObject([{ amount: 20_000, reference: null, userId: 1 }, {}])
})

test('a payment on the wrong bill is taken back once, and the insurer owes it again', () => {
  cover(50_000)
  const id = create()
  markSent(id)
  pay(id, 20_000)
  pay(id, 30_000)
  // In the fresh database the second payment has id 2.
  const revoke = () => actingAs(1, () => bills.revokeBillPayment(id, 2))
  revoke()
  expect(revoke).toThrow('Ce règlement est déjà annulé.')
  expect([billState(bills.bill(id)).label, outstanding(bills.bill(id))]).toEqual(['Réglé en partie', 30_000])
  expect(bills.summary()).toMatchObject({ expected: 30_000, receivedThisMonth: 20_000 })
  // The revoked payment keeps its row with an amount of 0, and its reference tells what it was.
  expect(bills.bill(id).payments).toMatchObject([
    { amount: 20_000, reference: null },
    { amount: 0, reference: 'Annulé : 30\u202f000 FCFA' },
  ])
  const { number } = bills.bill(id).bill
  expect(actingAs(1, () => new ActivityJournalRepository(db).loadJournal())).toMatchObject([
    { title: 'Paiement annulé', detail: `Assur · ${number} · 30\u202f000 FCFA · reçu par Pharmacien titulaire` },
  ])
  // The amount that was freed can be received again, this time without a refusal.
  pay(id, 30_000)
})

test('what an insurer refuses is lost, or becomes the patient’s debt', () => {
  // The second has 500 returned, so at most 1000 of it can be refused.
  const [claimed, lost] = [cover(3000), cover(1500, { returnedAmount: 500 })]
  const { saleId } = coverageOf(claimed)
  const thirdParty = db.select().from(PaymentMethodsTable).where(eq(PaymentMethodsTable.slug, 'tiers-payant')).get()!
  // The two payments make up the sale's 3500: 3000 from the insurer and 500 from the patient.
  db.insert(PaymentsTable, { saleId, paymentMethodId: thirdParty.id, amount: 3000 })
  db.insert(PaymentsTable, { saleId, paymentMethodId: 1, amount: 500 })
  const id = create()
  markSent(id)

  expect(() => refuse(claimed, 3001)).toThrow('Montant refusé invalide.')
  // Two parts with cents add up to exactly 1500, and the checks below need that sum to be whole.
  for (const amount of [1000.43, 499.57]) refuse(claimed, amount)
  expect(() => refuse(claimed, 1501)).toThrow('Montant refusé invalide.')
  expect(() => refuse(lost, 1001, false)).toThrow('Montant refusé invalide.')
  refuse(lost, 400, false)
  expect(coverageOf(claimed)).toMatchObject({ rejectedAmount: 1500, rejectReason: 'bon périmé' })
  const sale = new SaleRepository(db).saleById(saleId)!
  // The 1500 refused leaves the paid side: 3500 - 1500 = 2000. The 400 that is lost belongs to
  // another sale.
  expect(sale).toMatchObject({ paidAmount: 2000, dueAmount: 1500, paymentStatus: 'partial' })
  expect(sale.dueDate!.getTime()).toBeGreaterThan(Date.now() + 29 * 24 * 3600 * 1000)
  // Only the insurer's payment is lowered. What the patient paid stays at 500.
  expect(
    db
      .select()
      .from(PaymentsTable)
      .all()
      .map(({ amount }) => amount),
  ).toEqual([1500, 500])
  // The customer owes the claimed 1500, without the 400 that is lost.
  expect(db.select().from(CustomersTable).where(eq(CustomersTable.id, customerId)).get()?.creditBalance).toBe(-1500)

  // 3000 - 1500 on the first and 1000 - 400 on the second leave 1500 + 600 = 2100.
  expect(outstanding(bills.bill(id))).toBe(2100)
  pay(id, 2000)
  // The sale alone would allow 1500 more, but after the payment the bill has only 100 left, and
  // that limit holds too.
  expect(() => refuse(claimed, 1500)).toThrow('Il ne reste que 100 FCFA attendus sur ce bordereau.')
})

test('a refusal that is taken back moves everything back, and what was paid of it becomes a credit note', () => {
  const sales = new SaleRepository(db)
  const insurers = db.select().from(PaymentMethodsTable).where(eq(PaymentMethodsTable.slug, 'tiers-payant')).get()!.id
  const main = cover(3000)
  const { saleId } = coverageOf(main)
  // A second coverage of the same sale, copied from the first. The id is cleared so that the
  // database gives a new one.
  const complement = db.insert(SaleCoveragesTable, { ...coverageOf(main), id: undefined, amount: 4000 })
  // Raises the sale to 3000 + 4000 + 500, in step with its two coverages and the patient's share.
  db.update(SalesTable, { total: 7500, paidAmount: 7500 }, eq(SalesTable.id, saleId))
  db.insert(PaymentsTable, { saleId, paymentMethodId: 1, amount: 500 })
  for (const amount of [3000, 4000]) db.insert(PaymentsTable, { saleId, paymentMethodId: insurers, amount })
  const paid = () => sales.findSale(saleId)!.payments.map(({ payment }) => payment.amount)
  const balance = () => db.select().from(CustomersTable).where(eq(CustomersTable.id, customerId)).get()!.creditBalance
  // The forecast is made at each call unless an older one is passed, which is how stale figures
  // are tried below.
  const takeBack = (id: number, shown = bills.foreseeRefusalTakenBack(id)) =>
    actingAs(1, () => bills.takeBackRefusal(id, shown))
  const id = create()
  markSent(id)

  refuse(complement, 4000)
  // The refusal empties the payment of its own amount, not the first one of the insurer.
  expect(paid()).toEqual([500, 3000, 0])
  refuse(main, 3000)
  expect([paid(), balance(), billState(bills.bill(id)).label]).toEqual([[500, 0, 0], -7000, 'Réglé'])
  takeBack(main)
  // Only the 3000 moves back: to its payment, to the balance and to what the insurer owes.
  expect([paid(), balance(), outstanding(bills.bill(id))]).toEqual([[500, 3000, 0], -4000, 3000])

  const other = { reference: 'T9', userId: 1, priceTypeId: 1, total: 300, dueAmount: 300, customerId }
  db.insert(SalesTable, { ...other, status: 'completed', paymentStatus: 'pending' })
  // Set by hand to -4000 - 300, because the second sale was written straight into its table.
  db.update(CustomersTable, { creditBalance: -4300 }, eq(CustomersTable.id, customerId))
  const shown = bills.foreseeRefusalTakenBack(complement)
  // The patient pays 1000 of the debt after the forecast was read, so that forecast no longer
  // holds.
  actingAs(1, () => sales.recordCreditPayment(saleId, { paymentMethodId: 2, amount: 1000, reference: null }, 1))
  expect(() => takeBack(complement, shown)).toThrow('Les montants ont changé entre-temps')
  expect(bills.foreseeRefusalTakenBack(complement)).toEqual({ amount: 4000, charged: 4000, paid: 1000 })
  takeBack(complement)
  // The 1000 paid is offset by a payment of -1000 and becomes credit: -4300 + 1000 + 4000 = 700,
  // with the other sale's 300 still counted against it.
  expect([paid(), balance()]).toEqual([[500, 3000, 4000, 1000, -1000], 700])
  expect(sales.saleById(saleId)).toMatchObject({ paidAmount: 7500, dueAmount: 0, paymentStatus: 'paid' })
  // The statement counts the other way round: a credit is negative there.
  expect(new CreditService(db).statement(customerId).lines.at(-1)?.balance).toBe(-700)
  expect(coverageOf(complement)).toMatchObject({ rejectedAmount: 0, rejectReason: null })
  expect(() => takeBack(complement)).toThrow('Ce refus est déjà annulé.')

  // One refusal is lost and one is charged, so the balance goes from 700 to 200 by the second
  // alone.
  refuse(main, 500, false)
  refuse(complement, 500)
  takeBack(main)
  // Taking back the lost one leaves the balance alone. The insurer owes 7000 - 500 = 6500.
  expect([balance(), outstanding(bills.bill(id))]).toEqual([200, 6500])
  // As it was once written down, whoever refused.
  db.update(PaymentsTable, { amount: 2500 }, eq(PaymentsTable.id, 2))
  // The 500 is now missing from the first insurer payment instead of the one of this refusal.
  // Taking it back has to fill up the row that is short.
  db.update(PaymentsTable, { amount: 4000 }, eq(PaymentsTable.id, 3))
  takeBack(complement)
  expect([paid().slice(0, 3), balance()]).toEqual([[500, 3000, 4000], 700])
})

test('a cancelled sale is owed by no insurer, and takes a draft with it that holds no other', () => {
  // Keeps the ids of the sales, since cancelling goes by sale and not by coverage.
  const [first, last] = [cover(10), cover(20)].map(id => coverageOf(id).saleId)
  create()
  const coverages = new CoverageRepository(db)
  expect(coverages.coveragesOfSale(first!)).toHaveLength(1)
  coverages.cancelSaleCoverages(first!)
  expect(coverages.coveragesOfSale(first!)).toEqual([])
  // The draft lives on with the other sale's 20, and goes when that one is cancelled as well.
  expect(bills.bills()).toMatchObject([{ count: 1, billedAmount: 20 }])
  coverages.cancelSaleCoverages(last!)
  expect(bills.bills()).toEqual([])
})

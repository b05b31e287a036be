/*
 * Exercises returns, and the cancellations that share their rules, against one database with its
 * real repositories. `sell` records a sale and its stock movement, `takeBack` returns part of it
 * as user 1, and `stored` and `balance` read back what that did to the sale and to the shared
 * customer. The database, the product and that customer live through the whole run, so the order
 * of the tests matters: they set the stock themselves, compare with a figure read beforehand, or
 * make a customer of their own.
 */
import { eq, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { giveApproval } from '../../auth/host/approvals'
import { PermissionOverrideService } from '../../auth/host/PermissionOverrideService'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { SaleCancellation } from '../../checkout/host/SaleCancellation'
import { type NewSale, SaleRepository } from '../../checkout/host/SaleRepository'
import { debtTakenBack } from '../../checkout/saleFigures'
import { statementBalance } from '../../customers/AccountStatement'
import { CoverageRepository } from '../../customers/host/CoverageRepository'
import { CreditService } from '../../customers/host/CreditService'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import { InsurerBillCalls } from '../../customers/host/InsurerBillCalls'
import { billedFor } from '../../customers/InsurerBill'
import {
  InsurerBillsTable,
  InsurersTable,
  SaleCoverageItemsTable,
  SaleCoveragesTable,
  SalesTable,
} from '../../data/db/tables'
import { testDatabase, testOwner } from '../../data/db/testDatabase'
import { runForPage } from '../../link/host/pages'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { type NewReturn, ReturnRepository } from './ReturnRepository'

const db = testDatabase()
const sales = new SaleRepository(db)
const paymentMethods = new PaymentMethodRepository(db)
const returns = new ReturnRepository(db)
const stock = new StockRepository(db)
const customers = new CustomersRepository(db)
const customerId = customers.insert({ name: 'Awa' })
const productId = new ProductRepository(db).insertProduct({ name: 'Sirop', sku: 'SIROP', tracksBatches: true })
const [cash, orange] = [1, 2]

interface SaleChanges extends Partial<NewSale> {
  article?: number
  quantity?: number
  paid?: number
  method?: number
}

/**
 * Sells 3 at 1000 in cash unless told otherwise. What `paid` leaves open is asked of the
 * customer's credit note, and becomes a debt as far as that credit falls short: 3 sold with 2000
 * paid and no credit leave 1000 due.
 */
function sell(changes: SaleChanges = {}) {
  // The four fields taken out here are shorthands of this helper. The rest are real fields of a
  // sale and are spread last below, so they replace the defaults, `payments` included.
  const { article = productId, quantity = 3, paid = quantity * 1000, method = cash, ...sale } = changes
  const names = { productName: 'Sirop', variantName: null, sku: null, notes: null }
  const line = { productId: article, variantId: null, quantity, ...names }
  const recorded = sales.createSale({
    cashRegisterId: null,
    customerId: null,
    userId: 1,
    priceTypeId: 1,
    notes: null,
    items: [{ ...line, unitPrice: 1000, costPrice: 600, taxRate: 0 }],
    payments: [{ paymentMethodId: method, amount: paid, reference: null }],
    paidByCreditNote: quantity * 1000 - paid,
    ...sale,
  })
  sales.recordStockForSale(recorded, 1)
  // Each sale made here has a single line, so its id is enough to name what comes back.
  return { ...recorded, itemId: sales.itemsOf(recorded.id)[0]!.id }
}
type Sold = ReturnType<typeof sell>

/**
 * `refund` is what the customer was told, and has to match what the repository works out, or the
 * return is refused. `changes` comes last and can replace any field, the lines included.
 */
const takeBack = (sold: Sold, quantity: number, refund: number, changes: Partial<NewReturn> = {}) =>
  actingAs(1, () =>
    returns.createReturn({
      saleId: sold.id,
      lines: [{ saleItemId: sold.itemId, quantity, restock: true }],
      type: 'refund',
      refundMethod: 'cash',
      reason: '',
      notes: '',
      refund,
      ...changes,
    }),
  )
const stored = (sold: Sold) => sales.saleById(sold.id)
const balance = () => customers.findById(customerId)?.creditBalance

test('goods come back at what was paid for them, into their lots, and no more than were sold', () => {
  // Stock and lot both start at 10. The sale of 3 leaves 7, and the one that goes back on the
  // shelf makes 8 in both.
  stock.setStockTo(productId, 1, 10)
  const lots = new LotService(db)
  const lotId = lots.addLot({ productId, quantity: 10 })
  const sold = sell({ discountPercent: 10 })
  // With 10 % off, one piece was paid 900, so 1000 is refused.
  expect(() => takeBack(sold, 1, 1000)).toThrow('Le montant à rembourser a changé')
  // The quantity is checked before the amount, which is why this message comes first although the
  // refund is 0.
  expect(() => takeBack(sold, 0, 0)).toThrow('Quantité invalide pour Sirop')
  expect(takeBack(sold, 1, 900)).toMatchObject({ total: 900, refundMethod: 'cash', notes: null })
  expect([stock.stockQuantityOf(productId), lots.findLot(lotId)?.quantity]).toEqual([8, 8])
  expect(() => takeBack(sold, 3, 2700)).toThrow('Sirop : il ne reste que 2 à retourner.')
  expect(takeBack(sold, 2, 1800, { lines: [{ saleItemId: sold.itemId, quantity: 2, restock: false }] }).total).toBe(
    1800,
  )
  // The last two came back without being restocked, so neither figure has moved.
  expect([stock.stockQuantityOf(productId), lots.findLot(lotId)?.quantity]).toEqual([8, 8])
  expect(() => takeBack(sold, 1, 900)).toThrow('Sirop : déjà retourné.')
})

test('a narcotic that comes back is always entered in its register', () => {
  const sold = sell()
  // The product becomes a narcotic only after the sale: what counts is its list on the day of the
  // return.
  new MedicineRepository(db).setList(productId, 'narcotic')
  const before = stock.stockQuantityOf(productId)
  // The line asks for no restocking, yet the stock has to rise by one.
  takeBack(sold, 1, 1000, { lines: [{ saleItemId: sold.itemId, quantity: 1, restock: false }] })
  // The product is shared, so it must stop being a narcotic before the tests that follow.
  new MedicineRepository(db).deleteForProduct(productId)
  expect(stock.stockQuantityOf(productId)).toBe(before + 1)
})

test('what was deleted since it was sold goes into no stock that nobody sees', () => {
  const sold = sell()
  const products = new ProductRepository(db)
  const before = stock.stockQuantityOf(productId)
  products.deleteProduct(productId)
  // Restocking is asked for by default here, and the deletion overrides it.
  takeBack(sold, 1, 1000)
  // Brought back because the later tests sell the same product, and so that its stock can be
  // compared.
  products.updateProduct(productId, { isActive: true, deletedAt: null })
  expect(stock.stockQuantityOf(productId)).toBe(before)
})

test('what comes back of a lot that was taken out of the stock stays off the shelf, unless somebody says otherwise', () => {
  const lots = new LotService(db)
  stock.setStockTo(productId, 1, 20)
  const expiryDate = new Date(2090, 0, 1)
  // Two lots of 2 and 3 under one batch number. The sale of 4 below is more than either holds, so
  // one of them can't serve it alone.
  const [, withdrawn] = [2, 3].map(quantity => lots.addLot({ productId, quantity, batchNumber: 'IB77', expiryDate }))
  // Looked up under user 1, because the search also asks which drawer would pay the current user.
  const lineOf = ({ reference }: Sold) => actingAs(1, () => returns.findReturnableSale(reference)?.lines[0])
  const sold = sell({ quantity: 4 })
  expect(lineOf(sold)).toMatchObject({ restocks: true })
  lots.writeOffLot(withdrawn!, 1)
  expect(lineOf(sold)).toMatchObject({ restocks: false, withdrawnLot: 'IB77' })
})

test('the same way back is cash only when all was paid in cash', () => {
  // Both returns ask for the original way. The one paid in cash is stored as `cash`, the other
  // keeps `original`.
  const methodOf = (method: number) => takeBack(sell({ method }), 1, 1000, { refundMethod: 'original' }).refundMethod
  expect([methodOf(cash), methodOf(orange)]).toEqual(['cash', 'original'])
})

test('a debt is lowered before anything is handed back', () => {
  // Of 3000 only 2000 is paid and this customer has no credit yet, so 1000 is owed and the balance
  // is -1000.
  const sold = sell({ customerId, paid: 2000 })
  expect(balance()).toBe(-1000)
  // Two pieces are worth 2000: 1000 wipes out the debt, and only the other 1000 is told to the
  // customer and credited.
  const returned = takeBack(sold, 2, 1000, { type: 'credit' })
  expect(returned).toMatchObject({ total: 1000, refundMethod: null, notes: 'Déduit de la dette de la vente : 1000 F' })
  // Lowering the debt is no payment: `paidAmount` stays at 2000, and `debtTakenBack` accounts for
  // the 1000 that is neither paid nor due.
  expect(stored(sold)).toMatchObject({ dueAmount: 0, paymentStatus: 'paid', paidAmount: 2000 })
  expect(debtTakenBack(stored(sold)!)).toBe(1000)
  // The balance goes from -1000 to 0 with the debt, then to 1000 with the credit note.
  expect(balance()).toBe(1000)
})

test('an insurer stops paying what came back, unless the bill has gone', () => {
  const insurerId = db.insert(InsurersTable, { name: 'Mutuelle', defaultRate: 70 })
  // The odd split of 2000 into 999 and 1001 makes halves that need rounding once a single piece
  // comes back.
  const payments = [
    { paymentMethodId: cash, amount: 999, reference: null },
    { paymentMethodId: paymentMethods.findBySlug('tiers-payant')!.id, amount: 1001, reference: null },
  ]
  // Each call makes a sale with its own draft bill, so that one bill can disappear while the next
  // is sent.
  const insured = (number: string) => {
    const sold = sell({ quantity: 2, customerId: customers.insert({ name: 'Ibou' }), payments })
    const period = { periodFrom: new Date(), periodTo: new Date() }
    const billId = db.insert(InsurerBillsTable, { ...period, number, insurerId })
    const part = { amount: 1001, baseAmount: 2000 }
    const coverage = { ...part, saleId: sold.id, insurerId, patientName: 'Awa', rate: 50, billId }
    const coverageId = db.insert(SaleCoveragesTable, coverage)
    const item = { ...part, coverageId, saleItemId: sold.itemId, productName: 'Sirop', quantity: 2 }
    db.insert(SaleCoverageItemsTable, item)
    return { sold, billId, coverageId }
  }
  takeBack(insured('BOR-0').sold, 2, 999)
  expect(db.select().from(InsurerBillsTable).all(), 'nothing is left to bill').toEqual([])
  const { sold, billId, coverageId } = insured('BOR-1')
  // One piece of 1000 takes half of 1001 off the insurer, rounded to 501, and leaves 499 for the
  // customer.
  expect(takeBack(sold, 1, 499).insurerAmount).toBe(501)
  db.update(InsurerBillsTable, { status: 'sent', sentAt: new Date() }, eq(InsurerBillsTable.id, billId))
  expect(() => takeBack(sold, 1, 500)).toThrow('Article déjà facturé à Mutuelle (bordereau BOR-1)')
  // The insurer still had 500 to pay, 1001 less 501, and rejects all of it. That alone doesn't
  // reopen the sale: the return stays refused until the patient is charged with the share.
  db.update(SaleCoveragesTable, { rejectedAmount: 500 }, eq(SaleCoveragesTable.id, coverageId))
  expect(() => takeBack(sold, 1, 500), 'refused at the expense of the shop').toThrow('Article déjà facturé')
  actingAs(1, () => sales.chargeRefusedShare({ id: coverageId, saleId: sold.id }, 500))
  // The 1000 of the last piece is now the patient's alone: 500 cancels the refused share they had
  // come to owe, and 500 is handed back.
  expect(takeBack(sold, 1, 500), 'refused, and owed by the patient').toMatchObject({ insurerAmount: 0, total: 500 })
  expect(stored(sold)?.dueAmount).toBe(0)
  // Still the 501 of the first return, since the second took nothing off the insurer.
  expect(db.get(sql`select returned_amount from ${SaleCoveragesTable} where id = ${coverageId}`)).toEqual({
    returned_amount: 501,
  })
  // The call refuses before it needs the last two collaborators, so they are left undefined.
  const bills = new InsurerBillCalls(db, sales, undefined as never, undefined as never)
  expect(() => bills.foreseeRefusalTakenBack(coverageId)).toThrow('Des articles de cette vente ont été rendus')
})

test('an insurer is told what the customer kept, also where a ceiling leaves its part as it was', () => {
  const insurers = paymentMethods.findBySlug('tiers-payant')!.id
  const payments = [cash, insurers, insurers].map((paymentMethodId, place) => ({
    paymentMethodId,
    amount: [600, 800, 600][place]!,
    reference: null,
  }))
  const sold = sell({ quantity: 2, payments })
  // Records one insurer's part of the sale: `baseAmount` is what its rate applies to, `amount`
  // what it pays.
  const cover = (rate: number, baseAmount: number, amount: number) => {
    const part = { baseAmount, amount }
    const insurerId = db.insert(InsurersTable, { name: `${rate} %` })
    const coverageId = db.insert(SaleCoveragesTable, { ...part, rate, saleId: sold.id, insurerId, patientName: 'Awa' })
    const item = { coverageId, saleItemId: sold.itemId, productName: 'Sirop', quantity: 2 }
    db.insert(SaleCoverageItemsTable, { ...item, ...part })
  }
  // 80 % of 2000 would be 1600 but is held at 800. The second insurer then covers 50 % of the 1200
  // that is left, which is 600.
  cover(80, 2000, 800)
  cover(50, 1200, 600)
  const told = () =>
    new CoverageRepository(db).coveragesOfSale(sold.id).map(({ base, coverage }) => [base, billedFor(coverage)])
  const before = told()
  // One piece of 1000 is kept. The first insurer still pays its 800, the second 50 % of the
  // remaining 200, and the customer 100 instead of 600, hence 500 back.
  takeBack(sold, 1, 500)
  expect([before, told()]).toEqual([
    [
      [2000, 800],
      [1200, 600],
    ],
    [
      [1000, 800],
      [200, 100],
    ],
  ])
})

test('the month’s returns are summed by where the money went', () => {
  // Earlier tests have made returns in the same month, so only the differences are compared.
  const { count, refunded, credited } = returns.monthSummary()
  takeBack(sell(), 1, 1000)
  takeBack(sell({ customerId }), 2, 2000, { type: 'credit' })
  expect(returns.monthSummary()).toEqual({ count: count + 2, refunded: refunded + 1000, credited: credited + 2000 })
  expect(returns.monthSummary(new Date(2100, 0, 1)).count).toBe(0)
})

test("a sale is cancelled with a manager's PIN alone, once, and gives everything back", async () => {
  stock.setStockTo(productId, 1, 10)
  // Earlier returns have left a balance on this customer; the cancellation must bring it back to
  // exactly this figure.
  const debt = balance()!
  const sold = sell({ customerId, paid: 1000 })
  const cancellation = new SaleCancellation(db)
  const page = { id: 'test', userId: 1 }
  // The reason is given with spaces around it, quotes and a line break inside: it has to be
  // trimmed and otherwise kept, in the sale's notes and in the log.
  const cancel = (id: number) => runForPage(page, () => cancellation.cancelSale(id, ' "Erreur"\nde saisie '), 'cancel')
  expect(() => cancel(sold.id)).toThrow("Autorisation d'un responsable requise")
  const pins = new PermissionOverrideService(db)
  expect(await runForPage(page, () => pins.authoriseCancellation('000000', 'cancel'))).toBeUndefined()
  // The PIN is given for the key `cancel`, the same one that the cancellation runs under.
  await runForPage(page, () => pins.authoriseCancellation(testOwner.ownerPin, 'cancel'))
  const moneyBack = [
    { method: 'Espèces', drawerOf: null, amount: 1000 },
    { method: 'Avoir', amount: 2000 },
  ]
  // Foreseeing only tells: the sale is still `completed` afterwards.
  expect(actingAs(1, () => cancellation.foresee(sold.id)).moneyBack).toEqual(moneyBack)
  expect(stored(sold)?.status).toBe('completed')
  expect(cancel(sold.id)).toEqual({ reference: sold.reference, lineCount: 1, moneyBack })
  expect(stored(sold)).toMatchObject({ status: 'cancelled', notes: '[ANNULÉE] "Erreur"\nde saisie' })
  expect([stock.stockQuantityOf(productId), balance()]).toEqual([10, debt])
  expect(() => cancel(sold.id)).toThrow('Cette vente est déjà annulée')

  const returned = sell()
  takeBack(returned, 1, 1000)
  expect(() => cancel(returned.id)).toThrow('Cette vente a déjà des retours')
  const log = db.get<{ new_values: string }>(sql`select new_values from activity_logs where action = 'sale_cancelled'`)
  expect(JSON.parse(log!.new_values)).toMatchObject({ authorizedBy: 1, reason: '"Erreur"\nde saisie' })
  // Counts over the whole database, so the refused attempts have cancelled nothing.
  expect(db.select().from(SalesTable).where(eq(SalesTable.status, 'cancelled')).all()).toHaveLength(1)
})

test('a credit note pays what the customer owes for other sales, then what they buy next', () => {
  // A customer of its own, so that the balance starts at zero.
  const customerId = customers.insert({ name: 'Binta' })
  const owed = sell({ customerId, paid: 2500 })
  takeBack(sell({ customerId }), 2, 2000, { type: 'credit' })
  // Of the 2000 credited, 500 pays the older sale and 1500 stays on the balance.
  expect([stored(owed)?.dueAmount, customers.findById(customerId)?.creditBalance]).toEqual([0, 1500])
  // The first sale takes 1000 of the 1500. The next finds only 500 there, so 500 of it stays due.
  const other = sell({ customerId, quantity: 1, paid: 0 })
  const next = sell({ customerId, quantity: 1, paid: 0 })
  const owes = () => statementBalance(new CreditService(db).statement(customerId))
  // The statement counts what the customer owes, so its sign is the opposite of the balance.
  expect([stored(next)?.dueAmount, customers.findById(customerId)?.creditBalance, owes()]).toEqual([500, -500, 500])
  giveApproval(db, 1, 'sales.cancel', 1, { key: 'other' })
  runForPage({ id: 'test', userId: 1 }, () => new SaleCancellation(db).cancelSale(other.id, 'Erreur'), 'other')
  // The cancelled sale gives its 1000 back: 500 pays what was due on the next sale, and 500
  // remains as credit.
  expect([stored(next)?.dueAmount, customers.findById(customerId)?.creditBalance, owes()]).toEqual([0, 500, -500])
})

test('the same way back, what a credit note has paid goes back on it, and the rest as money', () => {
  const customerId = customers.insert({ name: 'Kader' })
  takeBack(sell({ customerId }), 2, 2000, { type: 'credit' })
  const { refunded, credited } = returns.monthSummary()
  // Paid with 1000 in cash and 2000 from the credit note, which brings the balance to 0.
  const mixed = sell({ customerId, paid: 1000 })
  const standing = () => [
    customers.findById(customerId)?.creditBalance,
    statementBalance(new CreditService(db).statement(customerId)),
  ]
  expect(standing()).toEqual([0, 0])
  const sameWay = { refundMethod: 'original' } as const
  // The credit note is served first. It can take all of this piece, so the return is stored as a
  // credit although a refund was asked for.
  expect(takeBack(mixed, 1, 1000, sameWay)).toMatchObject({ type: 'credit', total: 1000, refundMethod: null })
  // Told while all of it was still to go back so.
  const ways = { paidOtherwise: 0, paidByCreditNote: 2000 }
  expect(() => takeBack(mixed, 2, 2000, { ...sameWay, ways })).toThrow('Le montant à rembourser a changé')
  // Only 1000 can still go back on the credit note, so the 2000 is split: 1000 of credit beside a
  // refund of 1000 in money.
  expect(takeBack(mixed, 2, 2000, sameWay)).toMatchObject({ type: 'refund', total: 1000 })
  expect(standing()).toEqual([2000, -2000])
  // The split return counts on both sides: 1000 is refunded, and 1000 from each of the two returns
  // is credited.
  expect(returns.monthSummary()).toMatchObject({ refunded: refunded + 1000, credited: credited + 2000 })
  expect(sales.loadSaleDetails(stored(mixed)!).refunded).toBe(3000)
})

test.each(['return', 'cancellation'])(
  'a %s fills the gap of what was sold below zero before it fills the lots',
  way => {
    // `way` serves as the SKU as well, which keeps the two products apart, and further down as the
    // key of the approval.
    const lotted = new ProductRepository(db).insertProduct({ name: 'Collyre', sku: way, tracksBatches: true })
    stock.setStockTo(lotted, 1, 2)
    const lots = new LotService(db)
    const lotId = lots.addLot({ productId: lotted, quantity: 2 })
    const older = sell({ quantity: 2, article: lotted })
    // The lot is empty by now, so this sale takes the stock to -1 without drawing on a lot.
    sell({ quantity: 1, article: lotted })
    if (way === 'return') takeBack(older, 2, 2000)
    else {
      giveApproval(db, 1, 'sales.cancel', 1, { key: way })
      runForPage({ id: 'test', userId: 1 }, () => new SaleCancellation(db).cancelSale(older.id, 'Erreur'), way)
    }
    // Two come back: one lifts the stock from -1 to 0, and only the other goes into the lot.
    expect([stock.stockQuantityOf(lotted), lots.findLot(lotId)?.quantity]).toEqual([1, 1])
  },
)

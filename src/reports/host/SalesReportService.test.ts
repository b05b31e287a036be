/*
 * Checks the sales report against small hand-made sales, payments, returns and cancellations in a
 * fresh test database. `beforeEach` refills the shared `db`, `syrup` and `labour`, which `sell`,
 * `bottle` and `compute` read at the moment they are called, so these belong inside a test. Apart
 * from the test of local days, the period is May 2026, and rows are placed at or around its ends
 * to see in which figure each one lands.
 */
import { eq, sql } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { quoteService, repairLabour } from '../../catalog/houseArticles'
import { SaleRepository } from '../../checkout/host/SaleRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PromotedLinesTable, ReturnCreditsTable } from '../../data/db/ownTables'
import { createVoucherTables, MonnaieVouchersTable } from '../../data/db/schema/voucherTables'
import {
  CategoriesTable,
  PaymentsTable,
  ProductsTable,
  ReturnItemsTable,
  ReturnsTable,
  SaleCoveragesTable,
  SaleItemsTable,
  type SalesTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { marginPercent, netTrade, profitOf } from '../SalesReport'
import { SalesReportService } from './SalesReportService'
import { sellAt, type TestLine } from './testSales'

/**
 * Both ends count and sale times are read in whole seconds, so 23:59:59 is the last moment of May.
 * Without an offset the strings are local time, as are the report's days.
 */
const may = { from: new Date('2026-05-01T00:00'), to: new Date('2026-05-31T23:59:59') }

let db: AppDatabase
let syrup: number
let labour: number

beforeEach(() => {
  db = testDatabase()
  // The category is already deleted, and the product below is named otherwise than `bottle` sells
  // it: a report still has to find the category's name, and takes a product's label from the line
  // sold.
  const categoryId = db.insert(CategoriesTable, { name: 'Sirops', slug: 'sirops', deletedAt: new Date() })
  syrup = db.insert(ProductsTable, { name: 'Sirop renommé', sku: 'SIR', categoryId })
  labour = db.insert(ProductsTable, { name: repairLabour.name, sku: repairLabour.sku })
})

const sell = (at: string, lines: TestLine[], values?: Partial<typeof SalesTable.$inferInsert>) =>
  sellAt(db, at, lines, values)
const bottle = (quantity = 1): TestLine => ({ product: syrup, name: 'Sirop', quantity, price: 1000, cost: 600 })
const compute = (userId?: number) => new SalesReportService(db).compute(may, userId)

test('a discount is shared among the lines; what lacks its purchase price is named', () => {
  const free = db.insert(ProductsTable, { name: quoteService.name, sku: quoteService.sku })
  const line = (product: number, name: string) => ({ product, name, quantity: 1, price: 2000, cost: 0 })
  // The lines come to 4000 + 2000 + 2000 = 8000, so a discount of 800 leaves 0.9 of each: 3600,
  // 1800 and 1800. The sale falls in the last second that counts.
  sell('2026-05-31T23:59:59', [bottle(4), line(free, 'Mallette'), line(labour, 'Pose')], {
    discountAmount: 800,
    taxAmount: 90,
  })
  // One second past the end, so it stays out, as the cancelled sale below does for its status.
  sell('2026-06-01T00:00', [bottle()])
  sell('2026-05-20T12:00', [bottle()], { status: 'cancelled' })
  // Two lines have a cost of 0, but labour is bought from nobody: only `Mallette` is told as
  // lacking its purchase price.
  const report = compute()
  expect(report).toMatchObject({
    salesCount: 1,
    totalSales: 7200,
    taxCollected: 90,
    discountsGranted: 800,
    itemRevenue: 7200,
    itemCost: 2400,
    linesWithoutCost: 1,
    revenueWithoutCost: 1800,
    productsWithoutCost: ['Mallette'],
    byCategory: [
      { label: 'Sirops', quantity: 4, revenue: 3600, cost: 2400, revenueWithoutCost: 0 },
      { label: 'Sans catégorie', quantity: 2, revenue: 3600, cost: 0, revenueWithoutCost: 1800 },
    ],
    byDay: [{ day: new Date('2026-05-31T00:00'), salesCount: 1, salesTotal: 7200, revenue: 7200, cost: 2400 }],
  })
  // (7200 - 2400) / 7200: revenue without a known cost is still part of the whole.
  expect(marginPercent(netTrade(report))).toBeCloseTo(66.67)
})

test('each service stands under its own name, also when one is paid back', () => {
  // All three lines share one product id. Services are summed by label, or 6000 would stand in one
  // row under the first name.
  const work = (name: string) => ({ product: labour, name, quantity: 1, price: 2000, cost: 0 })
  const saleId = sell('2026-05-04T10:00', [work('Écran'), work('Batterie'), work('Écran')])
  // Skips the first line, so that the return points at `Batterie`.
  const [, battery] = db.select().from(SaleItemsTable).where(eq(SaleItemsTable.saleId, saleId)).all()
  const back = { reference: 'R', saleId, userId: 1, createdAt: new Date('2026-05-05T09:00') }
  const returned = { productId: labour, productName: 'Batterie', quantity: 1, unitPrice: 2000, subtotal: 2000 }
  const returnId = db.insert(ReturnsTable, back)
  db.insert(ReturnItemsTable, { ...returned, returnId, saleItemId: battery!.id, total: 2000 })
  // What came back cancels the one sold, 2000 - 2000, yet the row stays listed at zero.
  expect(compute().byProduct).toMatchObject([
    { label: 'Écran', quantity: 2, revenue: 4000 },
    { label: 'Batterie', quantity: 0, revenue: 0 },
  ])
})

test('a promotion lowers what its own articles have brought', () => {
  const saleId = sell('2026-05-04T10:00', [bottle(2), { ...bottle(2), product: labour }], { discountAmount: 1400 })
  const { id: saleItemId } = db.select().from(SaleItemsTable).where(eq(SaleItemsTable.saleId, saleId)).get()!
  db.insert(PromotedLinesTable, { saleItemId, discount: 1000 })
  expect(compute()).toMatchObject({ itemRevenue: 2600, byProduct: [{ revenue: 800 }, { revenue: 1800 }] })
})

test('a return counts in its own period, at what was handed back, for whoever took it', () => {
  // Sold in April by user 1 and taken back in May by user 2, so `compute(2)` finds a return but no
  // sale.
  const saleId = sell('2026-04-30T10:00', [bottle(3)], { userId: 1 })
  const { id: saleItemId } = db.select().from(SaleItemsTable).where(eq(SaleItemsTable.saleId, saleId)).get()!
  const back = { reference: 'R', saleId, userId: 2, insurerAmount: 300, createdAt: new Date('2026-05-02T09:00') }
  const returnId = db.insert(ReturnsTable, back)
  const item = { returnId, productId: syrup, productName: 'Sirop rendu', quantity: 2, unitPrice: 1000 }
  db.insert(ReturnItemsTable, { ...item, saleItemId, subtotal: 1800, total: 1800 })
  // No sale line has this id, so the join drops the item: 1800 is returned, not 1850.
  db.insert(ReturnItemsTable, { ...item, saleItemId: 999, subtotal: 50, total: 50 })
  const report = compute(2)
  // The cost is that of the sale line, 2 × 600. Returns are not entered in any day, hence the
  // empty `byDay`.
  expect(report).toMatchObject({
    salesCount: 0,
    returnsCount: 1,
    returnedRevenue: 1800,
    returnedCost: 1200,
    byProduct: [{ label: 'Sirop rendu', quantity: -2, revenue: -1800, cost: -1200 }],
    byCategory: [{ label: 'Sirops', quantity: -2 }],
    byDay: [],
  })
  expect(report.paymentsByMethod).toEqual(new Map([['Tiers payant', -300]]))
  // -1800 + 1200 = -600, and a revenue below zero yields no percentage.
  expect([profitOf(netTrade(report)), marginPercent(netTrade(report))]).toEqual([-600, undefined])
  expect(compute(1).returnsCount).toBe(0)
})

test('what a discount leaves of goods that all came back, less than a franc, has no margin', () => {
  const saleId = sell('2026-05-04T10:00', [bottle(), { ...bottle(2), product: labour }], { discountAmount: 200 })
  const { id: saleItemId } = db.select().from(SaleItemsTable).where(eq(SaleItemsTable.saleId, saleId)).get()!
  const returnId = db.insert(ReturnsTable, {
    reference: 'R',
    saleId,
    userId: 1,
    createdAt: new Date('2026-05-04T11:00'),
  })
  const item = { returnId, saleItemId, productId: syrup, productName: 'Sirop', quantity: 1, unitPrice: 1000 }
  // The bottle has brought 1000 × 2800 / 3000 = 933.33, of which 933 is handed back.
  db.insert(ReturnItemsTable, { ...item, subtotal: 933, total: 933 })
  const [line] = compute().byProduct
  expect(line).toMatchObject({ quantity: 0, cost: 0 })
  expect(line!.revenue).toBeCloseTo(0.333)
  // Reckoned plainly, 0.333 of revenue at no cost would be a margin of 100 percent.
  expect(marginPercent(line!)).toBeUndefined()
})

test('change leaves the cash, except what was given as a voucher; what is left of nothing is not listed', () => {
  const pay = (saleId: number, paymentMethodId: number, amount: number) =>
    db.insert(PaymentsTable, { saleId, paymentMethodId, amount })
  const saleId = sell('2026-05-04T10:00', [bottle(8)], { changeAmount: 1500, dueAmount: 70 })
  pay(saleId, 1, 10_000)
  // 0.4 is below the tolerance and disappears, while 0.5 is kept. Method 77 has no row of its own,
  // so its 20 goes under `Autre`.
  pay(saleId, 2, 0.4)
  pay(saleId, 3, 0.5)
  pay(saleId, 77, 20)
  // Asked before the voucher tables exist: all the change is taken off, 10,000 - 1500.
  expect(compute().paymentsByMethod.get('Espèces')).toBe(8500)

  createVoucherTables(db)
  // 500 of the change was given as a voucher, so only 1000 left the drawer. The voucher of sale
  // 999 belongs to no sale of the period and changes nothing.
  db.insert(MonnaieVouchersTable, { saleId, kid: 1, code: 'A', amount: 500, issuedAt: 0, token: '' })
  db.insert(MonnaieVouchersTable, { saleId: 999, kid: 1, code: 'B', amount: 200, issuedAt: 0, token: '' })
  expect(compute().paymentsByMethod).toEqual(
    new Map([
      ['Espèces', 9000],
      ['MTN MoMo', 0.5],
      ['Autre', 20],
    ]),
  )
  expect(compute().creditDue).toBe(70)
})

test('what a debt has brought in another month than its sale is told apart', () => {
  const debts = new Map(['2026-04-30', '2026-05-31'].map(day => [day, sell(`${day}T10:00`, [bottle(5)])]))
  // User 2 takes each payment, while the sales are user 1's: that is what tells the two apart
  // further down.
  const pay = (day: string, at: string, amount: number, paymentMethodId = 1) => {
    const createdAt = new Date(`${at}T09:00`)
    db.insert(PaymentsTable, { saleId: debts.get(day)!, paymentMethodId, amount, userId: 2, createdAt })
  }
  // Sold and paid before May, so it is in none of the figures.
  pay('2026-04-30', '2026-04-30', 100)
  pay('2026-04-30', '2026-05-02', 2000)
  pay('2026-05-31', '2026-05-31', 300)
  // Counts with the 300 in `paymentsByMethod`, which goes by the date of the sale, and once more
  // in `paidLater`.
  pay('2026-05-31', '2026-06-01', 4000)
  const creditNote = new PaymentMethodRepository(db).houseMethodId('avoir')
  // A credit note brings no money: this 50 is missing from `debtsCollected`, but the 60 below does
  // show in `paidLater`.
  pay('2026-04-30', '2026-05-02', 50, creditNote)
  pay('2026-05-31', '2026-06-02', 60, creditNote)
  expect(compute()).toMatchObject({
    paymentsByMethod: new Map([
      ['Espèces', 4300],
      ['Avoir', 60],
    ]),
    paidLater: new Map([
      ['Espèces', 4000],
      ['Avoir', 60],
    ]),
    debtsCollected: new Map([['Espèces', 2000]]),
  })
  // The 2000 belongs to an April sale and the 4000 came after the end, which leaves 300.
  expect(compute(1).paidToColleagues).toEqual(new Map([['Espèces', 300]]))
  // The one who took the money has sold nothing.
  expect(compute(2)).toMatchObject({ paidLater: new Map(), debtsCollected: new Map([['Espèces', 2300]]) })
})

test('what goods that come back take off a debt is told, that of another month apart', () => {
  // Each return is worth 900 + 100 and pays back 300, which lowers the debt by 700. The second
  // also credits 50, hence 650; only its date makes it a later one.
  const back = { saleId: sell('2026-05-31T10:00', [bottle(5)]), userId: 1, subtotal: 900, taxAmount: 100, total: 300 }
  db.insert(ReturnsTable, { ...back, reference: 'R1', createdAt: new Date('2026-05-31T11:00') })
  const returnId = db.insert(ReturnsTable, { ...back, reference: 'R2', createdAt: new Date('2026-06-01T11:00') })
  db.insert(ReturnCreditsTable, { returnId, amount: 50 })
  expect(compute()).toMatchObject({ debtsReturned: 700, debtsReturnedLater: 650 })
})

test('what insurers refuse in another month is told apart, until they pay it after all', () => {
  const saleId = sell('2026-05-31T10:00', [bottle(5)])
  const paymentMethodId = new PaymentMethodRepository(db).findBySlug('tiers-payant')!.id
  db.insert(PaymentsTable, { saleId, paymentMethodId, amount: 3500 })
  const covered = { saleId, insurerId: 1, patientName: 'Awa', rate: 70, baseAmount: 5000, amount: 3500 }
  const share = { id: db.insert(SaleCoveragesTable, covered), saleId }
  const sales = new SaleRepository(db)
  // The 800 moves from the insurer, 3500 - 800 = 2700, to what the customer owes. The charge is
  // dated after May, so it is also told as refused later.
  sales.chargeRefusedShare(share, 800)
  expect(compute()).toMatchObject({
    paymentsByMethod: new Map([['Tiers payant', 2700]]),
    creditDue: 800,
    refusedLater: 800,
  })
  expect(compute(2).refusedLater).toBe(0)
  sales.takeBackRefusedShare(share, { charged: 800, paid: 0 })
  expect(compute()).toMatchObject({ creditDue: 0, refusedLater: 0 })
})

test('a sale is told apart that was cancelled in another month', () => {
  const cancel = (soldAt: string, cancelledAt: string, price: number) => {
    const values = { status: 'cancelled', taxAmount: price / 10, updatedAt: new Date(cancelledAt) } as const
    sell(soldAt, [{ ...bottle(), price }], values)
  }
  cancel('2026-04-30T10:00', '2026-04-30T11:00', 100)
  // Cancelled in the very first moment of May, which already counts.
  cancel('2026-04-30T10:00', '2026-05-01T00:00', 2000)
  cancel('2026-05-31T10:00', '2026-05-31T11:00', 300)
  cancel('2026-05-31T10:00', '2026-06-01T00:00', 4000)
  // Sold before the period and cancelled after it, so May has nothing to tell of it.
  cancel('2026-04-30T10:00', '2026-06-01T00:00', 50_000)
  expect(compute()).toMatchObject({
    salesCount: 0,
    earlierCancelled: { count: 1, total: 2000, tax: 200 },
    cancelledLater: { count: 1, total: 4000, tax: 400 },
  })
  expect(compute(2).earlierCancelled.count).toBe(0)
})

test('a day is a local one, however long the clocks make it', () => {
  const { TZ } = process.env
  // Has to be set before the dates below are parsed. On 29 March 2026 the clocks go forward there,
  // and the day has 23 hours.
  process.env.TZ = 'Europe/Paris'
  try {
    // 24 hours after the first midnight it is already 01:00 on the 30th: days of a fixed length
    // would count the third sale on the 29th.
    for (const at of ['2026-03-29T00:10', '2026-03-29T23:50', '2026-03-30T00:00']) sell(at, [bottle()])
    const days = new SalesReportService(db).days({
      from: new Date('2026-03-29T00:00'),
      to: new Date('2026-03-31T00:00'),
    })
    expect(days.map(({ day, salesCount, revenue }) => [day.getDate(), salesCount, revenue])).toEqual([
      [29, 2, 2000],
      [30, 1, 1000],
    ])
  } finally {
    process.env.TZ = TZ
  }
})

test('a year has more sales than a statement takes values', () => {
  // SQLite by default binds at most 32,766 values, so a query that listed the ids of 40,000 sales
  // would fail. The sales are a second apart, and need no lines for their count and total.
  db.run(sql`
    with recursive number(n) as (select 1 union all select n + 1 from number where n < 40000)
    insert into sales (reference, user_id, price_type_id, subtotal, total, status, created_at)
    select 'T' || n, 1, 1, 10, 10, 'completed', ${may.from} + n from number`)
  expect(compute()).toMatchObject({ salesCount: 40_000, totalSales: 400_000 })
})

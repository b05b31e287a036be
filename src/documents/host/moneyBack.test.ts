/*
 * Sells the same two items in different ways, undoes each sale by cancelling it or by taking the
 * goods back, and checks that stock, customer accounts, insurer claims and the cash drawer end
 * where they should. The tests share one database and, up to the last test, one till session, so
 * they compare figures from before and after instead of fixed totals. The last test closes that
 * session, so a test that needs it open has to come earlier.
 */
import { eq, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { addTestUser } from '../../auth/host/addTestUser'
import { PermissionOverrideService } from '../../auth/host/PermissionOverrideService'
import { type Cart, type CartLine, cartTotal, emptyCart } from '../../cart/Cart'
import { coverFromDatabase } from '../../cart/host/coverFromDatabase'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { SaleCalls } from '../../checkout/host/SaleCalls'
import { SaleCancellation } from '../../checkout/host/SaleCancellation'
import { type MoneyBack, meansOf } from '../../checkout/moneyBack'
import { formatMoney } from '../../common/format'
import { statementBalance } from '../../customers/AccountStatement'
import { insurerTotal } from '../../customers/CoverageResult'
import { CoverageStep } from '../../customers/host/CoverageStep'
import { CreditService } from '../../customers/host/CreditService'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import {
  InsurersTable,
  PatientInsurancesTable,
  PaymentMethodsTable,
  PaymentsTable,
  type Sale,
  SaleCoveragesTable,
} from '../../data/db/tables'
import { testDatabase, testOwner } from '../../data/db/testDatabase'
import { runForPage } from '../../link/host/pages'
import { StockRepository } from '../../stock/host/StockRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import { computeReturnAmounts } from '../returnAmounts'
import { ReturnRepository } from './ReturnRepository'

const [cash, orange] = [1, 2]
interface Payment {
  by?: number
  /** Of what the customer has to pay: the rest is credit, or change. */
  part: number
  /** The rest by telephone, not later. */
  isShared?: boolean
  isInsured?: boolean
  discount?: Partial<Cart>
}
/**
 * The text fills the %s of the test's title. With 1000 due, a part of 1.5 hands over 1500 and 0.4
 * hands over 400; the missing 600 is credit, or a second payment when isShared is set.
 */
const payments: [string, Payment][] = [
  ['in cash, with change', { part: 1.5 }],
  ['by telephone', { by: orange, part: 1 }],
  ['in part', { part: 0.4 }],
  ['partly in cash, partly by telephone', { part: 0.4, isShared: true }],
  ['later', { part: 0 }],
  ['with an insurer', { part: 1, isInsured: true }],
  ['with a discount, an insurer, and later', { part: 0.3, isInsured: true, discount: { discountAmount: 501 } }],
]

const db = testDatabase()
const page = { id: 'p', userId: 1 }
const [stock, customers, registers] = [
  new StockRepository(db),
  new CustomersRepository(db),
  new CashRegisterRepository(db),
]
const [returns, credits] = [new ReturnRepository(db), new CreditService(db)]
const insurerId = db.insert(InsurersTable, { name: 'Mutuelle', scope: 'all', defaultRate: 70 })
const session = registers.openRegister(1, 10_000)
/**
 * 18 % of 3 × 1335 is 720.9 and 9 % of 1.5 × 2500 is 337.5: neither is whole, so rounding is put
 * to the test. The half piece also makes for a return of less than one.
 */
const items = [
  { unitPrice: 1335, taxRate: 18, quantity: 3 },
  { unitPrice: 2500, taxRate: 9, quantity: 1.5 },
].map((line, index): CartLine => {
  const names = { productName: `Sirop ${index}`, priceTypeName: 'Détail' }
  const productId = new ProductRepository(db).insertProduct({ name: names.productName, sku: String(index) })
  stock.setStockTo(productId, 1, 10)
  return { ...line, ...names, productId, sentQuantity: 0, allowDecimals: true, priceTypeId: 1 }
})

function sell(customerId: number, { by = cash, part, isShared, isInsured, discount }: Payment): Sale {
  const contract = db.insert(PatientInsurancesTable, { customerId, insurerId, memberNumber: 'M1' })
  const coverage = isInsured ? { vouchers: new Map([[contract, 'B7']]), excluded: new Set<number>() } : undefined
  const cart = { ...emptyCart(`cart-${customerId}`), items, customerId, coverage, ...discount }
  const cover = coverFromDatabase(db)
  // The insurer's share comes from the same cover function that SaleCalls receives, so the figures
  // shown and those recorded are reckoned alike.
  const shown = { total: cartTotal(cart), insurerShare: isInsured ? insurerTotal(cover(cart)!) : 0 }
  const due = shown.total - shown.insurerShare
  const amount = Math.floor(due * part)
  const payments = [{ paymentMethodId: by, amount, reference: 'R' }]
  // The rest is a subtraction, not a second rounding, so the two payments add up to what is due:
  // of 1001, 400 go in cash and 601 by telephone.
  if (isShared) payments.push({ paymentMethodId: orange, amount: due - amount, reference: 'R' })
  const tender = { payments, shown, changeVoucher: 0 }
  const sales = new SaleCalls(db, cover, [new CoverageStep(db)])
  return runForPage(page, () => sales.record(cart, { ...tender, sessionId: session.id }), cart.key).sale
}

async function cancel({ id }: Sale): Promise<MoneyBack[]> {
  // Authorisation and cancellation run for one page and under one key, and the authorisation has
  // to come first.
  const key = `cancel-${id}`
  await runForPage(page, () => new PermissionOverrideService(db).authoriseCancellation(testOwner.ownerPin, key))
  return runForPage(page, () => new SaleCancellation(db).cancelSale(id, 'Erreur'), key).moneyBack
}

/** Piece by piece, which rounds most often. */
function takeAllBack({ id, reference }: Sale): void {
  // Reads the sale again on each turn, since a return changes what is left to take back.
  // Quantities of 3 and 1.5 take five turns: 1, 1, 1, then 1 and 0.5. It ends when no returnable
  // line remains.
  for (;;) {
    const { details, lines, coverages, ownPart } = returns.findReturnableSale(reference)!
    if (!lines[0]) return
    const { item, returnableQuantity } = lines[0]
    const quantity = Math.min(1, returnableQuantity)
    const quantities = new Map([[item.id, quantity]])
    const { refundAmount } = computeReturnAmounts(details.sale, lines, quantities, coverages, ownPart)
    const wanted = { type: 'refund', refundMethod: 'original', reason: '', notes: '', refund: refundAmount } as const
    returns.createReturn({ ...wanted, saleId: id, lines: [{ saleItemId: item.id, quantity, restock: true }] })
  }
}

/**
 * What is compared before and after a sale. SQLite's total gives 0 where sum would give null, so
 * having no pending claims counts the same as claims that have been returned in full.
 */
const standing = (customerId: number) => ({
  stock: items.map(({ productId }) => stock.stockQuantityOf(productId)),
  balance: customers.findById(customerId)!.creditBalance,
  statement: statementBalance(credits.statement(customerId)),
  owed: credits.creditSummary(),
  insurer: db.get(
    sql`select total(amount - returned_amount) as owes from ${SaleCoveragesTable} where status = 'pending'`,
  ),
})

test.each(payments)('a sale paid %s leaves nothing behind, cancelled or taken back', async (_, payment) => {
  for (const undo of [cancel, takeAllBack]) {
    const customerId = customers.insert({ name: 'Awa' })
    const before = standing(customerId)
    const drawer = () => registers.buildSessionReport(session.id).expectedCash
    const cashBefore = drawer()
    const sale = sell(customerId, payment)
    // Without this, a sale that recorded nothing would pass the checks below.
    expect(standing(customerId)).not.toEqual(before)
    await runForPage(page, () => undo(sale))
    expect(standing(customerId)).toEqual(before)
    expect(drawer()).toBe(cashBefore)
  }
})

test('whoever cancels a sale is told what to give back, and from whose drawer', async () => {
  const told = async (payment: Payment) => {
    const sale = sell(customers.insert({ name: 'Awa' }), payment)
    const insured = db.get<{ amount: number }>(
      sql`select total(amount) as amount from ${SaleCoveragesTable} where sale_id = ${sale.id}`,
    )!
    return { own: sale.total - insured.amount, moneyBack: await cancel(sale) }
  }
  const fromDrawer = { method: 'Espèces', drawerOf: 'Pharmacien titulaire' }
  // Half as much again as was due is handed over, but the money to give back is the customer's own
  // share, without the change.
  const insured = await told({ part: 1.5, isInsured: true })
  expect(insured.moneyBack).toEqual([{ ...fromDrawer, amount: insured.own }])
  const shared = await told({ part: 0.4, isShared: true })
  const amount = Math.floor(shared.own * 0.4)
  expect(shared.moneyBack).toEqual([
    { ...fromDrawer, amount },
    { method: 'Orange Money', amount: shared.own - amount },
  ])
  expect((await told({ part: 0 })).moneyBack).toEqual([])

  const sale = sell(customers.insert({ name: 'Awa' }), { part: 1 })
  const { expectedCash } = registers.buildSessionReport(session.id)
  // Leaves 100 in the drawer, so giving the sale's price back in cash falls short by the total
  // less 100, which the message has to name.
  registers.addMovement(session.id, { category: 'withdrawal', amount: expectedCash - 100, userId: 1 })
  const [part] = await cancel(sale)
  expect(meansOf(part!)).toContain(`où il manque ${formatMoney(sale.total - 100)}`)
})

test('what change vouchers have paid comes back in cash', async () => {
  const by = db.insert(PaymentMethodsTable, { name: 'Olvex Monnaie', slug: 'olvex-monnaie', isCash: false })
  for (const undo of [cancel, takeAllBack]) {
    const sale = sell(customers.insert({ name: 'Awa' }), { by, part: 1 })
    // An amount here, hiding the payment method id of the same name. It is read after the sale, so
    // the difference is what the undoing alone took out of the drawer; a deviation of 2 is allowed
    // for.
    const cash = registers.buildSessionReport(session.id).expectedCash
    await runForPage(page, () => undo(sale))
    expect(Math.abs(cash - registers.buildSessionReport(session.id).expectedCash - sale.total)).toBeLessThanOrEqual(2)
  }
})

test('what went back in cash stays so, whatever is paid by telephone once an insurer has refused', async () => {
  const sale = sell(customers.insert({ name: 'Awa' }), { part: 0.4, isShared: true })
  await runForPage(page, () => takeAllBack(sale))
  const drawer = () => registers.buildSessionReport(session.id).expectedCash
  const cash = drawer()
  // Written straight into the table once the goods are back. If the drawer's figure were worked
  // out anew from how the sale has been paid, this telephone payment would shift the split and
  // change it.
  db.insert(PaymentsTable, { saleId: sale.id, paymentMethodId: orange, amount: 5000, userId: 1 })
  expect(drawer()).toBe(cash)
})

test('what was paid by telephone goes back that way, also when the clock has been put back since', async () => {
  const sale = sell(customers.insert({ name: 'Awa' }), { by: orange, part: 1 })
  // Dates the payment a day ahead, later than the return that follows. The way the money goes back
  // must not depend on the payment being the older of the two.
  db.update(PaymentsTable, { createdAt: new Date(Date.now() + 86_400_000) }, eq(PaymentsTable.saleId, sale.id))
  const drawer = () => registers.buildSessionReport(session.id).expectedCash
  const cash = drawer()
  await runForPage(page, () => takeAllBack(sale))
  expect(Math.abs(drawer() - cash)).toBeLessThanOrEqual(2)
})

test('whoever has no till open pays returned goods out of the drawer that sold them', () => {
  const colleague = addTestUser(db)
  const drawer = () => registers.buildSessionReport(session.id).expectedCash
  const cashBefore = drawer()
  const sale = sell(customers.insert({ name: 'Awa' }), { part: 1 })
  // The colleague has opened no register, so the refund falls on user 1's session, whose drawer
  // must end where it began. The lower-case reference shows that the search ignores case.
  runForPage({ id: 'desk', userId: colleague }, () => {
    expect(returns.findReturnableSale(sale.reference.toLowerCase())?.drawerOf).toBe('Pharmacien titulaire')
    takeAllBack(sale)
  })
  expect(Math.abs(drawer() - cashBefore)).toBeLessThanOrEqual(2)
})

test('a sale cancelled after its till was closed is paid back from the one that is open now, be it a colleague’s', async () => {
  const shared = () => sell(customers.insert({ name: 'Awa' }), { part: 0.4, isShared: true })
  const before = registers.buildSessionReport(session.id)
  await cancel(shared())
  expect(registers.buildSessionReport(session.id)).toMatchObject({
    refundedOtherwise: before.refundedOtherwise,
    paymentsByMethod: before.paymentsByMethod,
  })
  // Both are sold before the till closes and hold the same items, so cashOut, worked out from the
  // first, also fits the second.
  const [sale, another] = [shared(), shared()]
  registers.closeRegister(registers.buildSessionReport(session.id), 0, null)
  const { id } = registers.openRegister(1, 10_000)
  await cancel(sale)
  const cashOut = Math.floor(sale.total * 0.4)
  const refundedOtherwise = [{ name: 'Orange Money', amount: sale.total - cashOut }]
  expect(registers.buildSessionReport(id)).toMatchObject({ cashOut, refundedOtherwise })

  registers.closeRegister(registers.buildSessionReport(id), 0, null)
  const colleague = addTestUser(db, { name: 'Fatou' })
  // The page still belongs to user 1, whose till is closed; hers is the one left open, so the cash
  // leaves her drawer.
  const hers = registers.openRegister(colleague, 10_000)
  expect(await cancel(another)).toContainEqual({ method: 'Espèces', drawerOf: 'Fatou', amount: cashOut })
  expect(registers.buildSessionReport(hers.id)).toMatchObject({ cashOut })
})

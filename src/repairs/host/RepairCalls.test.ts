/*
 * Runs the repair calls against a test database, from intake to hand-back, and checks what they
 * leave in sales, payments, the till, customer accounts and the stock. The helpers take a device
 * in, load it and hand it back as user 1, with defaults that a test overrides where it matters.
 * Database and till session are shared by the tests, so rows pile up: amounts are compared with
 * what stood before, or read from the latest rows. A test that changes shared rows, such as the
 * customer's balance, changes them for those after it.
 */
import { mkdtempSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { eq, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { PermissionOverrideService } from '../../auth/host/PermissionOverrideService'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { PrescriptionList } from '../../catalog/PrescriptionList'
import { SaleCancellation } from '../../checkout/host/SaleCancellation'
import { SaleRepository } from '../../checkout/host/SaleRepository'
import { startOfDay } from '../../common/days'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import { Secret } from '../../data/db/Secret'
import {
  CashMovementsTable,
  CashRegistersTable,
  CustomersTable,
  ProductReviewsTable,
  RepairsTable,
  StockMovementsTable,
  UsersTable,
} from '../../data/db/tables'
import { testDatabase, testOwner } from '../../data/db/testDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { buildSaleInvoiceDocument } from '../../documents/buildSaleInvoiceDocument'
import { taxByRate } from '../../documents/CommercialDocument'
import { ReturnRepository } from '../../documents/host/ReturnRepository'
import { runForPage } from '../../link/host/pages'
import type { PdfDocuments } from '../../printing/host/PdfDocuments'
import type { PrinterService } from '../../printing/host/PrinterService'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { ShopIdentity } from '../../settings/host/ShopIdentity'
import { StockRepository } from '../../stock/host/StockRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import type { HandBackChoice } from '../handBackFigures'
import type { RepairDraft } from '../RepairDraft'
import { repairTotal, shownRepair, unbilledEstimate } from '../RepairJob'
import { RepairCalls } from './RepairCalls'
import { UnlockCodes } from './UnlockCodes'

const db = testDatabase()
/**
 * Each call gets a temporary folder of its own, so two sets of codes share no preferences, just as
 * two tills would.
 */
const codes = (device: string) => new UnlockCodes(new PreferencesStore(mkdtempSync(join(tmpdir(), device))))
/**
 * The printer and the PDF service have no methods here, so a test that came to print would throw.
 */
const repairs = new RepairCalls(
  db,
  codes('till'),
  new ShopIdentity(new SettingsRepository(db), tmpdir()),
  {} as PrinterService,
  {} as PdfDocuments,
)
const products = new ProductRepository(db)
/**
 * The one open session that advances, refunds and payments of these tests go to, unless a test
 * passes null.
 */
const sessionId = db.insert(CashRegistersTable, { userId: 1, openingAmount: 0 })
const cash = 1
const transfer = db.get<{ id: number }>(sql`select id from payment_methods where is_cash = 0 and is_active = 1`)!.id
const customerId = db.insert(CustomersTable, { code: 'CLI0002', name: 'Awa' })

/**
 * The blank device type is deliberate, as the last test expects it to become "Téléphone". There is
 * no `unlockCode` key either, which is what lets an update with this draft keep a stored code.
 */
const draft: RepairDraft = {
  customerId,
  customerName: '',
  customerPhone: '',
  deviceType: ' ',
  brand: '',
  model: '',
  serialNumber: '',
  accessories: '',
  condition: '',
  problem: 'Écran cassé',
  diagnosis: '',
  estimatedPrice: 0,
  promisedAt: null,
  technicianId: null,
  notes: '',
}
const owner = <Answer>(work: () => Answer) => actingAs(1, work)
const takeIn = (changes: Partial<RepairDraft> = {}, advance = 0) =>
  owner(() => repairs.create({ ...draft, ...changes }, advance, sessionId))
const load = (id: number) => owner(() => repairs.load(id))!
/**
 * Passing null means that no till is open; only leaving the argument out falls back to the shared
 * session.
 */
const handBack = (id: number, choice: Partial<HandBackChoice>, session: number | null = sessionId) =>
  owner(() => {
    const usual = { amountReceived: 0, paymentMethodId: cash, warrantyDays: 30, comment: '' }
    // What was "seen" is loaded just before the call, so it agrees with the repair unless `choice`
    // brings an older `shown`, which wins by being spread last.
    return repairs.handBack(id, { ...usual, shown: shownRepair(load(id)), ...choice }, session)
  })
/**
 * Above zero the shop owes the customer, as a credit note; below zero it is the customer's debt.
 */
const balance = (customer = customerId) => new CustomersRepository(db).findById(customer)!.creditBalance
/**
 * Rows become pairs of category and amount, oldest first, so that `slice` and `at(-1)` pick the
 * latest movements.
 */
const drawer = () =>
  db.all(sql`select category, amount from ${CashMovementsTable} order by id`).map(row => Object.values(row as object))

// With 15,000 billed and 5000 in advance, 10,000 is due: 20,000 received is recorded in full as a
// payment and gives 10,000 in change. With 3000 billed, only 3000 of the advance pays the sale and
// 2000 goes back. With 20,000 billed, 10,000 received leaves 5000 on the account.
test.each([
  // total, advance, received: what the sale is paid with, what is left of it, what goes back to the customer
  [15_000, 5000, 10_000, [5000, 10_000], 0, 0, 0],
  [15_000, 5000, 20_000, [5000, 20_000], 0, 0, 10_000],
  [3000, 5000, 0, [3000], 0, 2000, 0],
  [20_000, 5000, 10_000, [5000, 10_000], 5000, 0, 0],
])('%i billed, %i in advance, %i received', (total, advance, received, payments, due, refund, change) => {
  // Earlier rows of this table have already moved the same drawer and the same customer's balance,
  // so only the difference says anything.
  const before = drawer().length
  const owed = balance()
  const id = takeIn({}, advance)
  owner(() => repairs.addFreeLine(id, { description: 'Main-d’œuvre', quantity: 1, unitPrice: total }))
  owner(() => repairs.changeStatus(id, 'ready', ''))
  const { saleId, ...returned } = handBack(id, { amountReceived: received })
  expect(returned).toEqual({ advanceRefunded: refund, change })
  expect(db.all(sql`select amount from payments where sale_id = ${saleId} order by id`)).toEqual(
    payments.map(amount => ({ amount })),
  )
  expect(db.get(sql`select due_amount from sales where id = ${saleId}`)).toEqual({ due_amount: due })
  expect(balance()).toBe(owed - due)
  // The payment and the change write no cash movement of their own; only the advance, and what is
  // returned of it, appear here.
  expect(drawer().slice(before)).toEqual([
    ['repair_deposit', advance],
    ...(refund > 0 ? [['repair_refund', refund]] : []),
  ])
  expect(load(id).repair).toMatchObject({ status: 'delivered', saleId, warrantyUntil: expect.any(Date) })
  expect(() => handBack(id, {})).toThrow('Cet appareil a déjà été rendu')
  expect(() => owner(() => repairs.changeStatus(id, 'ready', ''))).toThrow('Cette réparation est terminée')
})

// The hand-back compares what the page has shown with the repair as it is now. Here the page has
// seen a ready device and 5000 to pay.
test('what another page adds to a repair, or undoes, while it is being handed back is no silent debt', () => {
  const id = takeIn()
  const add = (unitPrice: number) =>
    owner(() => repairs.addFreeLine(id, { description: 'Pose', quantity: 1, unitPrice }))
  add(5000)
  owner(() => repairs.changeStatus(id, 'ready', ''))
  const shown = shownRepair(load(id))
  const changed = 'Cette réparation vient de changer'
  // The balance is now 8000, so accepting the 5000 would leave 3000 as a debt that nobody was told
  // about.
  add(3000)
  expect(() => handBack(id, { shown, amountReceived: 5000 })).toThrow(changed)
  // Items come oldest first, so index 1 is the line of 3000. The balance is 5000 again, and the
  // status alone makes the next attempt differ from what was shown.
  owner(() => repairs.removeItem(load(id).items[1]!.id))
  owner(() => repairs.changeStatus(id, 'diagnosis', ''))
  expect(() => handBack(id, { shown, amountReceived: 5000 })).toThrow(changed)
})

// The line at 0 keeps the total at 0, so the estimate still counts as unbilled although the repair
// has a line.
test('an estimate is billed once, though two pages ask about it', () => {
  const id = takeIn({ estimatedPrice: 25_000 })
  owner(() => repairs.addFreeLine(id, { description: 'Soudure', quantity: 1, unitPrice: 0 }))
  expect(unbilledEstimate(load(id))).toBe(25_000)
  // The second call finds the estimate billed already; it must neither throw nor add another
  // 25,000.
  for (const _page of [1, 2]) owner(() => repairs.billEstimate(id, 25_000))
  expect(repairTotal(load(id))).toBe(25_000)
})

// Without a line there is nothing to bill, so the device ends as "returned" instead of "delivered"
// and gets no warranty despite the 30 days asked for.
test('a device nothing was done to goes back without a sale, its advance out of the till', () => {
  const id = takeIn({}, 2000)
  // The 2000 has to come out of a till, so an open session is needed even though no sale is made.
  expect(() => handBack(id, {}, null)).toThrow('Ouvrez la caisse pour encaisser')
  expect(handBack(id, {})).toEqual({ saleId: null, advanceRefunded: 2000, change: 0 })
  expect(load(id).repair).toMatchObject({ status: 'returned', warrantyUntil: null })
})

test('the wrong device that was handed back is taken back on the same day, with its advance', () => {
  const id = takeIn({}, 2000)
  owner(() => repairs.changeStatus(id, 'in_progress', ''))
  // `expect(takeBack)` lets vitest call it without arguments, which gives it the shared session.
  const takeBack = (session: number | null = sessionId) => owner(() => repairs.cancelHandBack(id, session))
  expect(takeBack, 'it is in the workshop').toThrow('ne peut plus')
  handBack(id, {})
  expect(() => takeBack(null)).toThrow('Ouvrez la caisse')
  takeBack()
  // The repair goes back to the status it had before the hand-back, not to "ready", and its
  // advance is paid in again.
  expect(load(id).repair).toMatchObject({ status: 'in_progress', depositAmount: 2000, deliveredAt: null })
  expect(drawer().slice(-2)).toEqual([
    ['repair_refund', 2000],
    ['repair_deposit', 2000],
  ])
  handBack(id, {})
  // Moves the hand-back to before today began, the one condition that now rules out taking the
  // device back.
  db.update(RepairsTable, { deliveredAt: startOfDay(new Date(), -1) }, eq(RepairsTable.id, id))
  expect(takeBack).toThrow('ne peut plus')
})

// Once there is a sale, the hand-back is undone by cancelling that sale, not through
// `cancelHandBack`.
test('a hand-back that is cancelled gives the advance back as well, and can be billed again', async () => {
  const id = takeIn({}, 2000)
  owner(() => repairs.addFreeLine(id, { description: 'Pose', quantity: 1, unitPrice: 5000 }))
  owner(() => repairs.changeStatus(id, 'ready', ''))
  const { saleId } = handBack(id, { amountReceived: 3000 })
  const page = { id: 'test', userId: 1 }
  // The owner's PIN has to be accepted for this page before the cancellation runs under the same
  // page, hence the `await`.
  await runForPage(page, () => new PermissionOverrideService(db).authoriseCancellation(testOwner.ownerPin, 'cancel'))
  runForPage(page, () => new SaleCancellation(db).cancelSale(saleId!, 'Erreur'), 'cancel')
  // The rest is no longer among the session's sales.
  expect(drawer().at(-1)).toEqual(['other_out', 2000])
  // Events come newest first, so the cancellation is at index 0.
  expect(load(id).events[0]!.note).toMatch(/annulée \(Erreur\)/)
  // The advance was given back with the sale, so the deposit is 0 and the second hand-back asks
  // for the whole 5000, not 3000.
  const open = { status: 'ready', saleId: null, depositAmount: 0, warrantyUntil: null, deliveredAt: null }
  expect(load(id).repair).toMatchObject(open)
  expect(handBack(id, { amountReceived: 5000 }).saleId).not.toBe(saleId)
})

// Of 45,000 entered, 40,500 goes back and 4500 stays; 4501 is then one too many. A negative amount
// would raise the advance, so it is refused as well.
test('an advance that was mistyped is taken back, at most what was paid', () => {
  const id = takeIn({}, 45_000)
  const takeBack = (amount: number) => owner(() => repairs.returnAdvance(id, amount, sessionId))
  takeBack(40_500)
  expect(() => takeBack(4501)).toThrow('Au plus')
  expect(() => takeBack(-1)).toThrow('Montant invalide')
  expect([load(id).repair.depositAmount, drawer().at(-1)]).toEqual([4500, ['repair_refund', 40_500]])
})

// A transfer of 20,000 for 5000 would need 15,000 in change and is refused. The repair stays open
// after that, since the exact amount then goes through.
test('change comes out of the drawer for cash alone', () => {
  const id = takeIn()
  owner(() => repairs.addFreeLine(id, { description: 'Pose', quantity: 1, unitPrice: 5000 }))
  const pay = (amountReceived: number) => handBack(id, { amountReceived, paymentMethodId: transfer })
  expect(() => pay(20_000)).toThrow('La monnaie ne se rend que sur des espèces')
  expect(pay(5000).change).toBe(0)
})

test('a repair that is refunded takes its advance out of the drawer too, and puts nothing into the stock', () => {
  // This hides the outer `cash` inside the test only; the `handBack` helper still pays with the
  // method of that name.
  const cash = () => new CashRegisterRepository(db).buildSessionReport(sessionId).expectedCash
  const before = cash()
  const id = takeIn({}, 2000)
  owner(() => repairs.addFreeLine(id, { description: 'Pose', quantity: 1, unitPrice: 5000 }))
  const saleId = handBack(id, { amountReceived: 3000 }).saleId!
  // The 2000 in advance and the 3000 at the counter both count in the session, and the refund of
  // 5000 has to take out both.
  expect(cash()).toBe(before + 5000)
  const returns = new ReturnRepository(db)
  const { reference } = db.get<{ reference: string }>(sql`select reference from sales where id = ${saleId}`)!
  const [sold] = owner(() => returns.findReturnableSale(reference))!.lines
  expect(sold!.restocks).toBe(false)
  // Asks for a restock on purpose: the line is labour, so the stock below must stay at 0 all the
  // same.
  const lines = [{ saleItemId: sold!.item.id, quantity: 1, restock: true }]
  const wanted = { type: 'refund', refundMethod: 'original', reason: '', notes: '', refund: 5000 } as const
  owner(() => returns.createReturn({ ...wanted, saleId, lines }))
  expect(cash()).toBe(before)
  expect(new StockRepository(db).stockQuantityOf(sold!.item.productId)).toBe(0)
})

// Goes through the refusals in turn: first no registered customer, then a seller without the right
// to sell on credit, then a credit note that has changed since it was shown.
test('a debt takes a customer, and the rights that any credit takes', () => {
  const id = takeIn({ customerId: null, customerName: 'Passant' })
  owner(() => repairs.addFreeLine(id, { description: 'Soudure', quantity: 1, unitPrice: 4000 }))
  expect(() => handBack(id, {})).toThrow('choisissez un client enregistré')
  // The shared draft names the registered customer, which removes the first obstacle.
  owner(() => repairs.update(id, draft))
  const seller = db.insert(UsersTable, {
    name: 'Vendeur',
    email: 'v@korvalo.test',
    password: new Secret('-'),
    roleId: 4,
  })
  // Taken from the role itself, so it stays gone for later tests that share the database.
  db.run(sql`delete from role_permissions where role_id = 4
    and permission_id = (select id from permissions where slug = 'pos.credit_sale')`)
  const choice = { amountReceived: 0, paymentMethodId: null, warrantyDays: 0, comment: '' }
  // The default is worked out at each call, so without an argument the seller has seen the latest
  // state. No session is needed, as no money changes hands.
  const handBackBySeller = (shown = shownRepair(load(id))) =>
    actingAs(seller, () => repairs.handBack(id, { ...choice, shown }, null))
  // Kept from before the credit note exists, to be presented once it does.
  const before = shownRepair(load(id))
  expect(handBackBySeller).toThrow('Il faut le droit')
  db.update(CustomersTable, { creditBalance: 5000 }, eq(CustomersTable.id, customerId))
  expect(() => handBackBySeller(before)).toThrow('L’avoir du client vient de changer')
  expect(handBackBySeller, 'a credit note makes no debt').not.toThrow()
  // The note of 5000 covers the 4000 due, which leaves 1000 and no debt, so the missing right no
  // longer matters.
  expect(balance()).toBe(1000)
})

// In each row 15,000 is billed and 5000 paid in advance, so 10,000 is due. With cash the note goes
// first: 4000 of it and 10,000 received give 4000 in change. With a transfer it only fills the
// gap: 7000 received takes 3000 of the note and leaves 1000.
test.each([
  // The credit note, what is received and how: what the sale is paid with, its debt, the change, what is left of the note
  ['pays all', 12_000, 0, cash, [5000, 10_000], 0, 0, 2000],
  ['goes before cash', 4000, 10_000, cash, [5000, 10_000, 4000], 0, 4000, 0],
  ['goes before a debt', 4000, 1000, cash, [5000, 1000, 4000], 5000, 0, -5000],
  ['completes a transfer', 4000, 7000, transfer, [5000, 7000, 3000], 0, 0, 1000],
  ['is kept by whoever transfers all', 4000, 10_000, transfer, [5000, 10_000], 0, 0, 4000],
])('after the advance, a credit note %s', (what, note, received, method, payments, due, change, left) => {
  // A customer for each row, so that the balance starts at exactly `note`.
  const payer = db.insert(CustomersTable, { code: what.slice(0, 20), name: 'Lycée', creditBalance: note })
  const id = takeIn({ customerId: payer }, 5000)
  owner(() => repairs.addFreeLine(id, { description: 'Pose', quantity: 1, unitPrice: 15_000 }))
  const result = handBack(id, { amountReceived: received, paymentMethodId: method })
  // In order of entry: the advance, what is received, then the credit note; nothing received makes
  // no row.
  const paid = db.all<{ amount: number }>(sql`select amount from payments where sale_id = ${result.saleId} order by id`)
  const sale = new SaleRepository(db).saleById(result.saleId!)!
  expect(paid.map(({ amount }) => amount)).toEqual(payments)
  expect([sale.dueAmount, result.change, balance(payer)]).toEqual([due, change, left])
})

// The stock moves when the part is put on the repair, not when the device is handed back.
test('a part leaves the stock when it is used, once, and comes back when it is not', () => {
  const productId = products.insertProduct({ name: 'Écran', sku: 'ECRAN', costPrice: 700 })
  const stock = new StockRepository(db)
  stock.setStockTo(productId, 1, 1.5)
  const id = takeIn()
  const use = (quantity: number) => owner(() => repairs.addStockPart(id, { productId, quantity, unitPrice: 1000 }))
  expect(() => use(2)).toThrow('Stock insuffisant pour Écran : 1,50 disponible(s)')
  use(1)
  expect(stock.stockQuantityOf(productId)).toBe(0.5)
  // Sold at 1000 and bought at 700, without tax.
  expect(load(id).profit).toBe(300)
  owner(() => repairs.removeItem(load(id).items[0]!.id))
  expect(stock.stockQuantityOf(productId)).toBe(1.5)
  const moves = db.select().from(StockMovementsTable).where(eq(StockMovementsTable.productId, productId)).all()
  // The refused attempt to use 2 has left no movement.
  expect(moves.map(({ type }) => type)).toEqual(['adjustment', 'repair', 'repair_return'])
  // Newest first; the null at the end is the intake, which has no note.
  expect(load(id).events.map(({ note }) => note)).toEqual([
    'Pièce remise en stock : Écran',
    'Pièce utilisée : 1 × Écran',
    null,
  ])
  use(1)
  handBack(id, { amountReceived: 1000 })
  // Still 0.5: billing the part does not take it out a second time.
  expect(stock.stockQuantityOf(productId)).toBe(0.5)
})

// Two batteries at 5000 make 10,000 with 18 % inside: 10,000 / 1.18 is 8475 rounded, so the tax is
// 1525. Labour holds no tax.
test('a part is sold with the tax that its price holds, for what the customer was told', () => {
  const taxRateId = db.get<{ id: number }>(sql`select id from tax_rates where rate = 18`)!.id
  const productId = products.insertProduct({ name: 'Batterie', sku: 'BATTERIE', costPrice: 3000, taxRateId })
  new StockRepository(db).setStockTo(productId, 1, 2)
  const id = takeIn()
  owner(() => repairs.addStockPart(id, { productId, quantity: 2, unitPrice: 5000 }))
  owner(() => repairs.addFreeLine(id, { description: 'Pose', quantity: 1, unitPrice: 4000 }))
  // Both parts without their tax, plus labour, less two times the cost of 3000.
  expect(load(id).profit).toBe(8475 + 4000 - 6000)
  const { saleId, change } = handBack(id, { amountReceived: 14_000 })
  const sales = new SaleRepository(db)
  const sold = sales.loadSaleDetails(sales.saleById(saleId!)!)
  const invoice = buildSaleInvoiceDocument(sold, 'FAC-1')
  expect([change, invoice]).toMatchObject([0, { subtotal: 12_475, taxAmount: 1525, total: 14_000 }])
  expect([...taxByRate(invoice)]).toEqual([[18, 1525]])
  const lines = [{ saleItemId: sold.items[0]!.id, quantity: 1, restock: false }]
  const wanted = { type: 'refund', refundMethod: 'cash', reason: '', notes: '', refund: 5000 } as const
  // One battery of the two goes back: 5000 holds 4237 without tax, hence 763.
  expect(owner(() => new ReturnRepository(db).createReturn({ ...wanted, saleId: saleId!, lines })).taxAmount).toBe(763)
})

test('what takes a prescription, or may take one, never leaves through the workshop', () => {
  const id = takeIn()
  const stock = new StockRepository(db)
  // Prepares the product at once but returns the use of it as a function, so that `expect` sees
  // only the error of that call.
  const use = (name: string, list: PrescriptionList, isReviewed = true) => {
    const productId = products.insertProduct({ name, sku: name })
    new MedicineRepository(db).saveMedicine(productId, { list })
    // A row in this table marks a product still to be reviewed; it is refused even though its list
    // says "none".
    if (!isReviewed) db.insert(ProductReviewsTable, { productId })
    stock.setStockTo(productId, 1, 5)
    return () => owner(() => repairs.addStockPart(id, { productId, quantity: 1, unitPrice: 0 }))
  }
  expect(use('Morphine', 'narcotic')).toThrow('Morphine est un médicament sur liste : vendez-le à la caisse')
  expect(use('Codéine', 'list1')).toThrow('sur liste')
  expect(use('Importé', 'none', false)).toThrow("Importé : dites d'abord")
  expect(use('Alcool', 'none')).not.toThrow()
  expect(load(id).items.map(({ description }) => description)).toEqual(['Alcool'])
})

// The code is trimmed, stored unreadable, and survives an update whose draft does not mention it.
test('the code of a device is sealed, kept by whoever may not see it, and lost on another till', () => {
  const id = takeIn({ unlockCode: ' 2580 ' })
  const stored = () => db.get<{ code: string }>(sql`select unlock_code as code from ${RepairsTable} where id = ${id}`)!
  expect(stored().code).not.toContain('2580')
  owner(() => repairs.update(id, draft))
  expect(repairs.unlockCode(id)).toBe('2580')
  const sealed = db.select().from(RepairsTable).where(eq(RepairsTable.id, id)).get()!.unlockCode!
  // The other set has its own folder, so it gets null instead of an error.
  expect(codes('other').read(sealed)).toBeNull()
  // Written past the calls, so it is not sealed; such a value is read as it stands.
  db.run(sql`update ${RepairsTable} set unlock_code = 'Z pattern' where id = ${id}`)
  expect(repairs.unlockCode(id)).toBe('Z pattern')
})

// The suffix "ancien" would sort after "0899" as text, yet the next number must follow 0899.
test('the numbers of a year go on from the highest, and find their repair', () => {
  const year = new Date().getFullYear()
  db.insert(RepairsTable, { reference: `REP-${year}-0899`, problem: '-' })
  db.insert(RepairsTable, { reference: `REP-${year}-ancien`, problem: '-' })
  const id = takeIn({ serialNumber: '3569Az' })
  expect(load(id).repair).toMatchObject({ reference: `REP-${year}-0900`, deviceType: 'Téléphone' })
  // A reference is found whatever its case; a serial number has its spaces trimmed but must match
  // in case.
  expect([`rep-${year}-0900`, ' 3569Az ', '3569az'].map(code => repairs.findByCode(code))).toEqual([id, id, null])
})

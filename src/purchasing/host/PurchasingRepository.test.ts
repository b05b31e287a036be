/*
 * Runs the purchasing repositories against one test database and reads the result back from stock,
 * lots, purchase price, debt and till. The helpers record deliveries and payments as user 1,
 * starting from a default that a test changes in part. The tests share their data and run from top
 * to bottom: each makes its own article or supplier, but some look at whole tables or totals, or
 * close all tills first, so a test added in between can change what a later one finds.
 */
import { eq, sql } from 'drizzle-orm'
import { expect, test, vi } from 'vitest'
import { ActivityJournalRepository } from '../../auth/host/ActivityJournalRepository'
import { actingAs } from '../../auth/host/actingAs'
import { addTestUser } from '../../auth/host/addTestUser'
import { PackOpening } from '../../catalog/host/PackOpening'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { CashMovementsTable, CashRegistersTable, ProductBatchesTable, SaleItemsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { EarlierCounts } from '../../stock/host/EarlierCounts'
import { InventoryRepository } from '../../stock/host/InventoryRepository'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { perhapsFound } from '../../stock/perhapsFound'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import type { Reception, ReceptionLineInput } from '../Reception'
import { PurchasingRepository, type SupplierPaymentInput } from './PurchasingRepository'
import { ReceptionCancellation } from './ReceptionCancellation'
import { ReceptionCorrection } from './ReceptionCorrection'
import { SupplierPaymentRevocation } from './SupplierPaymentRevocation'
import { SuppliersRepository } from './SuppliersRepository'

const db = testDatabase()
const products = new ProductRepository(db)
const purchasing = new PurchasingRepository(db)
const suppliers = new SuppliersRepository(db)
const cash = 1
const card = 6
const newSupplier = (name: string) => suppliers.save({ name })

const line = { quantity: 1, unitCost: 1000, batchNumber: '' }
const bandage = products.insertProduct({ name: 'Bande', sku: 'BANDE' })

/**
 * Without a supplier this counts as paid in full despite 'credit'; with one, its 1000 are owed. No
 * till is named unless a test does so.
 */
const reception: Reception = {
  supplierId: null,
  invoiceNumber: '',
  notes: '',
  lines: [{ ...line, productId: bandage }],
  payment: 'credit',
  partPaid: 0,
  paymentMethodId: cash,
  paymentReference: '',
  cashRegisterId: null,
  updateCostPrice: true,
}
const receive = (changes: Partial<Reception>) => actingAs(1, () => purchasing.receive({ ...reception, ...changes }))
/**
 * The debt shown is read just before paying, so the check against a debt that has changed
 * meanwhile is met only by a test that passes its own figure. The default card leaves the till
 * alone.
 */
const pay = (supplierId: number, payment: Partial<SupplierPaymentInput>) =>
  actingAs(1, () =>
    purchasing.paySupplier({
      supplierId,
      shownDebt: suppliers.findSupplier(supplierId)!.balance,
      amount: 0,
      paymentMethodId: card,
      purchaseId: null,
      reference: '',
      notes: '',
      cashRegisterId: null,
      ...payment,
    }),
  )
const cancel = (id: number) => actingAs(1, () => new ReceptionCancellation(db).cancel(id))
const paidOf = (ids: number[]) => ids.map(id => purchasing.loadPurchase(id)?.purchase.amountPaid)

test('each line finds the stock and the cost that the one before has left, and sale units follow', () => {
  const boxId = products.insertProduct({ name: 'Doliprane', sku: 'D', costPrice: 100, tracksBatches: true })
  new StockRepository(db).setStockTo(boxId, 1, 10)
  const sheetId = new PackService(db).createSaleUnit({
    parentId: boxId,
    label: 'Plaquette',
    factor: 2,
    price: 90,
    barcode: '',
  })
  const expiryDate = new Date(2030, 0, 1)
  const lines: ReceptionLineInput[] = [
    { productId: boxId, quantity: 10, unitCost: 120, batchNumber: ' L1 ', expiryDate },
    { productId: boxId, quantity: 20, unitCost: 150, batchNumber: 'L2', expiryDate },
  ]
  const id = receive({ lines, payment: 'all' })

  // 10 at 100 and 10 at 120 average 110, then 20 at 110 and 20 at 150 average 130. The sale unit
  // is half a box, so it costs 65. The lot number is stored without the spaces around it.
  expect(products.productRowById(boxId)?.costPrice).toBe(130)
  expect(products.productRowById(sheetId)?.costPrice).toBe(65)
  expect(new StockRepository(db).stockQuantityOf(boxId)).toBe(40)
  const lots = db.all(sql`select batch_number, quantity, purchase_id from ${ProductBatchesTable}`)
  expect(lots).toEqual([
    { batch_number: 'L1', quantity: 10, purchase_id: id },
    { batch_number: 'L2', quantity: 20, purchase_id: id },
  ])
  expect(purchasing.loadPurchase(id)).toMatchObject({
    purchase: { total: 4200, amountPaid: 4200, paymentStatus: 'paid' },
    items: [{ previousCost: 100 }, { previousCost: 110 }],
    payments: [{ amount: 4200, supplierId: null }],
  })
})

test('goods that were sold before their delivery was entered are not left in its lots', () => {
  const productId = products.insertProduct({ name: 'Sirop', sku: 'S', tracksBatches: true })
  new StockRepository(db).setStockTo(productId, 1, -3)
  const expiryDate = new Date(2030, 0, 1)
  receive({ lines: [2, 20].map(quantity => ({ ...line, productId, quantity, expiryDate })), payment: 'all' })
  // The 3 missing are taken from the new lots: the lot of 2 is used up and no longer listed, and
  // the other gives 1 of its 20.
  expect(new LotService(db).lotsOf(productId)).toMatchObject([{ quantity: 19, initialQuantity: 20 }])
  expect(new LotService(db).untrackedQuantity(productId)).toBe(0)
})

// Selling before any delivery takes the stock below zero. 3 can have come out of the 17, so 14 are
// left; 60 can't, so the whole 17 count as new and the shortfall is dropped.
test.each([
  ['before its first delivery was entered came with it', 3, 14],
  ['from a shelf that nobody had counted did not', 60, 17],
])('what was sold of a new article %s', (_, sold, left) => {
  const productId = products.insertProduct({ name: 'Nouveau', sku: `N${sold}`, tracksBatches: true })
  const stock = new StockRepository(db)
  stock.removeStock({ productId, type: 'sale', quantity: sold, userId: 1 })
  receive({ lines: [{ ...line, productId, quantity: 17, expiryDate: new Date(2040, 0, 1) }], payment: 'all' })
  expect([stock.stockQuantityOf(productId), new LotService(db).untrackedQuantity(productId)]).toEqual([left, 0])
})

/** An article of which the stock had this many until somebody counted its shelf, perhaps in an inventory. */
function countShelf(stockBefore: number, counted: number, inventory?: 'open' | 'ended') {
  const stock = new StockRepository(db)
  // The database is shared and each case counts anew: the random name keeps the articles apart and
  // picks out the right line of the inventory.
  const name = `Compté ${crypto.randomUUID()}`
  const productId = products.insertProduct({ name, sku: name, costPrice: 100 })
  stock.setStockTo(productId, 1, stockBefore)
  const inventories = new InventoryRepository(db)
  const id = inventories.create('Rayon', null)
  const end = () => inventories.complete(id, true)
  inventories.start(id)
  const shelf = inventories.lines(id).find(({ label }) => label === name)!
  if (inventory) inventories.countLine(shelf.id, counted, stockBefore)
  else stock.setStockTo(productId, 1, counted)
  if (inventory === 'ended') end()
  // Only an open inventory is left for the caller to end; otherwise end does nothing, so a test
  // can call it in either case.
  return { productId, stock, end: inventory === 'open' ? end : () => {} }
}

test.each(['open', 'ended', undefined] as const)(
  'goods that were counted before they were entered are in the stock once: inventory %s',
  inventory =>
    actingAs(1, () => {
      // 49 were counted where 37 were known: the surplus of 12 is just what the two lines bring,
      // 10 + 2, so the goods may have been on the shelf already.
      const { productId, stock, end } = countShelf(37, 49, inventory)
      stock.removeStock({ productId, type: 'sale', quantity: 2, userId: 1 })
      const lines = [10, 2].map(quantity => ({ ...line, productId, quantity, unitCost: 147 }))
      const found = () => perhapsFound(lines, new EarlierCounts(db).latest([productId]))
      expect(found()).toMatchObject([{ productId, quantity: 12, found: 12 }])
      // The second ends while they are entered.
      db.run(sql`update stock_movements set created_at = created_at - 9`)
      // Only Date is faked. The clock stands still, a second behind, while the delivery is
      // recorded, and is real again afterwards; left faked, it would carry over into the tests
      // below.
      vi.useFakeTimers({ toFake: ['Date'], now: Date.now() - 1000 })
      purchasing.receive({ ...reception, lines }, undefined, [], true)
      vi.useRealTimers()
      expect(found()).toEqual([])
      end()
      // The count stands: 49 - 2 sold = 47, even after the open inventory ends. The cost is
      // averaged as if the goods had joined the 35 others: (35 × 100 + 12 × 147) / 47 = 112.
      expect([stock.stockQuantityOf(productId), products.productRowById(productId)!.costPrice]).toEqual([47, 112])
    }),
)

// In the test above, a surplus equal to the delivery raises the doubt. Here 36 and 41 don't give
// the 12 of the delivery, a first count has nothing to compare with, and -12 to 0 differs by 12
// only because too much had been sold.
test.each([
  ['found fewer', 37, 36],
  ['found another quantity', 37, 41],
  ['was the first', 0, 37],
  ['found an empty shelf, of which too much had been sold', -12, 0],
])('a delivery is in no doubt where the count %s', (_, stockBefore, counted) =>
  actingAs(1, () => {
    for (const inventory of ['open', undefined] as const) {
      const { productId } = countShelf(stockBefore, counted, inventory)
      expect(perhapsFound([{ productId, quantity: 12 }], new EarlierCounts(db).latest([productId]))).toEqual([])
    }
  }),
)

const expiryDate = new Date(2040, 0, 1)
const newGoods: Record<string, (productId: number) => void> = {
  'a delivery': productId =>
    receive({ lines: [{ ...line, productId, quantity: 5, batchNumber: 'NEUF', expiryDate }], payment: 'all' }),
  'a new lot': productId =>
    new LotService(db).addLot({ productId, quantity: 5, batchNumber: 'NEUF', isNewGoods: true }),
  'an opened box': productId => {
    const parentId = products.insertProduct({ name: 'Boîte', sku: 'BOITE', tracksBatches: true })
    new LotService(db).addLot({ productId: parentId, quantity: 1, batchNumber: 'NEUF', isNewGoods: true })
    new PackOpening(db).openPack({ id: 1, productId, parentId, factor: 5 }, 1, 1)
  },
}
test.each(Object.keys(newGoods))('what a count found missing leaves the lots once %s fills the empty shelf', goods => {
  const productId = products.insertProduct({ name: 'Patch', sku: goods, tracksBatches: true })
  const [stock, lots] = [new StockRepository(db), new LotService(db)]
  lots.addLot({ productId, quantity: 2, batchNumber: 'PERDU', isNewGoods: true })
  lots.addLot({ productId, quantity: 1, batchNumber: 'PÉRIMÉ', expiryDate: new Date(2020, 0, 1), isNewGoods: true })
  stock.setStockTo(productId, 1, 0)
  newGoods[goods]!(productId)
  // The 2 that the count missed are gone from the lots, while the expired piece is still listed
  // beside the 5 new ones.
  expect(lots.lotsOf(productId).map(lot => [lot.batchNumber, lot.quantity])).toEqual([
    ['PÉRIMÉ', 1],
    ['NEUF', 5],
  ])
})

test('a payment settles the reception that it is for, then the oldest, and no more than is owed', () => {
  const supplierId = newSupplier('Grossiste')
  const other = newSupplier('Autre')
  const purchases = [1, 2, 3].map(() => receive({ supplierId }))
  receive({ supplierId: other })
  expect(purchasing.listPurchases(supplierId).map(({ purchase }) => purchase.id)).toEqual(purchases.toReversed())

  // 1500 for the third delivery: 1000 settle it, and the other 500 go to the first, the oldest
  // unpaid one. The debt falls from 3000 to 1500.
  pay(supplierId, { purchaseId: purchases[2], amount: 1500 })
  expect(paidOf(purchases)).toEqual([500, 0, 1000])
  expect(suppliers.findSupplier(supplierId)?.balance).toBe(1500)
  // The caller still shows 2500 though 1500 are owed, so the payment is refused even though its
  // amount would fit.
  expect(() => pay(supplierId, { amount: 1000, shownDebt: 2500 })).toThrow('La dette est passée de')
  expect(() => pay(supplierId, { amount: 1501 })).toThrow('Le montant dépasse la dette envers ce fournisseur')
  expect(() => pay(supplierId, { amount: -1 })).toThrow('Montant invalide')
  expect(() => pay(other, { purchaseId: purchases[0], amount: 10 })).toThrow()
  // 1500 here and 1000 for the other supplier. This is the total of the whole database, so a
  // delivery left unpaid in an earlier test would change it.
  expect(suppliers.totalSupplierDebt()).toBe(2500)
})

test("only cash comes out of the till, and only out of the user's own", () => {
  const supplierId = newSupplier('Laboratoire')
  const own = db.insert(CashRegistersTable, { userId: 1, openingAmount: 5000 })
  const others = db.insert(CashRegistersTable, { userId: 2, openingAmount: 5000 })
  receive({ supplierId, payment: 'all', paymentMethodId: card, cashRegisterId: own })
  const id = receive({ supplierId, payment: 'partial', partPaid: 400, cashRegisterId: own })
  // The whole table is compared: the 400 in cash must be the only movement so far, so the tests
  // above have to leave the tills alone.
  expect(db.select().from(CashMovementsTable).all()).toMatchObject([
    {
      cashRegisterId: own,
      type: 'out',
      amount: 400,
      reason: 'Laboratoire',
      reference: purchasing.loadPurchase(id)?.purchase.reference,
    },
  ])
  expect(() => pay(supplierId, { amount: 100, paymentMethodId: cash, cashRegisterId: others })).toThrow(
    'Aucune caisse ouverte',
  )
})

test('a delivery entered wrongly goes out again: goods, lots, purchase price and debt', () => {
  const supplierId = newSupplier('Répartiteur')
  const productId = products.insertProduct({ name: 'Sirop', sku: 'SIROP', costPrice: 100, tracksBatches: true })
  const [stock, lots] = [new StockRepository(db), new LotService(db)]
  const expiryDate = new Date(2040, 0, 1)
  stock.setStockTo(productId, 1, 5)
  lots.addLot({ productId, quantity: 5, expiryDate: new Date(2041, 0, 1) })
  const syrups = (quantity: number, unitCost: number) => [{ ...line, productId, quantity, unitCost, expiryDate }]
  const wrong = receive({ supplierId, lines: syrups(20, 1000) })
  stock.removeStock({ productId, type: 'sale', quantity: 4, userId: 1 })
  lots.consumeLots(productId, 4)
  const right = receive({ supplierId, lines: syrups(9, 130) })
  // 5 at 100 and 20 at 1000 average 820. After 4 are sold, 21 at 820 and 9 at 130 average 613.
  expect(products.productRowById(productId)?.costPrice).toBe(613)

  const cancellation = new ReceptionCancellation(db)
  expect(cancellation.correctedSince(wrong)).toEqual([])
  // 31 where the records say 30 is a correction by hand, and names the article; the stock is set
  // back to 30 before the delivery is cancelled.
  stock.setStockTo(productId, 1, 31)
  expect(cancellation.correctedSince(wrong)).toEqual(['Sirop'])
  stock.setStockTo(productId, 1, 30)

  cancel(wrong)
  expect([stock.stockQuantityOf(productId), lots.untrackedQuantity(productId)]).toEqual([10, 0])
  // 1 left of the 5 that cost 100, and 9 for 130.
  expect(products.productRowById(productId)?.costPrice).toBe(127)
  expect(suppliers.findSupplier(supplierId)?.balance).toBe(1170)
  expect(() => cancel(wrong)).toThrow('Cette réception est déjà annulée.')
  expect(purchasing.listPurchases(supplierId).map(({ purchase }) => purchase.paymentStatus)).toEqual([
    'unpaid',
    'cancelled',
  ])
  pay(supplierId, { amount: 1170 })
  expect(paidOf([wrong, right])).toEqual([0, 1170])
})

test('a shelf that was counted after the mistake still holds what was counted, once the right delivery is in', () => {
  const productId = products.insertProduct({ name: 'Compresse', sku: 'COMP', tracksBatches: true })
  const [stock, lots] = [new StockRepository(db), new LotService(db)]
  const compresses = (quantity: number) => [{ ...line, productId, quantity, expiryDate: new Date(2040, 0, 1) }]
  const wrong = receive({ lines: compresses(100), payment: 'all' })
  stock.removeStock({ productId, type: 'sale', quantity: 2, userId: 1 })
  lots.consumeLots(productId, 2)
  stock.setStockTo(productId, 1, 8)
  cancel(wrong)
  // The count of 8 was made with the real goods on the shelf: 10 delivered, 2 sold. Cancelling and
  // entering the delivery again must not add them a second time.
  receive({ lines: compresses(10), payment: 'all' })
  expect([stock.stockQuantityOf(productId), lots.untrackedQuantity(productId)]).toEqual([8, 0])
})

test('a delivery entered twice, counted, and cancelled after the next one came, takes nothing from the new lot', () => {
  const productId = products.insertProduct({ name: 'Ampoule', sku: 'AMP', tracksBatches: true })
  const [stock, lots] = [new StockRepository(db), new LotService(db)]
  const receiveTen = () => receive({ lines: [{ ...line, productId, quantity: 10, expiryDate }], payment: 'all' })
  const [, twice] = [receiveTen(), receiveTen()]
  // The count has already removed the 10 that were entered twice, so cancelling that delivery
  // later has nothing left to take: the 10 in stock at the end came with the third one.
  stock.setStockTo(productId, 1, 10)
  stock.removeStock({ productId, type: 'sale', quantity: 10, userId: 1 })
  lots.consumeLots(productId, 10)
  receiveTen()
  cancel(twice)
  expect([stock.stockQuantityOf(productId), lots.untrackedQuantity(productId)]).toEqual([10, 0])
})

test.each([[[0, 1]], [[1, 0]]])(
  'deliveries cancelled in the order %j leave the price, and what was sold, as without them',
  order => {
    const productId = products.insertProduct({ name: 'Coton', sku: `COTON${order}`, costPrice: 100 })
    const stock = new StockRepository(db)
    stock.setStockTo(productId, 1, 10)
    const receiveCotton = (unitCost: number) =>
      receive({ lines: [{ ...line, productId, quantity: 10, unitCost }], payment: 'all' })
    // The cost climbs to 550, then to 700, and the sale below is recorded with that 700. Once both
    // deliveries are cancelled, the sale line must carry the 100 that the article really cost.
    const wrong = [receiveCotton(1000), receiveCotton(1000)]
    const saleId = 70 + order[0]!
    const sold = { productId, productName: 'Coton', quantity: 1, unitPrice: 500, subtotal: 500, total: 500 }
    const id = db.insert(SaleItemsTable, { ...sold, saleId, costPrice: products.productRowById(productId)!.costPrice })
    stock.removeStock({ productId, type: 'sale', quantity: 1, userId: 1, reference: `sale:${saleId}` })

    cancel(wrong[order[0]!]!)
    receiveCotton(130)
    cancel(wrong[order[1]!]!)
    // 9 left of the 10 that cost 100, and 10 for 130.
    expect(products.productRowById(productId)?.costPrice).toBe(115.79)
    expect(db.select().from(SaleItemsTable).where(eq(SaleItemsTable.id, id)).get()?.costPrice).toBe(100)
  },
)

test('what was paid with a cancelled delivery is entered anew; what was paid since pays for the next ones', () => {
  const supplierId = newSupplier('Dépôt')
  const balance = () => suppliers.findSupplier(supplierId)?.balance
  db.update(CashRegistersTable, { status: 'closed' }, sql`true`)
  const till = new CashRegisterRepository(db).openRegister(1, 5000)
  const expectedCash = () => new CashRegisterRepository(db).buildSessionReport(till.id).expectedCash
  const wrong = receive({ supplierId, payment: 'partial', partPaid: 400, cashRegisterId: till.id })
  // It was entered a minute before the next payment.
  db.run(sql`update purchases set created_at = created_at - 60 where id = ${wrong}`)
  // Both rows move by the same 60, because a payment counts as made with its delivery when their
  // times are equal. Without the shift, the 600 paid next could bear that time too.
  db.run(sql`update supplier_payments set created_at = created_at - 60 where purchase_id = ${wrong}`)
  pay(supplierId, { purchaseId: wrong, amount: 600 })
  expect([balance(), expectedCash()]).toEqual([0, 4600])

  // The 400 paid with the delivery go back to the till; the 600 paid later stay with the supplier
  // as a credit.
  expect(cancel(wrong)).toEqual({ amount: 400, tillOf: 'Pharmacien titulaire' })
  expect([balance(), expectedCash()]).toEqual([-600, 5000])
  const [first, second] = [
    receive({ supplierId, lines: [{ ...line, productId: bandage, unitCost: 500 }] }),
    receive({ supplierId }),
  ]
  // The credit of 600 pays the first delivery of 500 and 100 of the second, which leaves 900 owed.
  expect([...paidOf([first!, second!]), balance()]).toEqual([500, 100, 900])
  expect(cancel(receive({ payment: 'all', cashRegisterId: null })), 'not out of the till').toBeUndefined()

  const colleague = addTestUser(db)
  new CashRegisterRepository(db).openRegister(colleague, 3000)
  const received = [1, 2].map(() => receive({ payment: 'all', cashRegisterId: till.id }))
  const left = expectedCash()
  const cancelAsColleague = (id: number) => actingAs(colleague, () => new ReceptionCancellation(db).cancel(id))
  // A colleague cancels, but the money returns to the till that it came from while that one is
  // open. Once it is closed, tillOf is null although the amount is the same.
  const returned = cancelAsColleague(received[0]!)
  expect(expectedCash()).toBe(left + returned!.amount)
  db.update(CashRegistersTable, { status: 'closed' }, eq(CashRegistersTable.id, till.id))
  expect(cancelAsColleague(received[1]!)).toEqual({ ...returned, tillOf: null })
})

test('a payment taken back lies in its till and is owed again, but not for a delivery that was paid by itself', () => {
  const supplierId = newSupplier('Dépôt Sud')
  const revocations = new SupplierPaymentRevocation(db)
  const balance = () => suppliers.findSupplier(supplierId)?.balance
  const lastPayment = () => purchasing.supplierPayments(supplierId)[0]!.id
  const revoke = (id: number) => actingAs(1, () => revocations.revoke(supplierId, id))
  db.update(CashRegistersTable, { status: 'closed' }, sql`true`)
  const registers = new CashRegisterRepository(db)
  const till = registers.openRegister(1, 5000)
  const expectedCash = () => registers.buildSessionReport(till.id).expectedCash
  const fromTill = { paymentMethodId: cash, cashRegisterId: till.id }
  // Entered before the other two, so it is the oldest and first in line for payments that name no
  // delivery, though it stands last in the list.
  const atOnce = receive({ supplierId, payment: 'partial', partPaid: 400 })
  const purchases = [receive({ supplierId }), receive({ supplierId }), atOnce]
  expect(revocations.revocable(supplierId), 'what was paid at once is corrected with its delivery').toEqual([])

  // The next payments come a minute later.
  for (const table of ['purchases', 'supplier_payments'])
    db.run(sql.raw(`update ${table} set created_at = created_at - 60 where supplier_id = ${supplierId}`))
  pay(supplierId, { amount: 600, purchaseId: purchases[1] })
  pay(supplierId, { amount: 1600, ...fromTill })
  const wrong = lastPayment()
  pay(supplierId, { amount: 400 })
  // The 1600 fill the 600 missing from the delivery paid in part, then the first of the others;
  // the last 400 complete the second. All 2600 owed are paid, and 1600 have left the till.
  expect([paidOf(purchases), balance(), expectedCash()]).toEqual([[1000, 1000, 1000], 0, 3400])
  expect(revoke(wrong)).toEqual({ amount: 1600, tillOf: 'Pharmacien titulaire' })
  // What remains is shared out anew: 600 for the delivery that they were meant for, and 400 for
  // the oldest, which had 400 already.
  expect([paidOf(purchases), balance(), expectedCash()]).toEqual([[0, 600, 800], 1600, 5000])
  expect(() => revoke(wrong)).toThrow('ne peut plus être annulé')
  expect(actingAs(1, () => new ActivityJournalRepository(db).loadJournal())[0]).toMatchObject({
    detail: 'Dépôt Sud · 1\u202f600 FCFA · saisi par Pharmacien titulaire',
  })

  pay(supplierId, { amount: 1600, ...fromTill })
  registers.closeRegister(registers.buildSessionReport(till.id), 5000, null)
  // After the till is closed the payment can still be taken back, but no till is named for the
  // money.
  expect(revoke(lastPayment()), 'its till is counted').toEqual({ amount: 1600, tillOf: null })
  pay(supplierId, { amount: 100 })
  expect(revoke(lastPayment()), 'not out of the till').toBeUndefined()
  expect(balance()).toBe(1600)
})

// Both ways to take a delivery back must end alike. 'corrected' moves it to another supplier,
// which also takes its payment away from this one.
test.each<[string, (id: number) => void]>([
  ['cancelled', cancel],
  [
    'corrected',
    id => {
      const corrections = new ReceptionCorrection(db)
      const { reception, ...known } = corrections.entered(id)
      actingAs(1, () => corrections.correct(known, { ...reception, supplierId: newSupplier('Autre') }))
    },
  ],
])('a delivery that had left a credit is %s: what the credit had paid is owed again', (_, takeBack) => {
  const supplierId = newSupplier('Centrale')
  const older = receive({ supplierId })
  // 1000 of the 4000 pay for the delivery itself. The other 3000 settle the older one and the
  // next, and leave a credit of 1000.
  const overpaid = receive({ supplierId, payment: 'all', handedOver: 4000 })
  const next = receive({ supplierId })
  expect([paidOf([older, next]), suppliers.findSupplier(supplierId)?.balance]).toEqual([[1000, 1000], -1000])
  takeBack(overpaid)
  expect([paidOf([older, next]), suppliers.findSupplier(supplierId)?.balance]).toEqual([[0, 0], 2000])

  // Marks the delivery as paid with no payment behind it. Taking back another one must leave such
  // a figure alone rather than work it out anew from the payments.
  db.run(sql`update purchases set amount_paid = 1000, payment_status = 'paid' where id = ${older}`)
  takeBack(receive({ supplierId }))
  expect(paidOf([older, next]), 'an older file, where they never agreed').toEqual([1000, 0])
})

test('an archived supplier stays listed until he is paid, and can be taken up again', () => {
  const supplierId = newSupplier('Grossiste Sud')
  const isListed = () => suppliers.listedSuppliers().some(({ id }) => id === supplierId)
  receive({ supplierId })
  suppliers.archiveSupplier(supplierId)
  expect(isListed()).toBe(true)
  pay(supplierId, { amount: 1000 })
  expect(isListed()).toBe(false)
  suppliers.reactivateSupplier(supplierId)
  expect(isListed()).toBe(true)
})

test('what two windows change of a supplier is all kept', () => {
  const id = newSupplier('Grossiste')
  // Each save names only what it changes: the second leaves name and phone as they are. The phone
  // is stored without the spaces around it, and email, never given, is null.
  suppliers.save({ id, name: 'Grossiste CI', phone: ' 0707 ' })
  suppliers.save({ id, notes: 'le mardi' })
  expect(suppliers.findSupplier(id)).toMatchObject({
    name: 'Grossiste CI',
    phone: '0707',
    notes: 'le mardi',
    email: null,
  })
})

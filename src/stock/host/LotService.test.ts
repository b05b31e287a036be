/*
 * Runs lot handling against a database made afresh for each test, from entering and using up lots
 * to returns, write-offs and expiry lists. The variables below are reassigned before each test, so
 * nothing carries over from one to the next. Lots and stock are separate quantities here: a plain
 * lot leaves the stock as it is, so tests that depend on both set the stock themselves. Expiry
 * dates are counted from today, which keeps the expectations valid on whatever day they run.
 */
import { beforeEach, expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { startOfDay } from '../../common/days'
import { formatDate } from '../../common/format'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SaleItemBatchesTable, StockMovementsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { LotCalls } from './LotCalls'
import { LotService } from './LotService'
import { SellableStock } from './SellableStock'
import { StockRepository } from './StockRepository'

let db: AppDatabase
let lots: LotService
let stock: StockRepository
let productId: number

beforeEach(() => {
  db = testDatabase()
  lots = new LotService(db)
  stock = new StockRepository(db)
  // The product has to follow its lots, or the expired-stock check, the expiry lists and the
  // returns of old sales would pass it over. Two tests switch this off later to show just that.
  productId = new ProductRepository(db).insertProduct({ name: 'Insuline', sku: 'INS', tracksBatches: true })
})

const day = (distance: number) => startOfDay(new Date(), distance)

/** Adds lots named after their date: "j-1" expired yesterday, "sans" has no date. */
function addLots(quantities: Record<string, number>): void {
  for (const [batchNumber, quantity] of Object.entries(quantities)) {
    // The sign stays in the slice: "j-1" gives -1 and "j+15" gives 15. Names starting with "sans"
    // must be caught first, as their tail is no number.
    const expiryDate = batchNumber.startsWith('sans') ? null : day(Number(batchNumber.slice(1)))
    lots.addLot({ productId, batchNumber, expiryDate, quantity })
  }
}

/**
 * Empty lots are included, so one that was used up shows as 0 instead of vanishing. Lots sharing a
 * number would overwrite each other here.
 */
const left = () => Object.fromEntries(lots.lotsOf(productId, true).map(lot => [lot.batchNumber, lot.quantity]))

test('lots are used first-expiry-first-out, those without a date last', () => {
  addLots({ 'j+60': 1, sans1: 1, 'j+15': 1, sans2: 1 })
  expect(lots.lotsOf(productId).map(lot => lot.batchNumber)).toEqual(['j+15', 'j+60', 'sans1', 'sans2'])
})

test.each([
  ['a sale leaves expired lots alone', false, 5, { 'j-1': 2, 'j+0': 0, 'j+9': 0 }],
  ['a repair takes them last', true, 5, { 'j-1': 1, 'j+0': 0, 'j+9': 0 }],
  ['thousandths leave no dust', false, 1.1, { 'j-1': 2, 'j+0': 0, 'j+9': 2.9 }],
])('%s', (_, includeExpired, quantity, expected) => {
  addLots({ 'j-1': 2, 'j+0': 1, 'j+9': 3 })
  // The good lots hold 1 + 3 = 4. Of 5 asked, a sale leaves 1 uncovered, while a repair takes that
  // 1 from the expired lot, 2 - 1 = 1.
  lots.consumeLots(productId, quantity, includeExpired)
  expect(left()).toEqual(expected)
})

test('what no lot holds can be sold, what has expired cannot', () => {
  stock.setStockTo(productId, 1, 10)
  addLots({ 'j-1': 3, 'j+9': 4 })
  // The lots hold 7 of the 10 in stock, so 3 are untracked. Usable is 7 - 3 expired + 3 untracked
  // = 7.
  expect(lots.lotSummary(productId)).toMatchObject({ usable: 7, expired: 3, firstExpiredLot: { batchNumber: 'j-1' } })
  expect(lots.untrackedQuantity(productId)).toBe(3)
  expect(new SellableStock(db).sellableQuantity(productId)).toBe(7)

  const issues = (quantity: number) => lots.checkExpiredStock(new Map([[productId, quantity]]))
  expect(issues(7)).toEqual([])
  expect(issues(8)).toMatchObject([{ productName: 'Insuline', requested: 8, summary: { usable: 7, expired: 3 } }])
})

test('lots that hold more than the stock sell no more than the stock', () => {
  stock.setStockTo(productId, 1, 5)
  addLots({ 'j+3': 4, 'j+9': 4 })
  // The lot summary alone would call 8 usable, since it counts an untracked rest of 5 - 8 = -3 as
  // 0. The limit has to come from the sellable quantity.
  expect(new SellableStock(db).sellableQuantity(productId)).toBe(5)
})

test('expired goods leave the stock whole, unless they were thrown away and corrected before', () => {
  // These two names are mere labels: no expiry date is passed, and a write-off doesn't ask for
  // one.
  const [old, older] = ['j-1', 'j-9'].map(batchNumber => lots.addLot({ productId, batchNumber, quantity: 4 }))
  addLots({ 'j+9': 4 })
  stock.setStockTo(productId, 1, 8)
  // The lots hold 12 against a stock of 8, so these 4 had already left it. Only the lot is
  // emptied, and both sides then stand at 8.
  lots.writeOffLot(old!, 1, false)
  expect([stock.stockQuantityOf(productId), lots.untrackedQuantity(productId)]).toEqual([8, 0])
  lots.writeOffLot(older!, 1)
  expect([stock.stockQuantityOf(productId), lots.untrackedQuantity(productId)]).toEqual([4, 0])
  // A count has found one missing.
  stock.setStockTo(productId, 1, 3)
  // The last lot says 4 but the stock only 3, so 3 leave it and it ends at 0, not at -1.
  lots.writeOffLot(lots.lotsOf(productId)[0]!.id, 1)
  expect([stock.stockQuantityOf(productId), lots.untrackedQuantity(productId)]).toEqual([0, 0])
})

test('a return goes back to the lots that were sold, the last used first', () => {
  addLots({ 'j-1': 5, 'j+9': 5 })
  const [expired, good] = lots.lotsOf(productId)
  const sold = { saleId: 1, saleItemId: 1, productId }
  db.insert(SaleItemBatchesTable, { ...sold, batchId: expired!.id, quantity: 2 })
  db.insert(SaleItemBatchesTable, { ...sold, batchId: good!.id, quantity: 1 })
  // The good lot was used last and takes back the 1 it gave; the other 1 returns to the expired
  // lot, because it came from there.
  lots.restoreSaleItemLots(productId, 1, 2, 12)
  expect(left()).toEqual({ 'j-1': 6, 'j+9': 6 })
  expect(db.select().from(SaleItemBatchesTable).all()).toMatchObject([{ returnedQuantity: 1 }, { returnedQuantity: 1 }])
})

test('a return of an old sale goes to the good lot that lasts longest', () => {
  addLots({ 'j-1': 5, 'j+9': 5, 'j+20': 1 })
  lots.consumeLots(productId, 6, false)
  // No lots are recorded for this line, so the 2 go to the unexpired lot with the latest date,
  // even though the sale had emptied it.
  lots.restoreSaleItemLots(productId, 99, 2, 7)
  expect(left()).toEqual({ 'j-1': 5, 'j+9': 0, 'j+20': 2 })
  new ProductRepository(db).updateProduct(productId, { tracksBatches: false })
  lots.restoreSaleItemLots(productId, 100, 2, 9)
  expect(left(), 'sold without looking at its lots').toEqual({ 'j-1': 5, 'j+9': 0, 'j+20': 2 })
})

test('the rest of a lot is what has its number, in boxes or opened', () => {
  const packs = new PackService(db)
  const strip = packs.createSaleUnit({ parentId: productId, label: 'Plaquette', factor: 2, price: 5, barcode: '' })
  const another = new ProductRepository(db).insertProduct({ name: 'Autre', sku: 'AUTRE' })
  // The fourth lot has the same number but belongs to an unrelated product. It gets no name here,
  // and must not turn up in either rest.
  const [box, sameBox, opened] = [productId, productId, strip, another].map(id =>
    lots.addLot({ productId: id, batchNumber: 'A7', quantity: 3 }),
  )
  lots.addLot({ productId, batchNumber: 'A8', quantity: 3 })
  const restOf = (lotId?: number) => lots.restOfLot(lotId!).map(({ id }) => id)
  expect([restOf(box), restOf(opened)]).toEqual([
    [sameBox, opened],
    [box, sameBox],
  ])
})

test('new goods enter the stock with their lot, and leave it whole when written off', () => {
  const lotId = lots.addLot({
    productId,
    batchNumber: ' A7 ',
    expiryDate: day(-1),
    quantity: 4,
    isNewGoods: true,
    userId: 3,
  })
  expect(lots.writeOffLot(lotId, 3)).toBe(4)
  // A repeated write-off finds the lot empty and returns 0 before touching the stock, which is why
  // only two movements are expected below.
  expect(lots.writeOffLot(lotId, 3)).toBe(0)
  expect(stock.stockQuantityOf(productId)).toBe(0)
  const reference = `lot:${lotId}`
  expect(db.select().from(StockMovementsTable).all()).toMatchObject([
    { type: 'adjustment', quantity: 4, notes: 'Nouveau lot A7', reference, userId: 3 },
    { type: 'expired', quantity: -4, notes: `Retrait lot A7 (périmé le ${formatDate(day(-1))})`, reference, userId: 3 },
  ])
  expect(() => lots.addLot({ productId, quantity: 0 })).toThrow('Quantité invalide')
})

test('lists what expires up to the last day asked for, and what has expired', () => {
  new ProductRepository(db).updateProduct(productId, { costPrice: 2.5 })
  addLots({ 'j-40': 4, 'j-1': 2, 'j+0': 1, 'j+7': 1, 'j+8': 1, sans: 1 })
  // One minute before midnight: days are counted by calendar date, so a lot dated today still has
  // 0 days left.
  const late = new Date(day(1).getTime() - 60_000)
  const expiring = lots.expiringLots(0, 9, late, 7)
  expect(expiring.map(({ batchNumber, daysLeft }) => [batchNumber, daysLeft])).toEqual([
    ['j-40', -40],
    ['j-1', -1],
    ['j+0', 0],
    ['j+7', 7],
  ])
  expect(lots.expiringLots(1, 2, late, 7)).toEqual(expiring.slice(1, 3))
  // The totals use the standard notice period instead of 7 days, so "j+8" counts as later. Expired
  // is (4 + 2) × 2.5 = 15.
  expect(lots.expiringTotals(late)).toEqual([
    { urgency: 'expired', count: 2, value: 15 },
    { urgency: 'later', count: 1, value: 2.5 },
    { urgency: 'thisWeek', count: 2, value: 5 },
  ])
  new ProductRepository(db).updateProduct(productId, { tracksBatches: false })
  expect([...lots.expiringLots(0, 9, late, 7), ...lots.expiringTotals(late)], 'lots switched off').toEqual([])
})

test('a form that is still open brings no lot into a deleted product', () => {
  const products = new ProductRepository(db)
  // The call goes through this class because it looks for a live product first; the lot service
  // itself would not ask.
  const calls = new LotCalls(db, new MedicineRepository(db), products)
  products.deleteProduct(productId)
  const addLot = () => calls.addLot({ productId, quantity: 5, isNewGoods: true })
  expect(() => actingAs(1, addLot)).toThrow('Article introuvable.')
  expect(stock.stockQuantityOf(productId)).toBe(0)
})

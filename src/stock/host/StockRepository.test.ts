/*
 * Follows a stock change into the tables it touches: the current count, the journal of movements
 * and the queue for the server. Each test begins with a database, a repository and one product of
 * its own, which is why whole tables can be compared without a filter. `journal` reads the
 * movements of that product anew at each call.
 */
import { eq, sql } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SyncQueueTable } from '../../data/db/ownTables'
import { StockMovementsTable, StockTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { StockRepository } from './StockRepository'

let db: AppDatabase
let stock: StockRepository
let productId: number

beforeEach(() => {
  db = testDatabase()
  stock = new StockRepository(db)
  productId = new ProductRepository(db).insertProduct({ name: 'Doliprane', sku: 'DOL' })
})

const journal = () => db.select().from(StockMovementsTable).where(eq(StockMovementsTable.productId, productId)).all()

test('every change is journalled, and the stock may fall below zero', () => {
  stock.adjustStock({ productId, type: 'purchase', userId: 1, quantity: 2, notes: 'Facture 12' })
  expect(db.select().from(StockTable).get()).toMatchObject({ quantity: 2, lastUpdatedAt: null })
  // `removeStock` takes a positive quantity and journals it as negative: 2 - 5 = -3.
  stock.removeStock({ productId, type: 'sale', userId: 1, quantity: 5, reference: 'sale:8' })
  expect(stock.stockQuantityOf(productId)).toBe(-3)
  expect(journal()).toMatchObject([
    { type: 'purchase', quantity: 2, quantityBefore: 0, quantityAfter: 2, notes: 'Facture 12', reference: null },
    { type: 'sale', quantity: -5, quantityBefore: 2, quantityAfter: -3, notes: null, reference: 'sale:8' },
  ])
})

test('a variant has a stock of its own, and what was weighed leaves nothing behind', () => {
  // In floating point 0.1 + 0.2 is slightly more than 0.3, so taking 0.3 away would leave a trace;
  // the stock has to come out at exactly 0. The 5 without a variant come in between to show that
  // the two counts don't mix.
  for (const [variantId, quantity] of [
    [7, 0.1],
    [null, 5],
    [7, 0.2],
    [7, -0.3],
  ] as const) {
    stock.adjustStock({ productId, variantId, type: 'return', userId: 1, quantity })
  }
  // Sets the stock without a variant, from 5 to 10; that of variant 7 stays at 0.
  stock.setStockTo(productId, 1, 10)
  const ofVariant = journal().filter(({ variantId }) => variantId === 7)
  expect(ofVariant.map(({ quantityBefore }) => quantityBefore)).toEqual([0, 0.1, 0.3])
  expect(db.select().from(StockTable).all()).toMatchObject([
    { variantId: 7, quantity: 0 },
    { variantId: null, quantity: 10 },
  ])
})

test('what was never counted is sold without a count being begun, and counted from its return on', () => {
  const change = { productId, userId: 1, quantity: 2 }
  // The sale is journalled as 0 to -2, but no stock row is created. The return therefore starts
  // from 0 and ends at 2, not at 0.
  stock.removeStock({ ...change, type: 'sale' })
  expect(db.select().from(StockTable).all()).toEqual([])
  stock.adjustStock({ ...change, type: 'return' })
  expect(journal()).toMatchObject([
    { quantityBefore: 0, quantityAfter: -2 },
    { quantityBefore: 0, quantityAfter: 2 },
  ])
})

test('a count that differs by less than half a thousandth corrects nothing', () => {
  stock.setStockTo(productId, 1, 2.5)
  // 2.5004 is only 0.0004 away from 2.5, under the limit of 0.0005, so the journal keeps its
  // single line.
  stock.setStockTo(productId, 1, 2.5004)
  expect(journal()).toMatchObject([{ type: 'adjustment', quantity: 2.5, notes: 'Correction sur la fiche produit' }])
})

test('the server hears of the product once, and of nothing that is rolled back', () => {
  db.hasServer = true
  // Emptied so that only what this test does is found in the queue.
  db.delete(SyncQueueTable, sql`true`)
  const receive = () => stock.adjustStock({ productId, type: 'purchase', userId: 1, quantity: 4 })
  // The queue entry belongs to the same transaction as the stock change, so the error takes both
  // back.
  expect(() =>
    db.transaction(() => {
      receive()
      throw new Error('coupure')
    }),
  ).toThrow('coupure')
  expect(db.select().from(SyncQueueTable).all()).toEqual([])
  receive()
  // A second change to a product already waiting in the queue adds no second entry.
  receive()
  expect(db.select().from(SyncQueueTable).all()).toMatchObject([{ tableName: 'products', recordId: productId }])
})

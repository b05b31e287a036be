import { eq } from 'drizzle-orm'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { StockMovementsTable, StockTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { syncQueue } from '../../sync/host/syncQueue'
import { StockRepository } from './StockRepository'

let db: AppDatabase
let stock: StockRepository
let productId: number

beforeEach(() => {
  db = testDatabase()
  stock = new StockRepository(db)
  productId = new ProductRepository(db).insertProduct({ name: 'Doliprane', sku: 'DOL' })
})
afterEach(() => {
  syncQueue.current = undefined
})

const journal = () => db.select().from(StockMovementsTable).where(eq(StockMovementsTable.productId, productId)).all()

test('every change is journalled, and the stock may fall below zero', () => {
  stock.adjustStock({ productId, type: 'purchase', userId: 1, quantity: 2, notes: 'Facture 12' })
  expect(db.select().from(StockTable).get()).toMatchObject({ quantity: 2, lastUpdatedAt: null })
  stock.removeStock({ productId, type: 'sale', userId: 1, quantity: 5, reference: 'sale:8' })
  expect(stock.stockQuantityOf(productId)).toBe(-3)
  expect(journal()).toMatchObject([
    { type: 'purchase', quantity: 2, quantityBefore: 0, quantityAfter: 2, notes: 'Facture 12', reference: null },
    { type: 'sale', quantity: -5, quantityBefore: 2, quantityAfter: -3, notes: null, reference: 'sale:8' },
  ])
})

test('a variant has a stock of its own, and the journal follows each to the last decimal', () => {
  for (const [variantId, quantity] of [
    [7, 0.1],
    [null, 5],
    [7, 0.2],
    [7, -0.5],
  ] as const) {
    stock.adjustStock({ productId, variantId, type: 'return', userId: 1, quantity })
  }
  stock.setStockTo(productId, 1, 10)
  const ofVariant = journal().filter(({ variantId }) => variantId === 7)
  expect(ofVariant.map(({ quantityBefore }) => quantityBefore)).toEqual([0, 0.1, 0.1 + 0.2])
  expect(db.select().from(StockTable).all()).toMatchObject([
    { variantId: 7, quantity: ofVariant.at(-1)!.quantityAfter },
    { variantId: null, quantity: 10 },
  ])
})

test('what was never counted is sold without a count being begun, and counted from its return on', () => {
  const change = { productId, userId: 1, quantity: 2 }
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
  stock.setStockTo(productId, 1, 2.5004)
  expect(journal()).toMatchObject([{ type: 'adjustment', quantity: 2.5, notes: 'Correction sur la fiche produit' }])
})

test('the server gets the stock as committed, and nothing of what is rolled back', () => {
  const queueUpserts = vi.fn()
  syncQueue.current = { queueUpserts, queueDelete: vi.fn() }
  const receive = (quantity: number) => stock.adjustStock({ productId, type: 'purchase', userId: 1, quantity })
  expect(() =>
    db.transaction(() => {
      receive(4)
      throw new Error('coupure')
    }),
  ).toThrow('coupure')
  expect(queueUpserts).not.toHaveBeenCalled()
  db.transaction(() => {
    receive(1 / 3)
    expect(queueUpserts).not.toHaveBeenCalled()
  })
  expect(queueUpserts).toHaveBeenCalledOnce()
  const [records, table, newIds] = queueUpserts.mock.lastCall as [Map<string, object>, string, Set<string>]
  expect([table, newIds.size]).toEqual(['products', 0])
  expect(records.get(String(productId))).toEqual({
    name: 'Doliprane',
    sku: 'DOL',
    barcode: null,
    description: null,
    category_local_id: null,
    unit_local_id: null,
    cost_price: 0,
    selling_price: 0,
    stock_quantity: 0.333,
    track_stock: true,
    stock_alert_threshold: 10,
    is_active: true,
    image_url: null,
  })
})

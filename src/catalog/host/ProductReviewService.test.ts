/*
 * Runs the review service against a new test database, from import to journal. Products enter with
 * an open review row, and answers go through applyReview. The tests then read back the pending
 * list, the medicines, the product rows and the activity log, so the side effects are checked
 * along with the return values.
 */
import { beforeEach, expect, test } from 'vitest'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { ActivityLogsTable, ProductReviewsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { StockRepository } from '../../stock/host/StockRepository'
import { MedicineRepository } from './MedicineRepository'
import { PackService } from './PackService'
import { ProductRepository } from './ProductRepository'
import { ProductReviewService } from './ProductReviewService'

let db: AppDatabase
let products: ProductRepository
let reviews: ProductReviewService
let medicines: MedicineRepository

beforeEach(() => {
  db = testDatabase()
  products = new ProductRepository(db)
  reviews = new ProductReviewService(db)
  medicines = new MedicineRepository(db)
})

/**
 * Inserts the review row directly, without a reason or suggested list, so the product is pending
 * from the start.
 */
function imported(name: string): number {
  const productId = products.insertProduct({ name, sku: name })
  db.insert(ProductReviewsTable, { productId })
  return productId
}

test('lists what is in stock first, then by name, without deleted products', () => {
  const [, , , inStock, deleted] = ['zinc', 'Éosine', 'Aspirine', 'Zéolithe', 'Ancien'].map(imported) as number[]
  new StockRepository(db).setStockTo(inStock!, 1, 3)
  products.deleteProduct(deleted!)
  // Names are compared in lower case by character code, not by French collation, so "éosine" comes
  // after "zinc". Stock outranks the name, which puts Zéolithe on top.
  expect(reviews.pendingReviews().map(({ product }) => product.name)).toEqual([
    'Zéolithe',
    'Aspirine',
    'zinc',
    'Éosine',
  ])
  expect(reviews.pendingReviewCount()).toBe(4)
})

test('a sale unit brings up the review of its box, once', () => {
  const boxId = imported('Boîte')
  const unit = (label: string) =>
    new PackService(db).createSaleUnit({ parentId: boxId, label, factor: 2, price: 5, barcode: '' })
  // Both units lead to the same box, and neither has a review row of its own, so one entry comes
  // back.
  expect(reviews.pendingAmong([unit('A'), unit('B')]).map(({ product }) => product.id)).toEqual([boxId])
})

test('the first answer holds for the product and its units, and is journalled', () => {
  const [first, second] = [imported('Codéine'), imported('Coton')]
  const unitId = new PackService(db).createSaleUnit({ parentId: first, label: 'A', factor: 2, price: 5, barcode: '' })
  medicines.setList(second, 'list1')
  // 999 has no product row, so the join drops it without an error.
  reviews.applyReview([first, 999], 'list2', 3)
  reviews.applyReview([second], null, 3)
  // Both reviews are closed by now, so this call changes no list and writes no journal entry.
  reviews.applyReview([first, second], 'none', 3)
  expect([first, unitId, second].map(id => medicines.medicineOf(id)?.prescriptionList)).toEqual([
    'list2',
    'list2',
    undefined,
  ])
  expect(products.productRowById(unitId)?.tracksBatches).toBe(true)
  expect(reviews.pendingReviewCount()).toBe(0)
  expect(db.select().from(ActivityLogsTable).all()).toMatchObject([
    {
      modelId: first,
      activityUserId: 3,
      oldValues: '{"list":null}',
      newValues: '{"name":"Codéine","list":"Liste II"}',
    },
    { modelId: second, oldValues: '{"list":"Liste I"}', newValues: '{"name":"Coton","list":"Pas un médicament"}' },
  ])
})

/*
 * Saves, renames and deletes categories through CategoryCalls, then reads the tables directly to
 * see what was stored. Each test starts on a new test database, so the ids 1 and 2 in the calls
 * are those of the first and second row that the test itself inserted. The calls run as user 1.
 * The second test goes on to the products of a deleted category and to the entries left in the
 * sync queue.
 */
import { sql } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SyncQueueTable } from '../../data/db/ownTables'
import { CategoriesTable, ProductsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { CategoryCalls, type CategoryDraft } from './CategoryCalls'
import { ProductRepository } from './ProductRepository'

let db: AppDatabase

beforeEach(() => {
  db = testDatabase()
  db.hasServer = true
})

const categories = () => db.select().from(CategoriesTable).all()
const call = <T>(work: (calls: CategoryCalls) => T) => actingAs(1, () => work(new CategoryCalls(db)))
/**
 * The draft is spread last, so it overrides these defaults; without an id it creates a category.
 */
const save = (draft: Partial<CategoryDraft>) =>
  call(calls => calls.save({ name: 'Soins', description: ' ', color: '#6366f1', ...draft }))

test('no two categories share a slug, deleted ones included, and a new name keeps it', () => {
  save({ name: ' Soins & Beauté ' })
  save({ name: 'Soins Beauté' })
  call(calls => calls.delete(2))
  save({ name: 'Soins, beauté' })
  // Goes past the save helper, whose defaults would send a name and a colour along with the
  // description.
  call(calls => calls.save({ id: 1, description: 'Crèmes' }))
  call(calls => calls.save({ id: 1, name: 'Visage' }))
  // The slug of 100 letters fits as it is; the second one gives up two letters so that "-2" still
  // fits: 98 + 2 = 100.
  const long = 'a'.repeat(100)
  save({ name: long })
  save({ name: long })
  expect(categories().map(({ name, slug }) => [name, slug])).toEqual([
    ['Visage', 'soins-beaute'],
    ['Soins Beauté', 'soins-beaute-2'],
    ['Soins, beauté', 'soins-beaute-3'],
    [long, long],
    [long, `${'a'.repeat(98)}-2`],
  ])
  expect(categories()[0]).toMatchObject({ description: 'Crèmes', color: '#6366f1' })
  expect(() => save({ name: ' ' })).toThrow('Le nom est requis')
  // Category 2 was deleted above, so its row is still there but no longer counts as live.
  expect(() => save({ id: 2, name: 'Mains' })).toThrow("Cette catégorie n'existe plus.")
})

test('the products of a deleted category stay on sale without it', () => {
  save({})
  const products = new ProductRepository(db)
  const [kept, deleted] = ['A', 'B'].map(sku => products.insertProduct({ name: sku, sku, categoryId: 1 })) as [
    number,
    number,
  ]
  products.deleteProduct(deleted)
  // Drops what the inserts and the product deletion queued, so that only the entries of the
  // category's deletion are compared below.
  db.delete(SyncQueueTable, sql`true`)
  expect(call(calls => calls.productCount(1))).toBe(1)
  call(calls => calls.delete(1))
  // Both products lose the category, but only the one still on sale is queued for it.
  expect(db.select().from(ProductsTable).all()).toMatchObject([{ categoryId: null }, { categoryId: null }])
  expect(db.select().from(SyncQueueTable).all()).toMatchObject([
    { tableName: 'products', recordId: kept, fields: '["category_local_id"]' },
    { tableName: 'categories', recordId: 1, operation: 'delete' },
  ])
})

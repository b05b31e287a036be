import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { CategoriesTable, ProductsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { syncQueue } from '../../sync/host/syncQueue'
import { CategoryCalls, type CategoryDraft } from './CategoryCalls'
import { ProductRepository } from './ProductRepository'

let db: AppDatabase
const queue = { queueUpserts: vi.fn(), queueDelete: vi.fn() }

beforeEach(() => {
  db = testDatabase()
  vi.clearAllMocks()
  syncQueue.current = queue
})
afterEach(() => {
  syncQueue.current = undefined
})

const categories = () => db.select().from(CategoriesTable).all()
const call = <T>(work: (calls: CategoryCalls) => T) => actingAs(1, () => work(new CategoryCalls(db)))
const save = (draft: Partial<CategoryDraft>) =>
  call(calls => calls.save({ name: 'Soins', description: ' ', color: '#6366f1', ...draft }))

test('no two categories share a slug, deleted ones included, and a new name keeps it', () => {
  save({ name: ' Soins & Beauté ' })
  save({ name: 'Soins Beauté' })
  call(calls => calls.delete(2))
  save({ name: 'Soins, beauté' })
  save({ id: 1, name: 'Visage' })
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
  expect(() => save({ name: ' ' })).toThrow('Le nom est requis')
  expect(() => save({ id: 2, name: 'Mains' })).toThrow('Cette catégorie n’existe plus.')
})

test('the products of a deleted category stay on sale without it', () => {
  save({})
  const products = new ProductRepository(db)
  const [kept, deleted] = ['A', 'B'].map(sku => products.insertProduct({ name: sku, sku, categoryId: 1 })) as [
    number,
    number,
  ]
  products.deleteProduct(deleted)
  queue.queueUpserts.mockClear()
  queue.queueDelete.mockClear()
  expect(call(calls => calls.productCount(1))).toBe(1)
  call(calls => calls.delete(1))
  expect(db.select().from(ProductsTable).all()).toMatchObject([{ categoryId: null }, { categoryId: null }])
  expect(queue.queueUpserts.mock.calls).toEqual([[new Map([[String(kept), { category_local_id: null }]]), 'products']])
  expect(queue.queueDelete.mock.calls).toEqual([['1', 'categories']])
})

test('the server gets a category as it stands', () => {
  save({ name: 'Soins', description: 'Peau' })
  expect(queue.queueUpserts).toHaveBeenCalledWith(
    new Map([
      [
        '1',
        {
          name: 'Soins',
          slug: 'soins',
          description: 'Peau',
          color: '#6366f1',
          icon: null,
          parent_local_id: null,
          sort_order: 0,
          is_active: true,
        },
      ],
    ]),
    'categories',
    new Set(['1']),
  )
})

import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { ProductsTable } from './tables'
import { testDatabase } from './testDatabase'

test('writes and reads a product', () => {
  const db = testDatabase()
  const id = db.insert(ProductsTable, { name: 'Doliprane', sku: 'D1' })
  expect(db.update(ProductsTable, { costPrice: 12 }, eq(ProductsTable.id, id))).toBe(1)
  expect(db.select().from(ProductsTable).where(eq(ProductsTable.id, id)).get()).toMatchObject({
    name: 'Doliprane',
    costPrice: 12,
    trackStock: true,
    updatedAt: null,
  })
})

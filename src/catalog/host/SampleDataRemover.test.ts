/*
 * Sets up one case for each reason to keep a row, beside examples that may go, and checks that
 * removeAll takes only the latter.
 */
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { CategoriesTable, CustomersTable, HeldSalesTable, ProductsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { StockRepository } from '../../stock/host/StockRepository'
import { SampleDataRemover } from './SampleDataRemover'

test('takes away the examples that have never been used, and nothing else', () => {
  const db = testDatabase()
  const userId = 1
  const category = (name: string, slug: string) => db.insert(CategoriesTable, { name, slug })
  const [drinks, home] = [category('Boissons', 'boissons'), category('Maison', 'maison')]
  // Its slug and name together match no example, so it stays although it is empty.
  category('Hygiène intime', 'hygiene')
  const product = (name: string, sku: string, categoryId: number) => db.insert(ProductsTable, { name, sku, categoryId })
  const cola = product('Coca-Cola 33cl', 'COCA33', drinks)
  // Unused, but no example has this code with this name, so it counts as the shop's own product
  // and keeps its category too.
  product('Fanta Citron', 'FANTA33', home)
  const sold = product('Ampoule LED 9W', 'LED9W', home)
  // The stock movement marks the lamp as used.
  new StockRepository(db).adjustStock({ productId: sold, type: 'sale', userId, quantity: -1 })
  const [palm, market] = [
    db.insert(CustomersTable, { code: 'CLI0002', name: 'Restaurant Le Palmier' }),
    db.insert(CustomersTable, { code: 'CLI0005', name: 'Mini-Market Central' }),
  ]
  // A held sale is enough to keep a customer.
  db.insert(HeldSalesTable, { customerId: market, userId, cartData: '{}' } as never)

  const calls = new SampleDataRemover(db)
  const removable = { productIds: [cola], customerIds: [palm], categoryIds: [drinks] }
  expect(actingAs(userId, () => calls.removeAll())).toEqual(removable)
  // Removed rows are marked as deleted and no longer found, so a second run has nothing to do.
  expect(calls.findRemovable()).toEqual({ productIds: [], customerIds: [], categoryIds: [] })
})

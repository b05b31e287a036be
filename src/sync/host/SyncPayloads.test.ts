/*
 * Fills an in-memory picture of the shop through `testDatabase` and compares what
 * `changedRecords`, `recordsBefore` and `localCounts` read back from it. The first test pins how a
 * product's two forms differ; the second goes through the other tables and looks for personal data
 * that must come out as null. Each test opens its own database, so the literal ids count on rows
 * being numbered from 1 in order of insertion.
 */
import { expect, test } from 'vitest'
import {
  CashRegistersTable,
  CategoriesTable,
  PaymentsTable,
  ProductPricesTable,
  ProductsTable,
  SaleItemsTable,
  SalesTable,
  StockMovementsTable,
  StockTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { changedRecords, localCounts, recordsBefore } from './SyncPayloads'

/**
 * The fields on which both forms agree. 500 is the first of the two prices inserted below, and the
 * ids of other tables travel as text.
 */
const product = {
  name: 'Doliprane',
  sku: 'DOL',
  category_local_id: '1',
  unit_local_id: null,
  cost_price: 0,
  selling_price: 500,
  track_stock: true,
  stock_alert_threshold: 10,
  is_active: true,
}

test('a changed product and one sent with all others differ as the server expects', () => {
  const db = testDatabase()
  db.insert(ProductsTable, { name: 'Doliprane', sku: 'DOL', categoryId: 1, image: '/photos/dol.jpg' })
  // Deleted softly: the row with id 2 exists, yet it must be missing from both maps.
  db.insert(ProductsTable, { name: 'Parti', sku: 'P', deletedAt: new Date() })
  for (const price of [500, 700]) db.insert(ProductPricesTable, { productId: 1, priceTypeId: 1, price })
  db.insert(StockTable, { productId: 1, quantity: 1 / 3 })

  const changed = { ...product, barcode: null, description: null, image_url: null, stock_quantity: 0.333 }
  // The thirds of stock arrive as 0.333, and the photo's local path has become null.
  expect(changedRecords(db, 'products', [1, 2])).toEqual(new Map([[1, changed]]))
  // The same row re-sent keeps its unrounded stock and has empty strings in place of the nulls.
  const resent = { ...product, barcode: '', description: '', image_url: '', stock_quantity: 1 / 3 }
  expect(recordsBefore(db, 'products', 100, 10)).toEqual(new Map([[1, resent]]))
})

test('the server gets each table in its own words, and nothing that tells who the customer is', () => {
  const db = testDatabase()
  // Months count from 0, so 2 is March. The expected texts carry no zone, so the test holds in
  // whatever zone it runs.
  const moment = new Date(2025, 2, 7, 14, 5, 9)
  const secret = 'Awa Koné'
  db.insert(CategoriesTable, { name: 'Soins', slug: 'soins', image: 'heart', parentId: 4 })
  db.insert(CashRegistersTable, { userId: 1, openedAt: moment, notes: secret })
  db.insert(SalesTable, {
    reference: 'TKT1',
    cashRegisterId: 1,
    customerId: 77,
    userId: 1,
    priceTypeId: 1,
    total: 500,
    notes: secret,
    completedAt: moment,
    createdAt: moment,
  })
  db.insert(SaleItemsTable, {
    saleId: 1,
    productId: 3,
    productName: 'Gants',
    quantity: 2,
    unitPrice: 250,
    subtotal: 500,
    total: 500,
    notes: secret,
  })
  // No payment method is inserted under 99, so the slug falls back to 'cash' while the id still
  // goes out as it is.
  db.insert(PaymentsTable, { saleId: 1, paymentMethodId: 99, amount: 500, reference: secret, notes: secret })
  const movement = { productId: 3, type: 'sale', quantity: -2, quantityBefore: 5, quantityAfter: 3 } as const
  db.insert(StockMovementsTable, { ...movement, reference: 'sale:1', notes: secret, userId: 1 })

  // The parameter type is taken from `changedRecords`, so a table name it doesn't know fails to
  // compile.
  const sent = (table: Parameters<typeof changedRecords>[1]) => changedRecords(db, table, [1]).get(1)
  expect(sent('categories')).toMatchObject({ icon: 'heart', parent_local_id: '4', is_active: true })
  expect(sent('users')).toEqual({
    name: 'Pharmacien titulaire',
    email: 'titulaire@korvalo.test',
    phone: null,
    role: '1',
    is_active: true,
  })
  expect(sent('cash_registers')).toMatchObject({
    user_local_id: '1',
    opened_at: '2025-03-07T14:05:09.000',
    closed_at: null,
    status: 'open',
    notes: null,
  })
  expect(sent('sales')).toMatchObject({
    sale_number: 'TKT1',
    reference: 'TKT1',
    cash_register_local_id: '1',
    customer_local_id: null,
    local_created_at: '2025-03-07T14:05:09.000',
    notes: null,
  })
  // A change leaves the completion time out; the re-send of the same sale, read next with ids
  // below 2, has it.
  expect(sent('sales')).not.toHaveProperty('completed_at')
  expect(recordsBefore(db, 'sales', 2, 10).get(1)).toHaveProperty('completed_at', '2025-03-07T14:05:09.000')
  expect(sent('sale_items')).toMatchObject({ sale_local_id: '1', variant_local_id: null, sku: '', quantity: 2 })
  expect(sent('payments')).toEqual({
    sale_local_id: '1',
    payment_method: 'cash',
    payment_method_id: 99,
    amount: 500,
    reference: null,
  })
  expect(sent('inventory_movements')).toMatchObject({
    type: 'sale',
    quantity_after: 3,
    reference: 'sale:1',
    notes: null,
  })
  // The deleted-row filter counts here too, and the one category is the one inserted above.
  expect(localCounts(db)).toMatchObject({ categories: 1, products: 0, sales: 1, inventory_movements: 1 })
})

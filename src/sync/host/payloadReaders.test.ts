/*
 * Fills a test database with a category, two products and a stock row, then compares what the
 * category and product readers return, field by field. The rows are chosen so that flags, ids, a
 * fraction, an image path and a deletion each pass through the conversion.
 */
import { expect, test } from 'vitest'
import { CategoriesTable, ProductsTable, StockTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { payloadReaders } from './payloadReaders'

test('the server gets products and categories in its own words', () => {
  const db = testDatabase()
  db.insert(CategoriesTable, { name: 'Soins', slug: 'soins', description: 'Peau', color: '#6366f1' })
  db.insert(ProductsTable, { name: 'Doliprane', sku: 'DOL', categoryId: 1, image: '/photos/dol.jpg' })
  // This one gets id 2. It is asked for below and has to be missing from the answer.
  db.insert(ProductsTable, { name: 'Parti', sku: 'P', deletedAt: new Date() })
  // A third has no end in decimals; it must arrive as 0.333.
  db.insert(StockTable, { productId: 1, quantity: 1 / 3 })

  expect(payloadReaders.categories!(db, [1])).toEqual(
    new Map([
      [
        1,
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
  )
  // The image is a path on the device and not a web address, so it becomes null. No price was
  // inserted, hence a selling price of 0.
  expect(payloadReaders.products!(db, [1, 2])).toEqual(
    new Map([
      [
        1,
        {
          name: 'Doliprane',
          sku: 'DOL',
          barcode: null,
          description: null,
          category_local_id: '1',
          unit_local_id: null,
          cost_price: 0,
          selling_price: 0,
          stock_quantity: 0.333,
          track_stock: true,
          stock_alert_threshold: 10,
          is_active: true,
          image_url: null,
        },
      ],
    ]),
  )
})

/*
 * Checks the stock valuation against a small database in which each product stands for one rule:
 * several stock rows, a missing cost, a negative quantity, a rounding remainder, a withdrawn
 * article and a long ranking.
 */
import { expect, test } from 'vitest'
import { CategoriesTable, ProductPricesTable, ProductsTable, StockTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { readStockValue } from './readStockValue'

test('the stock is worth what it has cost, and what it would sell for', () => {
  const db = testDatabase()
  const categoryId = db.insert(CategoriesTable, { name: 'Sirops', slug: 'sirops' })
  const stock = (name: string, quantity: number, values: Partial<typeof ProductsTable.$inferInsert> = {}) => {
    const productId = db.insert(ProductsTable, { name, sku: name, costPrice: 100, ...values })
    db.insert(StockTable, { productId, quantity })
    return productId
  }
  const priced = stock('Prix', 3, { categoryId })
  // Both stock rows add up to 4: 400 at cost, and 600 at the price of type 1. The 999 of type 2
  // must not count.
  db.insert(StockTable, { productId: priced, variantId: 1, quantity: 1 })
  db.insert(ProductPricesTable, { productId: priced, priceTypeId: 1, price: 150 })
  db.insert(ProductPricesTable, { productId: priced, priceTypeId: 2, price: 999 })
  stock('Sans coût', 5, { costPrice: 0 })
  stock('Négatif', -2)
  // In floating point this leaves about -2.8e-17 rather than 0, which must not count as negative
  // stock.
  stock('Vide', 0.3 - 0.1 - 0.2)
  stock('Retiré', 9, { isActive: false })
  // Quantities 1 to 11 add up to 66, so 6600 at a cost of 100. Having no price, they are expected
  // to sell at 1.3 times their cost.
  for (let rank = 1; rank <= 11; rank++) stock(`Rang ${rank}`, rank)
  const value = readStockValue(db)
  expect(value).toMatchObject({
    valueAtCost: 7000,
    productsInStock: 13,
    productsMissingCost: 1,
    negativeStockProducts: 1,
    byCategory: [
      { category: 'Sans catégorie', productCount: 12, valueAtCost: 6600 },
      { category: 'Sirops', productCount: 1, valueAtCost: 400, valueAtSalePrice: 600 },
    ],
  })
  expect(value.valueAtSalePrice).toBeCloseTo(600 + 6600 * 1.3)
  expect([value.topProducts.length, value.topProducts[0]]).toEqual([
    10,
    { name: 'Rang 11', quantity: 11, valueAtCost: 1100 },
  ])
})

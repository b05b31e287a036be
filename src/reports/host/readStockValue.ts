/*
 * Values the stock at cost and at sale price. The database adds up the quantities per product and
 * finds its category and price; the rest is worked out in memory. Products with a positive
 * quantity are grouped by category, the totals are added up from those categories, and the same
 * products give the counts and the ranking. Negative stock is only counted, so it never lowers a
 * value.
 */
import { sql } from 'drizzle-orm'
import { isOnSale } from '../../catalog/host/CatalogueReader'
import { usualPrice } from '../../catalog/ProductBundle'
import { quantityTolerance } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { readRows } from '../../data/db/readRows'
import { CategoriesTable, ProductPricesTable, ProductsTable, StockTable } from '../../data/db/tables'
import type { StockCategoryValue, StockValue } from '../StockValue'

interface StockedProduct {
  name: string
  category: string
  quantity: number
  costPrice: number
  /**
   * Null when the product has no price of type 1.
   */
  price: number | null
}

const topProducts = 10

export function readStockValue(db: AppDatabase): StockValue {
  const products = stockedProducts(db)
  const inStock = products
    .filter(({ quantity }) => quantity > 0)
    .map(({ name, category, quantity, costPrice, price }) => ({
      name,
      category,
      quantity,
      costPrice,
      valueAtCost: quantity * costPrice,
      valueAtSalePrice: quantity * (price ?? usualPrice(costPrice)),
    }))
  const categories = new Map<string, StockCategoryValue>()
  // Categories are told apart by name alone, so two with the same name are added together.
  for (const { category, valueAtCost, valueAtSalePrice } of inStock) {
    const value = categories.get(category) ?? { category, productCount: 0, valueAtCost: 0, valueAtSalePrice: 0 }
    value.productCount++
    value.valueAtCost += valueAtCost
    value.valueAtSalePrice += valueAtSalePrice
    categories.set(category, value)
  }
  const byCategory = [...categories.values()].sort((a, b) => b.valueAtCost - a.valueAtCost)
  const total = (value: 'valueAtCost' | 'valueAtSalePrice') =>
    byCategory.reduce((sum, category) => sum + category[value], 0)
  return {
    valueAtCost: total('valueAtCost'),
    valueAtSalePrice: total('valueAtSalePrice'),
    productsInStock: inStock.length,
    productsMissingCost: inStock.filter(({ costPrice }) => costPrice <= 0).length,
    negativeStockProducts: products.length - inStock.length,
    byCategory,
    topProducts: inStock
      .sort((a, b) => b.valueAtCost - a.valueAtCost)
      .slice(0, topProducts)
      .map(({ name, quantity, valueAtCost }) => ({ name, quantity, valueAtCost })),
  }
}

/** The articles on sale whose stock isn't 0. What older versions have weighed out may have left a trace. */
function stockedProducts(db: AppDatabase): StockedProduct[] {
  // Covers both a product without a category and one whose category can't be found.
  const category = sql`coalesce((select name from ${CategoriesTable} where id = category_id), 'Sans catégorie')`
  // Several prices of this type may exist; the one with the lowest id wins, which keeps the result
  // stable.
  const price = sql`(select price from ${ProductPricesTable}
    where product_id = ${ProductsTable.id} and price_type_id = 1 order by id limit 1)`
  // The tuple follows the order of the selected expressions below: change both together, or values
  // land under the wrong name.
  const rows = readRows<[name: string, quantity: number, costPrice: number, category: string, price: number | null]>(
    db,
    [ProductsTable.name, sql`quantity`, ProductsTable.costPrice, category, price],
    sql`(select product_id, sum(quantity) as quantity from ${StockTable} group by product_id)
      join ${ProductsTable} on ${ProductsTable.id} = product_id
      where abs(quantity) > ${quantityTolerance} and ${isOnSale}`,
  )
  return rows.map(([name, quantity, costPrice, category, price]) => ({ name, quantity, costPrice, category, price }))
}

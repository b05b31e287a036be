/*
 * Finds the sample products, customers and categories that are still untouched, and deletes them
 * through their repositories. A row qualifies when it isn't deleted, its code and name both match
 * an example, and a condition on its use holds. Products are searched first, because a category
 * may go only if all that it holds goes too.
 */
import { type SQL, sql } from 'drizzle-orm'
import type { SQLiteTable } from 'drizzle-orm/sqlite-core'
import { CustomersRepository } from '../../customers/host/CustomersRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { SalePatientsTable } from '../../data/db/ownTables'
import {
  CategoriesTable,
  CreditPaymentsTable,
  CustomersTable,
  DiningOrderItemsTable,
  HeldSalesTable,
  InventoryItemsTable,
  ProductBatchesTable,
  ProductsTable,
  PromotionsTable,
  PurchaseItemsTable,
  QuoteItemsTable,
  QuotesTable,
  RepairItemsTable,
  RepairsTable,
  ReturnItemsTable,
  ReturnsTable,
  SaleItemsTable,
  SalesTable,
  StockMovementsTable,
} from '../../data/db/tables'
import { sampleCategories, sampleCustomers, sampleProducts } from '../sampleData'
import { CategoryRepository } from './CategoryRepository'
import { ProductRepository } from './ProductRepository'

export interface RemovableSampleData {
  productIds: number[]
  customerIds: number[]
  categoryIds: number[]
}

/**
 * A row in one of these tables keeps the product. Each must have a product_id column; a new table
 * that refers to products belongs here, or its products would pass for unused.
 */
const tablesOfUsedProducts = [
  SaleItemsTable,
  PurchaseItemsTable,
  StockMovementsTable,
  ProductBatchesTable,
  ReturnItemsTable,
  InventoryItemsTable,
  QuoteItemsTable,
  RepairItemsTable,
  DiningOrderItemsTable,
  PromotionsTable,
]
/**
 * The same for customers, by customer_id.
 */
const tablesOfUsedCustomers = [
  SalesTable,
  CreditPaymentsTable,
  HeldSalesTable,
  ReturnsTable,
  QuotesTable,
  RepairsTable,
  SalePatientsTable,
]

/** Takes the examples of a new till away, as far as they have never been used. */
export class SampleDataRemover {
  private readonly products: ProductRepository
  private readonly customers: CustomersRepository
  private readonly categories: CategoryRepository

  constructor(private readonly db: AppDatabase) {
    this.products = new ProductRepository(db)
    this.customers = new CustomersRepository(db)
    this.categories = new CategoryRepository(db)
  }

  findRemovable(): RemovableSampleData {
    const productIds = this.samples(ProductsTable, sql`sku`, sampleProducts, unused('product_id', tablesOfUsedProducts))
    const customerIds = this.samples(
      CustomersTable,
      sql`code`,
      sampleCustomers,
      unused('customer_id', tablesOfUsedCustomers),
    )
    // Products about to be removed don't count, as they are still in the table at this point. A
    // category holding only an unused cola qualifies; one that also holds a product of the shop
    // doesn't.
    const holdsNoOther = sql`not exists (
      select 1 from ${ProductsTable}
      where category_id = sample.id and deleted_at is null and id not ${amongIds(productIds)}
    )`
    const categoryIds = this.samples(CategoriesTable, sql`slug`, sampleCategories, holdsNoOther)
    return { productIds, customerIds, categoryIds }
  }

  /** All of them or none. Answers what has been removed. */
  removeAll(): RemovableSampleData {
    // Searched once, before the first deletion, so the answer lists the rows as they were found.
    const removable = this.findRemovable()
    for (const id of removable.productIds) this.products.deleteProduct(id)
    for (const id of removable.customerIds) this.customers.softDelete(id)
    for (const id of removable.categoryIds) this.categories.deleteCategory(id)
    return removable
  }

  private samples(table: SQLiteTable, code: SQL, names: Record<string, string>, condition: SQL): number[] {
    // Drizzle writes an array as a list in brackets, so each entry becomes a (code, name) pair of
    // bound parameters. An example that has been renamed no longer matches and is kept.
    const samples = Object.entries(names).map(sample => sql`${sample}`)
    const rows = this.db.all<{ id: number }>(sql`
      select id from ${table} as sample
      where deleted_at is null and (${code}, name) in (values ${sql.join(samples, sql`, `)}) and ${condition}`)
    return rows.map(({ id }) => id)
  }
}

function unused(column: string, tables: SQLiteTable[]): SQL {
  // The column name goes into the SQL unescaped, so pass only fixed names. Joined with "and", a
  // single row in one table is enough to rule the sample out.
  const isUnused = tables.map(table => sql`not exists (select 1 from ${table} where ${sql.raw(column)} = sample.id)`)
  return sql.join(isUnused, sql` and `)
}

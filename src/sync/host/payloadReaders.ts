/*
 * Reads categories and products by id and shapes them into the objects sent to the server, keyed
 * by row id. Each reader writes one SQL statement whose column aliases are the server's field
 * names, and passes it to payloads together with a function for the values that need converting.
 * That helper runs the statement and merges the converted values over the raw ones. An id that is
 * unknown or deleted yields no row, so the map can be smaller than the list of ids.
 */
import { type SQL, sql } from 'drizzle-orm'
import { isHttpUrl } from '../../catalog/isHttpUrl'
import { roundTo3Decimals } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import type { SyncedTable } from '../../data/db/syncQueue'
import { CategoriesTable, ProductPricesTable, ProductsTable, StockTable } from '../../data/db/tables'

/** What the server gets of these records, as they stand now. One that has been deleted isn't among the answers. */
type PayloadReader = (db: AppDatabase, ids: number[]) => Map<number, object>

export const payloadReaders: Partial<Record<SyncedTable, PayloadReader>> = {
  // Parent ids leave as text, so 4 becomes '4', while a missing parent stays null through the
  // cast.
  categories: (db, ids) =>
    payloads<CategoryRow>(
      db,
      sql`
        select id, name, slug, description, color, image as icon, cast(parent_id as text) as parent_local_id,
          sort_order, is_active
        from ${CategoriesTable} where id ${amongIds(ids)} and deleted_at is null`,
      category => ({ is_active: category.is_active === 1 }),
    ),
  // Price and stock come from subqueries that give null when a product has no such rows; coalesce
  // turns that into 0. The sum of quantities may carry floating-point noise, hence the rounding
  // afterwards.
  products: (db, ids) =>
    payloads<ProductRow>(
      db,
      sql`
        select id, name, sku, barcode, description,
          cast(category_id as text) as category_local_id, cast(unit_id as text) as unit_local_id, cost_price,
          coalesce((${oldestRetailPrice}), 0) as selling_price,
          coalesce((select sum(quantity) from ${StockTable} where ${ofProduct}), 0) as stock_quantity,
          track_stock, low_stock_threshold as stock_alert_threshold, is_active, image as image_url
        from ${ProductsTable} where id ${amongIds(ids)} and deleted_at is null`,
      product => ({
        stock_quantity: roundTo3Decimals(product.stock_quantity),
        track_stock: product.track_stock === 1,
        is_active: product.is_active === 1,
        image_url: product.image_url && isHttpUrl(product.image_url) ? product.image_url : null,
      }),
    ),
}

/**
 * Names just the columns that the code touches; the others in the statement pass through as SQLite
 * gives them.
 */
type CategoryRow = { id: number; is_active: number }
type ProductRow = {
  id: number
  stock_quantity: number
  track_stock: number
  is_active: number
  image_url: string | null
}

/**
 * Ties a subquery to the product row of the outer statement. The readers above use it only when
 * called, by which time the module has finished loading.
 */
const ofProduct: SQL = sql`product_id = ${ProductsTable.id}`
/**
 * With several prices of type 1 the lowest row id wins, so prices with ids 5 and 9 give that of
 * row 5.
 */
const oldestRetailPrice: SQL = sql`
  select price from ${ProductPricesTable} where ${ofProduct} and price_type_id = 1 order by id limit 1`

/** The statement names its columns as the server does; `rewritten` are those that SQLite writes differently. */
function payloads<Row extends { id: number }>(db: AppDatabase, query: SQL, rewritten: (row: Row) => object) {
  // A raw statement skips the column mapping of the table definitions, so flags arrive as 0 or 1
  // and not as booleans.
  const rows = db.all<Row & { [Column in keyof Row]: string | number | null }>(query)
  return new Map<number, object>(
    rows.map(row => {
      // The id becomes the key of the map and is kept out of what is sent.
      const { id, ...payload } = row
      // The converted values must be spread last to replace the raw ones: is_active 1 is
      // overwritten by true.
      return [id, { ...payload, ...rewritten(row) }]
    }),
  )
}

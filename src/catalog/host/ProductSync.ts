/*
 * Queues product changes and deletions for the server. Both push methods wait for the commit, and
 * pushStock reads its rows only then, so the payload holds the committed state and not a halfway
 * one. Without a current queue nothing is read or sent.
 */
import { type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { ProductPricesTable, ProductsTable, StockTable } from '../../data/db/tables'
import { syncQueue } from '../../sync/host/syncQueue'
import { isHttpUrl } from '../isHttpUrl'

/** Hands products to the server, as they stand once the transaction is committed. */
export class ProductSync {
  constructor(private readonly db: AppDatabase) {}

  /** Deleted products are left out: their deletion is queued on its own. */
  pushStock(ids: number[], newIds: number[] = []): void {
    if (ids.length === 0) return
    this.db.afterCommit(() => {
      // The transaction is already committed at this point, so an error is logged and not thrown
      // at the caller.
      try {
        // The payloads are keyed by text ids, so the new ids are turned into strings to match
        // them.
        syncQueue.current?.queueUpserts(this.productSyncPayloads(ids), 'products', new Set(newIds.map(String)))
      } catch (error) {
        console.error(`⚠️ [SYNC] Erreur envoi du stock: ${error}`)
      }
    })
  }

  pushDeletion(id: number): void {
    this.db.afterCommit(() => syncQueue.current?.queueDelete(String(id), 'products'))
  }

  productSyncPayloads(ids: number[]): Map<string, object> {
    // A product without a retail price or stock rows is sent with 0, not null.
    const products = this.db.all<SyncedProduct>(sql`
      select cast(id as text) as id, name, sku, barcode, description,
        cast(category_id as text) as category_local_id, cast(unit_id as text) as unit_local_id, cost_price,
        coalesce((${oldestRetailPrice}), 0) as selling_price,
        coalesce((select sum(quantity) from ${StockTable} where ${ofProduct}), 0) as stock_quantity,
        track_stock, low_stock_threshold as stock_alert_threshold, is_active, image as image_url
      from ${ProductsTable} where id ${amongIds(ids)} and deleted_at is null`)
    return new Map(
      products.map(({ id, ...product }) => [
        id,
        {
          ...product,
          stock_quantity: Number(product.stock_quantity.toFixed(3)),
          track_stock: product.track_stock === 1,
          is_active: product.is_active === 1,
          image_url: product.image_url && isHttpUrl(product.image_url) ? product.image_url : null,
        },
      ]),
    )
  }
}

/** As the server knows it, but for what SQLite writes differently. */
interface SyncedProduct {
  id: string
  stock_quantity: number
  track_stock: number
  is_active: number
  image_url: string | null
}

/**
 * The column is written with its table name, so inside a subquery it still means the outer product
 * and not the id of the inner table.
 */
const ofProduct: SQL = sql`product_id = ${ProductsTable.id}`
const oldestRetailPrice: SQL = sql`
  select price from ${ProductPricesTable} where ${ofProduct} and price_type_id = 1 order by id limit 1`

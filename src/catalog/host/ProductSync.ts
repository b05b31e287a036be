import { and, desc, eq, inArray, isNull, sum } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Product, ProductPricesTable, ProductsTable, StockTable } from '../../data/db/tables'
import { syncQueue } from '../../sync/host/syncQueue'
import { isHttpUrl } from '../isHttpUrl'

/** Hands products to the server, as they stand once the transaction is committed. */
export class ProductSync {
  constructor(private readonly db: AppDatabase) {}

  /** Deleted products are left out: their deletion is queued on its own. */
  pushStock(ids: number[], newIds: number[] = []): void {
    if (ids.length === 0) return
    this.db.afterCommit(() =>
      syncQueue.current?.queueUpserts(
        this.productSyncPayloads(this.liveProducts(ids)),
        'products',
        new Set(newIds.map(String)),
      ),
    )
  }

  pushDeletion(id: number): void {
    this.db.afterCommit(() => syncQueue.current?.queueDelete(String(id), 'products'))
  }

  private liveProducts(ids: number[]): Product[] {
    return this.db
      .select()
      .from(ProductsTable)
      .where(and(inArray(ProductsTable.id, ids), isNull(ProductsTable.deletedAt)))
      .all()
  }

  productSyncPayloads(products: Product[]): Map<string, object> {
    const ids = products.map(({ id }) => id)
    const prices = this.sellingPrices(ids)
    const quantities = this.stockQuantities(ids)
    return new Map(
      products.map(product => [
        String(product.id),
        {
          name: product.name,
          sku: product.sku,
          barcode: product.barcode,
          description: product.description,
          category_local_id: idText(product.categoryId),
          unit_local_id: idText(product.unitId),
          cost_price: product.costPrice,
          selling_price: prices.get(product.id) ?? 0,
          stock_quantity: Number((quantities.get(product.id) ?? 0).toFixed(3)),
          track_stock: product.trackStock,
          stock_alert_threshold: product.lowStockThreshold,
          is_active: product.isActive,
          image_url: product.image && isHttpUrl(product.image) ? product.image : null,
        },
      ]),
    )
  }

  /** Where a product has several retail prices, the oldest row counts: it comes last and stays. */
  private sellingPrices(ids: number[]): Map<number, number> {
    const { productId, price, priceTypeId, id } = ProductPricesTable
    const rows = this.db
      .select({ productId, price })
      .from(ProductPricesTable)
      .where(and(inArray(productId, ids), eq(priceTypeId, 1)))
      .orderBy(desc(id))
      .all()
    return new Map(rows.map(row => [row.productId, row.price]))
  }

  private stockQuantities(ids: number[]): Map<number, number> {
    const { productId, quantity } = StockTable
    const rows = this.db
      .select({ productId, quantity: sum(quantity).mapWith(Number) })
      .from(StockTable)
      .where(inArray(productId, ids))
      .groupBy(productId)
      .all()
    return new Map(rows.map(row => [row.productId, row.quantity]))
  }
}

function idText(id: number | null): string | null {
  return id === null ? null : String(id)
}

import { and, eq, type SQL, sql } from 'drizzle-orm'
import { roundTo3Decimals, withoutDust } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { queueRowUpdate } from '../../data/db/syncQueue'
import { ProductBatchesTable, type StockMovement, StockMovementsTable, StockTable } from '../../data/db/tables'
import { isUsableLot } from './SellableStock'

export interface StockChange {
  productId: number
  variantId?: number | null
  type: StockMovement['type']
  userId: number
  /** Negative for an exit. */
  quantity: number
  notes?: string | null
  /** What caused it: `lot:`, `inventory:`, `sale:`, `return:` or `repair:` and its id. */
  reference?: string | null
  /** Now, unless it is given. */
  createdAt?: Date
}

/** The one writer of the stock: no quantity changes without its line in the journal. */
export class StockRepository {
  constructor(private readonly db: AppDatabase) {}

  /**
   * The stock may go below zero: what was handed over the counter is gone, whatever was counted before. Answers what
   * there is now.
   */
  adjustStock(movement: StockChange): number {
    const { productId, variantId, quantity } = movement
    const quantityBefore = this.stockQuantityOf(productId, variantId)
    const quantityAfter = withoutDust(quantityBefore + quantity)
    this.writeStockQuantity(movement, quantityAfter)
    this.db.insert(StockMovementsTable, { ...movement, quantityBefore, quantityAfter })
    queueRowUpdate(this.db, 'products', productId)
    return quantityAfter
  }

  /** Takes the quantity, given above zero, out of the stock. */
  removeStock(change: StockChange): void {
    this.adjustStock({ ...change, quantity: -change.quantity })
  }

  /** Corrects the stock to what was counted; no difference, no movement. */
  setStockTo(productId: number, userId: number, target: number, notes?: string): void {
    this.correctStock(productId, userId, target - this.stockQuantityOf(productId), notes)
  }

  /** Adds what was counted more, or less, than was shown: what has been sold since stays sold. */
  correctStock(productId: number, userId: number, difference: number, notes = 'Correction sur la fiche produit'): void {
    const quantity = roundTo3Decimals(difference)
    if (quantity !== 0) this.adjustStock({ productId, type: 'adjustment', userId, quantity, notes })
  }

  stockQuantityOf(productId: number, variantId?: number | null): number {
    const row = this.db.get<{ quantity: number }>(
      sql`select quantity from ${StockTable} where ${stockRowOf(productId, variantId)}`,
    )
    return row?.quantity ?? 0
  }

  /**
   * What a delivery finds. A new article may have been sold before its first one was entered: that much of it has gone.
   * More was sold from a shelf that nobody has counted yet.
   */
  stockBeforeDelivery(productId: number, delivered: number): number {
    this.emptyLotsWithoutStock(productId)
    this.db.run(sql`
      insert into ${StockTable} (product_id, quantity)
      select ${productId}, round(sum(quantity), 6) from ${StockMovementsTable}
      where product_id = ${productId} and variant_id is null
        and not exists (select 1 from ${StockTable} where ${stockRowOf(productId)})
      having sum(quantity) between ${-delivered} and 0`)
    return this.stockQuantityOf(productId)
  }

  /**
   * To call before new goods come in: what the lots still hold once the stock is used up is what a count found missing.
   * Expired goods may lie there all the same, as no sale takes them.
   */
  emptyLotsWithoutStock(productId: number): void {
    const isUsedUp = sql`exists (select 1 from ${StockTable} where ${stockRowOf(productId)} and quantity <= 0)`
    const stillHold = and(eq(ProductBatchesTable.productId, productId), isUsableLot(), isUsedUp)
    this.db.update(ProductBatchesTable, { quantity: 0 }, stillHold)
  }

  private writeStockQuantity({ productId, variantId, type }: StockChange, quantity: number): void {
    const changes = { quantity, lastUpdatedAt: new Date() }
    const isWritten = this.db.update(StockTable, changes, stockRowOf(productId, variantId)) > 0
    // What nobody has counted yet stays uncounted when it is sold.
    if (!isWritten && type !== 'sale') this.db.insert(StockTable, { productId, variantId, quantity })
  }
}

/** Each variant has a row of its own, beside that of the product itself. */
function stockRowOf(productId: number, variantId: number | null = null): SQL {
  return sql`${StockTable.productId} = ${productId} and ${StockTable.variantId} is ${variantId}`
}

import { and, eq, isNull, type SQL, sql } from 'drizzle-orm'
import { changed } from '../../app/host/events'
import { ProductSync } from '../../catalog/host/ProductSync'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { StockMovementsTable, StockTable } from '../../data/db/tables'

export type MovementType =
  | 'sale'
  | 'purchase'
  | 'initial'
  | 'return'
  | 'adjustment'
  | 'expired'
  | 'destruction'
  | 'split_out'
  | 'split_in'
  | 'repair'
  | 'repair_return'

export interface StockChange {
  productId: number
  type: MovementType
  userId: number
  /** Negative for an exit. */
  quantity: number
  notes?: string | null
  /** What caused it: `lot:`, `inventory:`, `sale:`, `return:` or `repair:` and its id. */
  reference?: string | null
  /** Off when the caller hands the product to the server itself. */
  push?: boolean
}

/** The one writer of the stock: no quantity changes without its line in the journal. */
export class StockRepository {
  private readonly sync: ProductSync

  constructor(private readonly db: AppDatabase) {
    this.sync = new ProductSync(db)
  }

  /** The stock may go below zero: what was handed over the counter is gone, whatever was counted before. */
  adjustStock({ productId, type, userId, quantity, notes, reference, push = true }: StockChange): void {
    this.db.transaction(() => {
      const quantityBefore = this.stockQuantityOf(productId)
      const quantityAfter = quantityBefore + quantity
      this.writeStockQuantity(productId, quantityAfter)
      this.db.insert(StockMovementsTable, {
        productId,
        variantId: null,
        type,
        quantity,
        quantityBefore,
        quantityAfter,
        reference: reference ?? null,
        notes: notes ?? null,
        userId,
      })
      this.db.afterCommit(() => changed('catalogue', [productId]))
      if (push) this.sync.pushStock([productId])
    })
  }

  /** Takes the quantity, given above zero, out of the stock. */
  removeStock(change: StockChange): void {
    this.adjustStock({ ...change, quantity: -change.quantity })
  }

  /** Corrects the stock to what was counted; no difference, no movement. */
  setStockTo(productId: number, userId: number, target: number, notes = 'Correction sur la fiche produit'): void {
    this.db.transaction(() => {
      const quantity = Number((target - this.stockQuantityOf(productId)).toFixed(3))
      if (quantity !== 0) this.adjustStock({ productId, type: 'adjustment', userId, quantity, notes })
    })
  }

  stockQuantityOf(productId: number): number {
    const row = this.db.get<{ quantity: number }>(
      sql`select quantity from ${StockTable} where ${stockRowOf(productId)}`,
    )
    return row?.quantity ?? 0
  }

  private writeStockQuantity(productId: number, quantity: number): void {
    const isWritten = this.db.update(StockTable, { quantity, lastUpdatedAt: new Date() }, stockRowOf(productId)) > 0
    if (!isWritten) this.db.insert(StockTable, { productId, variantId: null, quantity })
  }
}

/** A product without variants has one row; those of its variants stand beside it. */
function stockRowOf(productId: number): SQL | undefined {
  return and(eq(StockTable.productId, productId), isNull(StockTable.variantId))
}

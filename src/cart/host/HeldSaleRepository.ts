import { and, desc, eq, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type HeldSale, HeldSalesTable } from '../../data/db/tables'
import { type Cart, cartSubtotal } from '../Cart'
import { cartJson } from '../cartJson'

/** Sales put aside to serve somebody else; each belongs to the user who paused it. */
export class HeldSaleRepository {
  constructor(private readonly db: AppDatabase) {}

  /** Newest first. */
  heldSalesOfUser(userId: number): HeldSale[] {
    const { createdAt, id } = HeldSalesTable
    return this.db
      .select()
      .from(HeldSalesTable)
      .where(eq(HeldSalesTable.userId, userId))
      .orderBy(desc(createdAt), desc(id))
      .all()
  }

  /** Paused again, the same sale takes the place of what was kept of it. */
  holdSale(cart: Cart, userId: number): number {
    this.deleteHeldCart(cart.key)
    return this.db.insert(HeldSalesTable, {
      userId,
      customerId: cart.customerId ?? null,
      customerName: cart.customerName ?? null,
      cartData: cartJson(cart),
      subtotal: cartSubtotal(cart),
      notes: cart.notes ?? null,
    })
  }

  /** False when the user has no such sale any more. */
  deleteHeldSale(id: number, userId: number): boolean {
    return this.db.delete(HeldSalesTable, and(eq(HeldSalesTable.id, id), eq(HeldSalesTable.userId, userId))) > 0
  }

  /** What the pause of this cart has left behind. */
  deleteHeldCart(key: string): void {
    this.db.delete(HeldSalesTable, sql`instr(${HeldSalesTable.cartData}, ${`"key":${JSON.stringify(key)}`}) > 0`)
  }
}

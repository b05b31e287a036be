import { eq, sql } from 'drizzle-orm'
import { roundTo3Decimals } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  PurchaseItemsTable,
  SupplierOrderItemsTable,
  SupplierOrderReceiptsTable,
  SupplierOrdersTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { KnownOrder } from '../Reception'
import { isAwaited, remainingOf } from '../SupplierOrderWithItems'

/** Books received goods against the order that they were awaited for; what it doesn't name is none of its concern. */
export function receiveAgainstOrder(
  db: AppDatabase,
  { id: orderId, receptions }: KnownOrder,
  purchaseId: number,
): void {
  const order = db.select().from(SupplierOrdersTable).where(eq(SupplierOrdersTable.id, orderId)).get()
  if (!order || !isAwaited(order)) throw new Refused("Cette commande n'attend pas de livraison.")
  const recorded = db
    .select()
    .from(SupplierOrderReceiptsTable)
    .where(eq(SupplierOrderReceiptsTable.orderId, orderId))
    .all()
  if (recorded.length !== receptions)
    throw new Refused('Une autre livraison de cette commande a été enregistrée entre-temps.')
  db.insert(SupplierOrderReceiptsTable, { orderId, purchaseId })
  const received = db.all<{ productId: number; quantity: number }>(sql`
    select product_id as productId, sum(quantity) as quantity from ${PurchaseItemsTable}
    where purchase_id = ${purchaseId} group by product_id`)
  const quantities = new Map(received.map(({ productId, quantity }) => [productId, quantity]))
  const { orderId: ofOrder, id } = SupplierOrderItemsTable
  const items = db.select().from(SupplierOrderItemsTable).where(eq(ofOrder, orderId)).all()
  for (const item of items) {
    item.receivedQuantity = roundTo3Decimals(item.receivedQuantity + (quantities.get(item.productId) ?? 0))
    db.update(SupplierOrderItemsTable, { receivedQuantity: item.receivedQuantity }, eq(id, item.id))
  }
  const isComplete = items.every(item => remainingOf(item) === 0)
  const changes = isComplete ? { status: 'received' as const, closedAt: new Date() } : { status: 'partial' as const }
  db.update(SupplierOrdersTable, changes, eq(SupplierOrdersTable.id, orderId))
}

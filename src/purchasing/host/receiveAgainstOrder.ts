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
  if (recorded.length > receptions)
    throw new Refused('Une autre livraison de cette commande a été enregistrée entre-temps.')
  bookReceipt(db, orderId, purchaseId)
}

/** What has come of an order changes nothing in one whose rest was settled. */
export function bookReceipt(db: AppDatabase, orderId: number, purchaseId: number): void {
  db.insert(SupplierOrderReceiptsTable, { orderId, purchaseId })
  addReceived(db, orderId, quantitiesOf(db, purchaseId))
  followReceived(db, orderId)
}

/** The rest of an order that has come with a delivery of another: what is more than that one had asked for. */
export function bookRest(db: AppDatabase, orderId: number, purchaseId: number): void {
  const quantities = quantitiesOf(db, purchaseId)
  const receivedId = orderOf(db, purchaseId)
  for (const { productId, quantity, receivedQuantity } of receivedId === undefined ? [] : itemsOf(db, receivedId)) {
    const tooMany = Math.max(0, receivedQuantity - quantity)
    quantities.set(productId, Math.min(quantities.get(productId) ?? 0, tooMany))
  }
  addReceived(db, orderId, quantities)
  followReceived(db, orderId)
}

function followReceived(db: AppDatabase, orderId: number): void {
  const isOrder = eq(SupplierOrdersTable.id, orderId)
  if (!isAwaited(db.select().from(SupplierOrdersTable).where(isOrder).get()!)) return
  const changes = isComplete(db, orderId)
    ? { status: 'received' as const, closedAt: new Date() }
    : { status: 'partial' as const }
  db.update(SupplierOrdersTable, changes, isOrder)
}

/** With which the goods were awaited. */
export const orderOf = (db: AppDatabase, purchaseId: number): number | undefined =>
  db.select().from(SupplierOrderReceiptsTable).where(eq(SupplierOrderReceiptsTable.purchaseId, purchaseId)).get()
    ?.orderId

/**
 * What a cancelled delivery had brought of an order is awaited again, unless the rest of that order was settled. Answers
 * the order.
 */
export function awaitAgain(db: AppDatabase, purchaseId: number): number | undefined {
  const orderId = orderOf(db, purchaseId)
  if (orderId === undefined) return undefined
  db.delete(SupplierOrderReceiptsTable, eq(SupplierOrderReceiptsTable.purchaseId, purchaseId))
  const isOrder = eq(SupplierOrdersTable.id, orderId)
  const isOpen = db.select().from(SupplierOrdersTable).where(isOrder).get()?.status === 'partial'
  const wasComplete = isComplete(db, orderId)
  addReceived(db, orderId, quantitiesOf(db, purchaseId), -1)
  if (!isOpen && !wasComplete) return orderId
  const hasCome = itemsOf(db, orderId).some(({ receivedQuantity }) => receivedQuantity > 0)
  db.update(SupplierOrdersTable, { status: hasCome ? 'partial' : 'sent', closedAt: null }, isOrder)
  return orderId
}

/** By product. */
function quantitiesOf(db: AppDatabase, purchaseId: number): Map<number, number> {
  const received = db.all<{ productId: number; quantity: number }>(sql`
    select product_id as productId, sum(quantity) as quantity from ${PurchaseItemsTable}
    where purchase_id = ${purchaseId} group by product_id`)
  return new Map(received.map(({ productId, quantity }) => [productId, quantity]))
}

function addReceived(db: AppDatabase, orderId: number, quantities: Map<number, number>, sign = 1): void {
  for (const { id, productId, receivedQuantity: before } of itemsOf(db, orderId)) {
    const receivedQuantity = roundTo3Decimals(before + sign * (quantities.get(productId) ?? 0))
    db.update(SupplierOrderItemsTable, { receivedQuantity }, eq(SupplierOrderItemsTable.id, id))
  }
}

const itemsOf = (db: AppDatabase, orderId: number) =>
  db.select().from(SupplierOrderItemsTable).where(eq(SupplierOrderItemsTable.orderId, orderId)).all()

const isComplete = (db: AppDatabase, orderId: number) => itemsOf(db, orderId).every(item => remainingOf(item) === 0)

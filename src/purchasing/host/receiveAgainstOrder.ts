import { eq, sql } from 'drizzle-orm'
import { roundTo3Decimals, withoutDust } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { OrderRestsTable } from '../../data/db/ownTables'
import {
  PurchaseItemsTable,
  SupplierOrderItemsTable,
  SupplierOrderReceiptsTable,
  SupplierOrdersTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { KnownOrder } from '../Reception'
import { isAwaited, mayCome, remainingOf } from '../SupplierOrderWithItems'

/** Books received goods against the order that they were awaited for; what it doesn't name is none of its concern. */
export function receiveAgainstOrder(
  db: AppDatabase,
  { id: orderId, receptions }: KnownOrder,
  purchaseId: number,
): void {
  const order = db.select().from(SupplierOrdersTable).where(eq(SupplierOrdersTable.id, orderId)).get()
  if (!order || !mayCome(order)) throw new Refused("Cette commande n'attend pas de livraison.")
  if (deliveriesOf(db, orderId).length > receptions)
    throw new Refused('Une autre livraison de cette commande a été enregistrée entre-temps.')
  bookReceipt(db, orderId, purchaseId)
}

/** What has come of an order changes nothing in one whose rest was settled. */
export function bookReceipt(db: AppDatabase, orderId: number, purchaseId: number): void {
  db.insert(SupplierOrderReceiptsTable, { orderId, purchaseId })
  addReceived(db, orderId, quantitiesOf(db, purchaseId))
  followReceived(db, orderId)
}

/**
 * The rests of earlier orders that have come with a delivery: of what is more than its own order had asked for. The
 * oldest has waited longest.
 */
export function bookRests(db: AppDatabase, orderIds: number[], purchaseId: number): void {
  const left = besidesItsOrder(db, purchaseId)
  for (const orderId of orderIds.toSorted((one, other) => one - other)) {
    const brought = new Map<number, number>()
    for (const item of itemsOf(db, orderId)) {
      const { productId } = item
      const quantity = Math.min(left.get(productId) ?? 0, remainingOf(item))
      if (quantity <= 0) continue
      db.insert(OrderRestsTable, { orderId, purchaseId, productId, quantity })
      brought.set(productId, quantity)
      left.set(productId, withoutDust(left.get(productId)! - quantity))
    }
    if (brought.size === 0) continue
    addReceived(db, orderId, brought)
    followReceived(db, orderId)
  }
}

function besidesItsOrder(db: AppDatabase, purchaseId: number): Map<number, number> {
  const quantities = quantitiesOf(db, purchaseId)
  const orderId = orderOf(db, purchaseId)
  for (const { productId, quantity, receivedQuantity } of orderId === undefined ? [] : itemsOf(db, orderId)) {
    const tooMany = Math.max(0, receivedQuantity - quantity)
    quantities.set(productId, Math.min(quantities.get(productId) ?? 0, tooMany))
  }
  return quantities
}

function followReceived(db: AppDatabase, orderId: number): void {
  const isOrder = eq(SupplierOrdersTable.id, orderId)
  if (!mayCome(db.select().from(SupplierOrdersTable).where(isOrder).get()!)) return
  const changes = isComplete(db, orderId)
    ? { status: 'received' as const, closedAt: new Date() }
    : { status: 'partial' as const }
  db.update(SupplierOrdersTable, changes, isOrder)
}

/** With which the goods were awaited. */
export const orderOf = (db: AppDatabase, purchaseId: number): number | undefined =>
  db.select().from(SupplierOrderReceiptsTable).where(eq(SupplierOrderReceiptsTable.purchaseId, purchaseId)).get()
    ?.orderId

/** The earlier orders whose rest came with the delivery. */
export const ordersOfRests = (db: AppDatabase, purchaseId: number): number[] => [
  ...new Set(restsOf(db, purchaseId).map(({ orderId }) => orderId)),
]

const restsOf = (db: AppDatabase, purchaseId: number) =>
  db.select().from(OrderRestsTable).where(eq(OrderRestsTable.purchaseId, purchaseId)).all()

/** The ids of those that brought something of the order, if only its rest. */
export const deliveriesOf = (db: AppDatabase, orderId: number): number[] =>
  db
    .all<{ id: number }>(sql`
      select purchase_id as id from ${SupplierOrderReceiptsTable} where order_id = ${orderId}
      union select purchase_id from ${OrderRestsTable} where order_id = ${orderId}`)
    .map(({ id }) => id)

/**
 * What a cancelled delivery had brought of orders is awaited again, unless their rest was settled. Answers the order that
 * it was a delivery of.
 */
export function awaitAgain(db: AppDatabase, purchaseId: number): number | undefined {
  const orderId = orderOf(db, purchaseId)
  if (orderId !== undefined) takeBack(db, orderId, quantitiesOf(db, purchaseId))
  for (const { orderId, productId, quantity } of restsOf(db, purchaseId))
    takeBack(db, orderId, new Map([[productId, quantity]]))
  db.delete(SupplierOrderReceiptsTable, eq(SupplierOrderReceiptsTable.purchaseId, purchaseId))
  db.delete(OrderRestsTable, eq(OrderRestsTable.purchaseId, purchaseId))
  return orderId
}

function takeBack(db: AppDatabase, orderId: number, quantities: Map<number, number>): void {
  const isOrder = eq(SupplierOrdersTable.id, orderId)
  const order = db.select().from(SupplierOrdersTable).where(isOrder).get()!
  const wasComplete = isComplete(db, orderId)
  addReceived(db, orderId, quantities, -1)
  if (!isAwaited(order) && !wasComplete) return
  const hasCome = itemsOf(db, orderId).some(({ receivedQuantity }) => receivedQuantity > 0)
  // One that was never sent was a draft until its goods came.
  const untouched = order.sentAt ? 'sent' : 'draft'
  db.update(SupplierOrdersTable, { status: hasCome ? 'partial' : untouched, closedAt: null }, isOrder)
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

/*
 * Catches an order that changed while its goods were being entered, and asks whether to record
 * them all the same. changedOrder compares a fresh load with what was known; its result goes to
 * confirmChangedOrder, which asks about another delivery if the order is still open, or about
 * recording without it if not.
 */
import { formatDateTime } from '../../common/format'
import type { Purchase } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import type { KnownOrder } from '../Reception'
import { mayCome, type SupplierOrderWithItems } from '../SupplierOrderWithItems'

/** The order, if it was closed or received in another window since it was read. */
export async function changedOrder({ id, receptions }: KnownOrder): Promise<SupplierOrderWithItems | undefined> {
  const order = await host.supplierOrders.loadOrder(id)
  // Known with one delivery and now having two, it has changed even if more may come. An order
  // that isn't found counts as unchanged.
  return order && (!mayCome(order.order) || order.receptions.length > receptions) ? order : undefined
}

/** The goods are here, whatever became of their order, unless they were entered twice. */
export const confirmChangedOrder = (changed: SupplierOrderWithItems, known: KnownOrder): Promise<boolean> =>
  mayCome(changed.order) ? confirmAnotherDelivery(changed, known) : confirmWithoutOrder(changed)

/**
 * Names just the deliveries beyond the known count: with one known and three now, the last two.
 * This needs the list to run from the oldest to the newest.
 */
const confirmAnotherDelivery = ({ order, receptions }: SupplierOrderWithItems, known: KnownOrder) =>
  showConfirmDialog({
    title: 'Enregistrer une autre livraison ?',
    message: `La commande ${order.reference} a été reçue en partie entre-temps ${perhapsTheSame(receptions.slice(known.receptions))}`,
    confirm: 'Enregistrer aussi celle-ci',
    danger: true,
  })

/**
 * Marked as dangerous only if something was received, since only then can the goods be in stock
 * already.
 */
const confirmWithoutOrder = (closed: SupplierOrderWithItems) =>
  showConfirmDialog({
    title: 'Enregistrer sans la commande ?',
    message: `La commande ${closed.order.reference} ${whatBecameOf(closed)}\n\nLa réception entrera en stock sans être rattachée à la commande.`,
    confirm: 'Enregistrer sans la commande',
    danger: closed.receptions.length > 0,
  })

/**
 * Cancellation is told first, even if there were deliveries; the last case needs at least one to
 * name.
 */
function whatBecameOf({ order, receptions }: SupplierOrderWithItems): string {
  if (order.status === 'cancelled') return 'a été annulée entre-temps.'
  if (receptions.length === 0) return 'a été soldée entre-temps, sans livraison.'
  return `a déjà été reçue ${perhapsTheSame(receptions)}`
}

function perhapsTheSame(receptions: Purchase[]): string {
  const received = receptions.map(({ reference, createdAt }) => `${reference} du ${formatDateTime(createdAt)}`)
  return `(${received.join(', ')}) : ce sont peut-être ces mêmes articles.`
}

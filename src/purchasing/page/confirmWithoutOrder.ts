import { formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { isAwaited, type SupplierOrderWithItems } from '../SupplierOrderWithItems'

/** The order, if nothing is awaited of it any more. */
export async function closedOrder(id: number): Promise<SupplierOrderWithItems | undefined> {
  const order = await host.supplierOrders.loadOrder(id)
  return order && !isAwaited(order.order) ? order : undefined
}

/** For goods whose order was closed while they were entered: they are here all the same, unless they were entered twice. */
export const confirmWithoutOrder = (closed: SupplierOrderWithItems): Promise<boolean> =>
  showConfirmDialog({
    title: 'Enregistrer sans la commande ?',
    message: `La commande ${closed.order.reference} ${whatBecameOf(closed)}\n\nLa réception entrera en stock sans être rattachée à la commande.`,
    confirm: 'Enregistrer sans la commande',
    danger: closed.receptions.length > 0,
  })

function whatBecameOf({ order, receptions }: SupplierOrderWithItems): string {
  if (order.status === 'cancelled') return 'a été annulée entre-temps.'
  if (receptions.length === 0) return 'a été soldée entre-temps, sans livraison.'
  const received = receptions.map(({ reference, createdAt }) => `${reference} du ${formatDateTime(createdAt)}`)
  return `a déjà été reçue (${received.join(', ')}) : ce sont peut-être ces mêmes articles.`
}

import { sum } from '../../common/amounts'
import { formatDate } from '../../common/format'
import { host } from '../../link/page/host'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import type { Reception } from '../Reception'
import { mayCome, orderedAt, remainingOf, type SupplierOrderWithItems } from '../SupplierOrderWithItems'
import { askWhetherOrdered, named } from './askWhetherOrdered'
import { type ReceivedOrder, receivedOrder } from './receivedOrder'

/** The latest: of an older one, hardly anything comes any more. */
const mostAsked = 3

/**
 * Asks with which order the goods were ordered: it would await them for good, or be received once more. The one that is
 * known stands while they come from its supplier, unless it is in doubt. Null when it was none; nothing when the user
 * thought better of it.
 */
export async function askAwaitingOrder(
  { supplierId, lines }: Reception,
  known?: ReceivedOrder,
  { isInDoubt, cameAt }: { isInDoubt?: boolean; cameAt?: Date } = {},
): Promise<ReceivedOrder | null | undefined> {
  if (known?.supplierId === supplierId && !isInDoubt) return known
  if (supplierId === null && !known) return null
  const received = new Set(lines.map(({ productId }) => productId))
  const orders = await host.supplierOrders.listOrders()
  const awaiting = orders
    .filter(({ order }) => order.supplierId === supplierId && mayCome(order, cameAt) && order.id !== known?.id)
    .filter(({ items }) => items.some(item => remainingOf(item) > 0 && received.has(item.productId)))
    .slice(0, mostAsked)
  awaiting.push(...orders.filter(({ order }) => order.id === known?.id))
  if (awaiting.length === 0) return null
  const chosen = await showChoiceDialog<SupplierOrderWithItems | null>(
    "Est-ce la livraison d'une commande ?",
    [
      { label: 'Non, hors commande', variant: 'ghost', answer: null },
      ...awaiting.map(answer => ({ label: `Oui, ${answer.order.reference}`, answer })),
    ],
    ['Certains de ces articles sont dans une commande :', ...awaiting.map(datedReference)].join('\n'),
  )
  if (!chosen) return chosen
  const cameOf = (id: number) => sum(lines.filter(({ productId }) => productId === id).map(({ quantity }) => quantity))
  const missing = chosen.items.filter(item => remainingOf(item) > cameOf(item.productId))
  if (chosen.order.status === 'draft' && missing.length > 0) {
    const isOrdered = await askWhetherOrdered(chosen.order, `Il contient encore : ${named(missing)}.`)
    if (!isOrdered) return isOrdered === undefined ? undefined : null
  }
  // How many deliveries it has had is known of one that is looked at alone.
  return receivedOrder((await host.supplierOrders.loadOrder(chosen.order.id))!)
}

const datedReference = ({ order, supplier }: SupplierOrderWithItems) =>
  `${supplier?.name} : ${order.reference} du ${formatDate(orderedAt(order))}${order.status === 'draft' ? ' (brouillon)' : ''}`

import { formatDate } from '../../common/format'
import { host } from '../../link/page/host'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import type { Reception } from '../Reception'
import { isAwaited, remainingOf, type SupplierOrderWithItems } from '../SupplierOrderWithItems'
import { type ReceivedOrder, receivedOrder } from './receivedOrder'

/** The latest: of an older one, hardly anything comes any more. */
const mostAsked = 3

/**
 * Asks with which order the goods were ordered: it would await them for good, or be received once more. Null when it was
 * none; nothing when the user thought better of it.
 */
export async function askAwaitingOrder({ supplierId, lines }: Reception): Promise<ReceivedOrder | null | undefined> {
  if (supplierId === null) return null
  const received = new Set(lines.map(({ productId }) => productId))
  const awaiting = (await host.supplierOrders.listOrders())
    .filter(({ order }) => order.supplierId === supplierId && (isAwaited(order) || order.status === 'draft'))
    .filter(({ items }) => items.some(item => remainingOf(item) > 0 && received.has(item.productId)))
    .slice(0, mostAsked)
  if (awaiting.length === 0) return null
  const chosen = await showChoiceDialog<SupplierOrderWithItems | null>(
    "Est-ce la livraison d'une commande ?",
    [
      { label: 'Non, hors commande', variant: 'ghost', answer: null },
      ...awaiting.map(answer => ({ label: `Oui, ${answer.order.reference}`, answer })),
    ],
    ['Ce fournisseur doit encore livrer certains de ces articles :', ...awaiting.map(datedReference)].join('\n'),
  )
  if (!chosen) return chosen
  // It was given by telephone or on paper.
  if (chosen.order.status === 'draft') await host.supplierOrders.sendOrder(chosen.order.id, null)
  // How many deliveries it has had is known of one that is looked at alone.
  return receivedOrder((await host.supplierOrders.loadOrder(chosen.order.id))!)
}

const datedReference = ({ order }: SupplierOrderWithItems) =>
  `${order.reference} du ${formatDate(order.sentAt ?? order.createdAt)}${order.status === 'draft' ? ' (brouillon)' : ''}`

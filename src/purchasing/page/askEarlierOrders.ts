import { formatQuantity } from '../../common/format'
import type { SupplierOrderItem } from '../../data/db/tables'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import type { Reception } from '../Reception'
import { isAwaited, remainingOf, type SupplierOrderWithItems } from '../SupplierOrderWithItems'

/**
 * What was missing from one order mostly comes with the next, and would be awaited for good. Answers the orders whose
 * rest it brings; nothing when the user thought better of the delivery.
 */
export async function askEarlierOrders(
  { supplierId, lines }: Reception,
  receivedId: number,
  orders: SupplierOrderWithItems[],
): Promise<number[] | undefined> {
  const ordered = orders.find(({ order }) => order.id === receivedId)?.items ?? []
  /** By product, how many there are besides those of the order. */
  const others = new Map<number, number>()
  for (const { productId, quantity } of lines) others.set(productId, (others.get(productId) ?? 0) + quantity)
  for (const item of ordered) others.set(item.productId, (others.get(item.productId) ?? 0) - remainingOf(item))
  const brought: number[] = []
  for (const { order, items } of orders) {
    if (order.id === receivedId || order.supplierId !== supplierId || !isAwaited(order)) continue
    const awaited = items.filter(item => remainingOf(item) > 0 && (others.get(item.productId) ?? 0) > 0)
    if (awaited.length === 0) continue
    const isBrought = await showChoiceDialog(
      `Le reste de ${order.reference} est-il venu aussi ?`,
      [
        { label: 'Non, il viendra encore', variant: 'ghost', answer: false },
        { label: 'Oui', answer: true },
      ],
      `Cette commande attend encore : ${named(awaited)}.`,
    )
    if (isBrought === undefined) return undefined
    if (isBrought) brought.push(order.id)
  }
  return brought
}

const named = (items: SupplierOrderItem[]) =>
  items.map(item => `${formatQuantity(remainingOf(item))} × ${item.productName}`).join(', ')

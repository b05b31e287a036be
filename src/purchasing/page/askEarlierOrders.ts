import { formatQuantity } from '../../common/format'
import type { SupplierOrderItem } from '../../data/db/tables'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import type { Reception } from '../Reception'
import { isAwaited, remainingOf, type SupplierOrderWithItems } from '../SupplierOrderWithItems'

/**
 * What was missing from one order mostly comes with the next, and would be awaited for good. Answers the orders of which
 * nothing more is to come; nothing when the user thought better of the delivery.
 */
export async function askEarlierOrders(
  { supplierId, lines }: Reception,
  receivedId: number,
  orders: SupplierOrderWithItems[],
): Promise<number[] | undefined> {
  const ordered = orders.find(({ order }) => order.id === receivedId)?.items ?? []
  const others = new Set(lines.map(({ productId }) => productId))
  for (const { productId } of ordered) others.delete(productId)
  const settled: number[] = []
  for (const { order, items } of orders) {
    if (order.id === receivedId || order.supplierId !== supplierId || !isAwaited(order)) continue
    const awaited = items.filter(item => remainingOf(item) > 0)
    const come = awaited.filter(({ productId }) => others.has(productId))
    if (come.length === 0) continue
    const stillToCome = awaited.filter(item => !come.includes(item))
    const isSettled = await showChoiceDialog(
      `Le reste de ${order.reference} est-il venu aussi ?`,
      [
        { label: 'Non, il viendra encore', variant: 'ghost', answer: false },
        { label: 'Oui, solder la commande', answer: true },
      ],
      [
        `Elle attend encore : ${named(come)}.`,
        stillToCome.length > 0 && `Soldée, elle n'attendra plus non plus : ${named(stillToCome)}.`,
      ]
        .filter(Boolean)
        .join('\n\n'),
    )
    if (isSettled === undefined) return undefined
    if (isSettled) settled.push(order.id)
  }
  return settled
}

const named = (items: SupplierOrderItem[]) =>
  items.map(item => `${formatQuantity(remainingOf(item))} × ${item.productName}`).join(', ')

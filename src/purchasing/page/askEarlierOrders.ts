import { sum } from '../../common/amounts'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import type { Reception, ReceptionLineInput } from '../Reception'
import { mayCome, remainingOf, type SupplierOrderWithItems } from '../SupplierOrderWithItems'
import { askWhetherOrdered, named } from './askWhetherOrdered'

/** What had been entered of a delivery that is being corrected. */
export interface EnteredGoods {
  cameAt: Date
  goods: Pick<ReceptionLineInput, 'productId' | 'quantity'>[]
  /** With which they were awaited. */
  orderId?: number
  /** The orders whose rest came with it. */
  earlierOrders: number[]
}

/**
 * What was missing from one order mostly comes with the next, and would be awaited for good. Answers the orders whose
 * rest it brings; nothing when the user thought better of the delivery.
 */
export async function askEarlierOrders(
  { supplierId, lines }: Reception,
  receivedId: number,
  orders: SupplierOrderWithItems[],
  entered?: EnteredGoods,
): Promise<number[] | undefined> {
  const before = entered?.orderId === receivedId ? entered : undefined
  /** By product, how many there are besides those of the order. */
  const others = new Map<number, number>()
  const add = (productId: number, quantity: number) => others.set(productId, (others.get(productId) ?? 0) + quantity)
  for (const { productId, quantity } of lines) add(productId, quantity)
  for (const item of orders.find(({ order }) => order.id === receivedId)?.items ?? []) {
    const goods = before?.goods.filter(({ productId }) => productId === item.productId) ?? []
    const receivedQuantity = item.receivedQuantity - sum(goods.map(({ quantity }) => quantity))
    add(item.productId, -remainingOf({ ...item, receivedQuantity }))
  }
  const known = before?.earlierOrders ?? []
  const brought = known.filter(id => !orders.some(({ order }) => order.id === id))
  for (const { order, items } of orders.toSorted((one, other) => one.order.id - other.order.id)) {
    if (order.id === receivedId || order.supplierId !== supplierId) continue
    const isKnown = known.includes(order.id)
    const awaited = items.filter(item => remainingOf(item) > 0 && (others.get(item.productId) ?? 0) > 0)
    if (!isKnown && (awaited.length === 0 || !mayCome(order, entered?.cameAt))) continue
    const isBrought =
      order.status === 'draft'
        ? await askWhetherOrdered(order, `Il contient aussi : ${named(awaited)}.`)
        : await showChoiceDialog(
            `Le reste de ${order.reference} est-il venu aussi ?`,
            [
              { label: 'Non, il viendra encore', variant: 'ghost', answer: false },
              { label: 'Oui', answer: true },
            ],
            isKnown
              ? 'À la réception, vous avez répondu « Oui ».'
              : `Cette commande attend encore : ${named(awaited)}.`,
          )
    if (isBrought === undefined) return undefined
    if (!isBrought) continue
    brought.push(order.id)
    for (const item of awaited) add(item.productId, -remainingOf(item))
  }
  return brought
}

import { startOfDay } from '../common/days'
import { formatDate, formatQuantity, plural } from '../common/format'
import { roundHalfAway } from '../common/roundHalfAway'
import type { Purchase, Supplier, SupplierOrder, SupplierOrderItem } from '../data/db/tables'
import type { OvTone } from '../ui/tokens'

export interface SupplierOrderWithItems {
  order: SupplierOrder
  supplier: Supplier | null
  items: SupplierOrderItem[]
  /** Goods booked against the order; only when it is looked at alone. */
  receptions: Purchase[]
}

export type OrderStatus = SupplierOrder['status']
export const OrderStatus: Record<OrderStatus, { label: string; tone: OvTone }> = {
  draft: { label: 'Brouillon', tone: 'neutral' },
  sent: { label: 'Envoyée', tone: 'info' },
  partial: { label: 'Reçue en partie', tone: 'warn' },
  received: { label: 'Reçue', tone: 'ok' },
  cancelled: { label: 'Annulée', tone: 'err' },
}

export const orderStatusOf = (stored: string): OrderStatus =>
  Object.hasOwn(OrderStatus, stored) ? (stored as OrderStatus) : 'draft'

export const orderTotal = (lines: { quantity: number; unitCost: number }[]) =>
  lines.reduce((total, { quantity, unitCost }) => total + roundHalfAway(quantity * unitCost), 0)

export const remainingOf = ({ quantity, receivedQuantity }: SupplierOrderItem) =>
  Math.max(0, quantity - receivedQuantity)

/** On its way: sent, and something is still to come. */
export const isAwaited = ({ status }: SupplierOrder) => status === 'sent' || status === 'partial'

/** As far as is known: a draft may have been given by telephone or on paper. */
export const orderedAt = ({ sentAt, createdAt }: SupplierOrder) => sentAt ?? createdAt

/** Whether goods that come now, or came then, can be its own. */
export const mayCome = (order: SupplierOrder, cameAt?: Date) =>
  (isAwaited(order) || order.status === 'draft') && !(cameAt && orderedAt(order) > cameAt)

/** From the day after the one that it was expected on. */
export function isOverdue({ order }: Pick<SupplierOrderWithItems, 'order'>, now = new Date()): boolean {
  return isAwaited(order) && order.expectedAt !== null && order.expectedAt < startOfDay(now)
}

/** Whether the order can be taken back: nothing of it has come. */
export function isUntouched({ order, items }: SupplierOrderWithItems): boolean {
  const isOpen = order.status !== 'cancelled' && order.status !== 'received'
  return isOpen && items.every(({ receivedQuantity }) => receivedQuantity <= 0)
}

export const alertLabel = ({ order, supplier }: Pick<SupplierOrderWithItems, 'order' | 'supplier'>) =>
  `${supplier?.name ?? ''} ${order.reference}`

export const articleCount = (count: number) => `${count} article${plural(count)}`

export interface OrderMessageFacts {
  shopName: string
  /** By product. */
  barcodes: Map<number, string | null>
}

/** The order as a message to the supplier. */
export function orderShareText(
  { order, items }: Pick<SupplierOrderWithItems, 'order' | 'items'>,
  { shopName, barcodes }: OrderMessageFacts,
): string {
  const line = ({ quantity, productName, productId }: SupplierOrderItem) => {
    const barcode = barcodes.get(productId)
    return `${formatQuantity(quantity)} × ${productName}${barcode ? ` (${barcode})` : ''}`
  }
  return [
    `Commande ${order.reference}`,
    `Pharmacie : ${shopName}`,
    `Date : ${formatDate(order.sentAt ?? new Date())}`,
    '',
    ...items.map(line),
    '',
    articleCount(items.length),
    ...(order.notes ? [order.notes] : []),
  ].join('\n')
}

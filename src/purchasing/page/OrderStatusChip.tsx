import type { SupplierOrder } from '../../data/db/tables'
import { OvChip } from '../../ui/OvChip'
import { isOverdue, OrderStatus, orderStatusOf } from '../SupplierOrderWithItems'

/** A late order says so in place of its status. */
export function OrderStatusChip({ order }: { order: SupplierOrder }) {
  if (isOverdue({ order })) return <OvChip label="En retard" tone="err" />
  return <OvChip {...OrderStatus[orderStatusOf(order.status)]} />
}

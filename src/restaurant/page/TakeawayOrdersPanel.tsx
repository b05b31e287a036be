/*
 * Shows a list of dining orders as a card whose heading counts them, with one row for each order.
 * A row puts together the name, the time since opening and the state of the bill, and pressing it
 * hands the order's id to `openListedOrder`, which brings the order into the cart. The orders come
 * from the caller and are shown in the order given.
 */
import { ShoppingBag } from 'lucide-react'
import type { DiningOrder } from '../../data/db/tables'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvListRow } from '../../ui/OvListRow'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { diningOrderLabel } from '../ActiveDiningOrder'
import { openListedOrder } from './openDining'
import { orderIcon } from './orderIcon'
import { useElapsed } from './useElapsed'

export function TakeawayOrdersPanel({ orders }: { orders: DiningOrder[] }) {
  return (
    <OvSectionCard spacing={0}>
      <div className="p-4">
        <OvSectionHeading
          icon={ShoppingBag}
          hue="teal"
          title="À emporter et livraisons"
          trailing={<OvCountBadge count={orders.length} tone="neutral" label={`${orders.length} en cours`} />}
        />
      </div>
      {orders.map(order => (
        <OrderRow key={order.id} order={order} />
      ))}
    </OvSectionCard>
  )
}

/**
 * A component of its own because `useElapsed` is a hook: called inside the `map`, the number of
 * hooks would change with the number of orders.
 */
function OrderRow({ order }: { order: DiningOrder }) {
  const { id, customerName, openedAt, billedAt, total } = order
  // Missing parts are falsy and filtered out below, so no stray separator appears.
  const details = [customerName, useElapsed(openedAt), billedAt && 'addition']
  return (
    <OvListRow
      leading={<OvIconBadge icon={orderIcon(order)} hue="teal" tone={billedAt ? 'warn' : undefined} size={38} />}
      title={diningOrderLabel(order)}
      detail={details.filter(Boolean).join(' · ')}
      trailing={<OvMoneyText amount={total} size={14} />}
      action={() => openListedOrder(id)}
      className="first-of-type:border-t"
      data-testid={`order-${id}`}
    />
  )
}

/*
 * Lists the supplier orders as cards that open the order's own page. The query comes from
 * useSupplierOrders, and OvLoaded hands over its rows once they are there. With no orders at all,
 * an invitation to create the first one takes the place of the list. Each card draws from the row
 * it is given and starts no query itself.
 */
import { Plus, Truck } from 'lucide-react'
import { formatDate } from '../../common/format'
import { openPage } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvListRow } from '../../ui/OvListRow'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { articleCount, isAwaited, orderTotal, type SupplierOrderWithItems } from '../SupplierOrderWithItems'
import { OrderStatusChip } from './OrderStatusChip'
import { useSupplierOrders } from './useSupplierOrders'

/**
 * Defined outside the component, so the list receives the same function on every render.
 */
const idOf = ({ order }: SupplierOrderWithItems) => order.id

export function SupplierOrdersTab() {
  const orders = useSupplierOrders()
  return (
    <OvLoaded query={orders} failure="Impossible de charger les commandes">
      {orders =>
        orders.length > 0 ? (
          <OvVirtualList rows={orders} keyOf={idOf} rowHeight={76} className="h-full pt-3">
            {order => <OrderCard order={order} />}
          </OvVirtualList>
        ) : (
          <OvEmptyState
            pattern="corner"
            title="Aucune commande"
            text="L'application propose les quantités selon vos ventes, votre stock et les manquants."
            action={
              <OvButton
                label="Nouvelle commande"
                icon={Plus}
                variant="secondary"
                action={() => openPage('/purchases/orders/new')}
              />
            }
          />
        )
      }
    </OvLoaded>
  )
}

/**
 * The prop is renamed because a listed entry bundles the order with its supplier and items, and
 * the order inside needs the name.
 */
function OrderCard({ order: listed }: { order: SupplierOrderWithItems }) {
  const { order, supplier, items } = listed
  // The expected date counts only while the order is awaited. Without a date, or once nothing more
  // is expected, the last entry is falsy and filtered out, leaving three parts instead of four.
  const details = [
    order.reference,
    formatDate(order.createdAt),
    articleCount(items.length),
    order.expectedAt && isAwaited(order) && `attendue le ${formatDate(order.expectedAt)}`,
  ]
  return (
    <OvListRow
      card
      className="mb-2"
      leading={<OvIconBadge icon={Truck} hue="sky" size={40} />}
      title={supplier?.name ?? 'Fournisseur'}
      detail={details.filter(Boolean).join(' · ')}
      trailing={
        <>
          <OvMoneyText amount={orderTotal(items)} size={15} />
          <OrderStatusChip order={order} />
        </>
      }
      action={() => openPage(`/purchases/orders/${order.id}`)}
      data-testid={`order-${order.id}`}
    />
  )
}

/*
 * Draws the bar over a cart that holds a dining order: its place, number, guests and waiter, with
 * a menu of what can be done to the order. It keeps no state and follows the order in the cart, so
 * it goes away when that order does. The back arrow runs openTablesRoute, which puts the order
 * aside first and opens the tables only when that has succeeded.
 */
import { ArrowLeft, ArrowRightLeft, CircleX, EllipsisVertical, Users } from 'lucide-react'
import { inTurn } from '../../cart/page/addToCart'
import { leaveOpenDiningOrder } from '../../cart/page/diningOrder'
import { useCart } from '../../cart/page/useCart'
import { showFailure } from '../../link/page/showFailure'
import { fromHere, go } from '../../ui/navigation'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMenu } from '../../ui/OvMenu'
import { cancelActiveOrder, changeOrderCovers, transferActiveOrder } from './diningOrderActions'
import { orderIcon } from './orderIcon'

/** To which order the cart belongs, and what can be done with it; nothing over a sale of the counter. */
export function DiningOrderHeader() {
  const order = useCart(cart => cart.order)
  if (!order) return null
  const { label, number, covers, waiterName, orderType, notes, billRequested } = order
  // An entry that doesn't apply is false or empty here and is dropped when the line is joined:
  // number 12 with 0 covers and waiter Ana reads "N° 12 · Ana".
  const details = [`N° ${number}`, covers > 0 && `${covers} couv.`, waiterName]
  // Rules only the entry for covers; transfer and cancel are offered for each kind of order.
  const isAtTable = orderType === 'dine_in'
  return (
    <div className="flex shrink-0 items-center gap-2 border-b border-card py-2 pr-2 pl-1.5">
      <OvIconButton icon={ArrowLeft} label="Retour à la salle (la commande reste ouverte)" action={openTablesRoute} />
      <OvIconBadge icon={orderIcon(order)} hue="teal" size={34} solid />
      <div className="min-w-0 flex-1">
        <p className="flex items-center gap-2">
          <span className="truncate font-semibold text-strong">{label}</span>
          {billRequested && <OvChip label="Addition" tone="warn" />}
        </p>
        <p className="truncate body-12.5 text-muted tabular-nums">{details.filter(Boolean).join(' · ')}</p>
        {notes && <p className="body-12.5 wrap-anywhere text-muted select-text">{notes}</p>}
      </div>
      <OvMenu
        trigger={<OvIconButton icon={EllipsisVertical} label="Actions de la commande" />}
        entries={[
          ...(isAtTable ? [{ label: 'Nombre de couverts', icon: Users, action: changeOrderCovers }] : []),
          { label: 'Transférer vers une table', icon: ArrowRightLeft, action: transferActiveOrder },
          { label: 'Annuler la commande', icon: CircleX, danger: true, action: cancelActiveOrder },
        ]}
      />
    </div>
  )
}

/** The order, if one is in the cart, stays open there. */
export async function openTablesRoute(): Promise<void> {
  // Called before the await, while the user is still on the page they asked from; by the end of
  // the wait that may have changed.
  const leadOn = fromHere()
  try {
    // Handed over uncalled, so that inTurn decides when it runs. If it rejects, the line that
    // opens the tables is skipped.
    await inTurn(leaveOpenDiningOrder)
    leadOn(() => go('/tables'))
  } catch (error) {
    // Shown and not thrown on, so a caller's await ends normally after a failure too.
    showFailure(error)
  }
}

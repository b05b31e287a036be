/*
 * A button that names the customer of the sale and opens the customer picker. It reads both names
 * from the cart in hand, so it needs no props.
 */
import { ChevronRight, User, UserCheck } from 'lucide-react'
import { patientOf } from '../../cart/Cart'
import { openCustomerPicker } from '../../cart/page/openCustomerPicker'
import { useCart } from '../../cart/page/useCart'
import { Icon } from '../../ui/Icon'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvKeyHint } from '../../ui/OvKeyHint'

/** For whom the sale is, and the way to say so. */
export function CustomerChip() {
  // Without a name the sale is shown as one for a counter customer, with the plain icon.
  const name = useCart(cart => cart.customerName)
  // The patient can be somebody other than the customer. Only when the names differ does the
  // second line show the patient; otherwise it invites to change or choose the customer.
  const patient = useCart(cart => patientOf(cart).name)
  return (
    <button
      type="button"
      onClick={() => openCustomerPicker()}
      className="mx-3 mb-3 flex min-h-13.5 shrink-0 items-center gap-3 rounded-[16px] border border-control bg-surface px-3 py-1.5 text-left hover:border-control-hovered touch:min-h-15 flat:w-[calc(100%-24px)]"
    >
      <OvIconBadge icon={name ? UserCheck : User} hue={name ? 'rose' : 'slate'} size={36} />
      <span className="min-w-0 flex-1">
        <span className="line-clamp-2 leading-[1.25] font-semibold wrap-anywhere">{name ?? 'Client comptoir'}</span>
        <span className="block body-12.5 text-muted">
          {patient !== name ? `Patient : ${patient}` : name ? 'Changer de client' : 'Choisir un client'}
        </span>
      </span>
      <OvKeyHint text="F3" />
      <Icon icon={ChevronRight} size={16} className="text-muted" />
    </button>
  )
}

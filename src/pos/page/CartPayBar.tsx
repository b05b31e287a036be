/*
 * Shows what is left to pay and the actions on the sale as a whole: discount, pause or restaurant
 * bill, sending to the kitchen, and payment. What each button may do is worked out first from the
 * cart, then the same actions are given to two sets of buttons, one for the normal layout and one
 * of icons for the flat one. An action left undefined stands for something that can't be done now.
 */
import { Banknote, ChefHat, PauseCircle, Percent, Receipt } from 'lucide-react'
import { requirePermission } from '../../auth/page/authorisePermission'
import { type Cart, cartTotal, unsentQuantity } from '../../cart/Cart'
import { inTurn } from '../../cart/page/addToCart'
import { CartDiscountDialog } from '../../cart/page/CartDiscountDialog'
import { pauseCart } from '../../cart/page/useCart'
import { formatMoney } from '../../common/format'
import { printRestaurantBill } from '../../restaurant/page/printRestaurantBill'
import { sendToKitchen } from '../../restaurant/page/sendToKitchen'
import { OvButton } from '../../ui/OvButton'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvScaleToFit } from '../../ui/OvScaleToFit'
import { showDialog } from '../../ui/showDialog'
import { showToast } from '../../ui/showToast'
import { sayPaused } from './HeldSalesDialog'

interface CartPayBarProps {
  cart: Cart
  /**
   * Already 0 when the share isn't known, so it can be subtracted as it is.
   */
  insurerShare: number
  pay: () => void
}

export function CartPayBar({ cart, insurerShare, pay }: CartPayBarProps) {
  const isEmpty = cart.items.length === 0
  // What the customer pays: a total of 9000 with a share of 6000 leaves 3000. The label above it
  // then reads PATIENT in place of TOTAL.
  const due = cartTotal(cart) - insurerShare
  const discount = isEmpty ? undefined : openCartDiscount
  // An order stays open by itself: it takes its bill in place of a pause.
  const second = cart.order
    ? { label: 'Addition', icon: Receipt, action: isEmpty ? undefined : printRestaurantBill }
    : { label: 'Pause', icon: PauseCircle, action: isEmpty ? undefined : pauseCurrentSale }
  // Counts lines, not pieces: unsent quantities of 3, 0 and 1 give 2.
  const unsentCount = cart.items.filter(line => unsentQuantity(line) > 0).length
  // Without anything unsent there is no action, and the wide button's label changes with it to say
  // that all has gone to the kitchen.
  const send = unsentCount > 0 ? sendToKitchen : undefined
  return (
    <div className="flex shrink-0 flex-col gap-3 px-4 pt-3 pb-4 flat:flex-row flat:items-center flat:gap-1 flat:border-t flat:border-card flat:py-2">
      <div className="h-px bg-[repeating-linear-gradient(90deg,var(--control)_0_4px,transparent_4px_7px)] flat:hidden" />
      <div className="flex items-center justify-between gap-3 flat:hidden">
        <span className="text-[13px] font-bold tracking-[0.8px]">{insurerShare > 0 ? 'PATIENT' : 'TOTAL'}</span>
        <OvScaleToFit>
          <OvMoneyText amount={due} size={32} />
        </OvScaleToFit>
      </div>
      <div className="flex gap-2 *:flex-1 flat:hidden">
        <OvButton label="Remise" icon={Percent} variant="secondary" action={discount} />
        <OvButton {...second} variant="secondary" />
      </div>
      {cart.order && (
        <OvButton
          label={send ? `Envoyer en cuisine (${unsentCount})` : 'Tout est parti en cuisine'}
          icon={ChefHat}
          variant="secondary"
          expand
          action={send}
          className="flat:hidden!"
        />
      )}
      <div className="hidden flat:flex">
        <OvIconButton icon={Percent} label="Remise" action={discount} />
        <OvIconButton {...second} />
        {cart.order && <OvIconButton icon={ChefHat} label="Envoyer en cuisine" action={send} />}
      </div>
      <OvButton
        label={isEmpty ? 'Payer' : `Payer ${formatMoney(due)}`}
        icon={Banknote}
        size="xl"
        shortcut="F4"
        expand
        action={isEmpty ? undefined : pay}
        className="flat:h-button! flat:min-w-0! flat:flex-1 flat:px-3! flat:text-[15px]! flat:[&>svg]:hidden"
      />
    </div>
  )
}

async function openCartDiscount(): Promise<void> {
  // One key for each press, given both to the permission request and to the dialog, so that the
  // two can be tied together. A refused permission ends here, before the dialog opens.
  const askedKey = crypto.randomUUID()
  if (!(await requirePermission('pos.discount', 'Remise sur le panier', askedKey))) return
  await showDialog(close => <CartDiscountDialog askedKey={askedKey} close={() => close()} />)
}

/** To serve somebody else. */
async function pauseCurrentSale(): Promise<void> {
  // The pause goes through inTurn, as taking up a held sale does. The confirmation comes only once
  // it has succeeded; a failure is told here and goes no further, so the button's caller never
  // sees a rejection.
  try {
    await inTurn(pauseCart)
    sayPaused()
  } catch {
    showToast('Mise en pause impossible', { detail: 'Réessayez, la vente est toujours au panier.', tone: 'err' })
  }
}

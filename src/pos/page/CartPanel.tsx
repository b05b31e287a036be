/*
 * Draws the sale in hand from top to bottom: header, customer, lines, notices, totals and the
 * button to pay. The cart and the insurer's share are read once in the panel and handed down, so
 * the totals rows and the pay bar work from the same two figures. The customer chip and the
 * insurance notice take no props and read the cart for themselves. Paying itself comes from the
 * parent as a callback.
 */
import { Trash2 } from 'lucide-react'
import { memo } from 'react'
import { articleCount, type Cart, cartTotal } from '../../cart/Cart'
import { clearCart, useCart } from '../../cart/page/useCart'
import { useInsurerShare } from '../../cart/page/useInsurerShare'
import { plural } from '../../common/format'
import { CartPrescriptionPanel } from '../../pharmacy/page/CartPrescriptionPanel'
import { TillWarningsPanel } from '../../pharmacy/page/TillWarningsPanel'
import { DiningOrderHeader } from '../../restaurant/page/DiningOrderHeader'
import { useIsTouch } from '../../settings/page/appearance'
import { OvButton } from '../../ui/OvButton'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvGlassCard } from '../../ui/OvGlassCard'
import { CartLineList } from './CartLineList'
import { CartPayBar } from './CartPayBar'
import { CartTotalsRows } from './CartTotalsRows'
import { CustomerChip } from './CustomerChip'
import { InsuranceSharePanel } from './InsuranceSharePanel'
import { takeOutWithUndo } from './takeOutWithUndo'
import { useToldAmount } from './useToldAmount'

/** The sale being built. With little height all of it scrolls together, but for the way to pay. */
export const CartPanel = memo(function CartPanel({ pay }: { pay: () => void }) {
  const cart = useCart()
  // Undefined means that the share isn't known yet, which is not the same as a share of 0. The
  // rows and the pay bar take 0 meanwhile, so they show the full total at first.
  const knownShare = useInsurerShare(cart)
  const insurerShare = knownShare ?? 0
  // Gets undefined while the share is unknown, so that the full total isn't passed on as the
  // amount due. With a total of 9000 and a known share of 6000 it gets 3000.
  useToldAmount(cart, knownShare === undefined ? undefined : cartTotal(cart) - knownShare)
  // The inner wrapper normally has no box of its own (contents), so its children are flex items of
  // the card and the line list can shrink by itself. In the flat layout it becomes the one
  // scrolling box, and the pay bar stays outside it.
  return (
    <OvGlassCard onDecor strong spacing={0} className="@container-size flex h-full flex-col">
      <div className="contents flat:block flat:min-h-0 flat:flex-1 flat:overflow-y-auto">
        <DiningOrderHeader />
        <CartHeader cart={cart} />
        <CustomerChip />
        {cart.items.length > 0 ? <CartLineList items={cart.items} /> : <EmptyCart />}
        <CartNotices />
        <CartTotalsRows cart={cart} insurerShare={insurerShare} />
      </div>
      <CartPayBar cart={cart} insurerShare={insurerShare} pay={pay} />
    </OvGlassCard>
  )
})

function CartHeader({ cart }: { cart: Cart }) {
  // The count also goes into the message shown after emptying, so it is the number from before the
  // cart was cleared.
  const count = articleCount(cart)
  return (
    <div className="flex h-13 shrink-0 items-center gap-2.5 pr-2 pl-4">
      <h2 className="display-17">Panier</h2>
      <OvCountBadge count={count} tone="neutral" label={`${count} articles`} />
      {cart.items.length > 0 && !cart.order && (
        <OvButton
          label="Vider"
          icon={Trash2}
          variant="dangerGhost"
          size="small"
          action={() =>
            takeOutWithUndo(clearCart, 'Panier vidé', `${count} article${plural(count)} retiré${plural(count)}`)
          }
          className="ml-auto"
        />
      )}
    </div>
  )
}

/** They give way to the lines of the cart where the panel is low, and scroll then. */
function CartNotices() {
  // The minimum height follows the card, which is the size container: 524px or less gives 0, 560px
  // gives 36px, and 580px or more gives the full 56px. When all three panels render nothing the
  // box is empty, and its minimum height, margin and padding go too.
  return (
    <div className="flex not-empty:min-h-[clamp(0px,100cqh-524px,56px)] shrink-1000 flex-col gap-1.5 overflow-y-auto px-3 *:shrink-0 not-empty:mb-2 not-empty:pt-1.5 flat:overflow-visible">
      <TillWarningsPanel />
      <CartPrescriptionPanel />
      <InsuranceSharePanel />
    </div>
  )
}

function EmptyCart() {
  // Only the wording depends on this: the scanner is mentioned where the device isn't used by
  // touch.
  const isTouch = useIsTouch()
  return (
    <div className="min-h-0 flex-1">
      <OvEmptyState
        pattern="corner"
        title="Panier vide"
        text={isTouch ? 'Touchez un produit pour l’ajouter.' : 'Cliquez sur un produit ou scannez un code-barres.'}
      />
    </div>
  )
}

/*
 * Lists the steps from the subtotal to the insurer's part, each row only when its amount counts.
 * All figures come from the cart functions and nothing is added up here; the amount left to pay
 * isn't a row, as the pay bar shows it.
 */
import clsx from 'clsx'
import {
  articleCount,
  bestPromotion,
  type Cart,
  cartSubtotal,
  cartTaxTotal,
  cartTotal,
  manualDiscount,
} from '../../cart/Cart'
import { promotionLabel } from '../../cart/promotionLabel'
import { formatMoney, formatQuantity, plural } from '../../common/format'

interface CartTotalsRowsProps {
  cart: Cart
  insurerShare: number
}

/** How the amount due comes about: a row for each thing that changes it. */
export function CartTotalsRows({ cart, insurerShare }: CartTotalsRowsProps) {
  const count = articleCount(cart)
  const subtotal = cartSubtotal(cart)
  const taxes = cartTaxTotal(cart)
  const discount = manualDiscount(cart)
  const promotion = bestPromotion(cart)
  const total = cartTotal(cart)
  // A discount of 10 percent gives "Remise (10 %)"; without a percentage the label is just
  // "Remise". The narrow no-break space keeps the number and its sign on one line.
  const percent = cart.discountPercent > 0 ? ` (${formatQuantity(cart.discountPercent)}\u202f%)` : ''
  return (
    <dl className="flex shrink-0 flex-col gap-1 border-t border-card px-4 pt-3 body-13">
      <CartTotalRow label={`Sous-total · ${count} article${plural(count)}`} amount={subtotal} />
      {taxes > 0 && <CartTotalRow label="Taxes" amount={taxes} />}
      {discount > 0 && <CartTotalRow label={`Remise${percent}`} amount={-discount} />}
      {promotion && (
        <CartTotalRow
          label={`Promo · ${promotionLabel(promotion.rule)}`}
          amount={-promotion.value}
          testId="cart-promotion"
        />
      )}
      {insurerShare > 0 && total !== subtotal && <CartTotalRow label="Total" amount={total} />}
      {insurerShare > 0 && <CartTotalRow label="Part assurance" amount={-insurerShare} testId="cart-insured" />}
    </dl>
  )
}

/** What the customer doesn't pay stands out. */
function CartTotalRow({ label, amount, testId }: { label: string; amount: number; testId?: string }) {
  // Callers pass reductions as negative amounts: -1000 is shown as a minus sign followed by the
  // formatted 1000, in the highlighted colour.
  const isGain = amount < 0
  return (
    <div
      className={clsx('flex justify-between gap-3', isGain ? 'font-semibold text-ok-ink' : 'text-secondary')}
      data-testid={testId}
    >
      <dt className="min-w-0 truncate">{label}</dt>
      <dd className="shrink-0 tabular-nums">
        {isGain && '− '}
        {formatMoney(Math.abs(amount))}
      </dd>
    </div>
  )
}

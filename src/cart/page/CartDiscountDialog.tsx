/*
 * Edits the discount set by hand on the whole cart, next to a promo code, and shows what the cart
 * would come to before the discount is stored. The typed text and the choice between percentage
 * and amount are local state; each render builds a trial copy of the cart from them, which feeds
 * the promotion row, the total and the amount sent for approval. Applying checks the field, then
 * the promo code, then changes the cart and closes. An accepted code reaches the cart at once, so
 * cancelling the dialog does not take it back.
 */
import { BadgePercent, Banknote, Check, Percent, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { parseAmountText, readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { largeOnceTyped } from '../../ui/largeFigures'
import { OvButton } from '../../ui/OvButton'
import { OvChoiceTile } from '../../ui/OvChoiceTile'
import { OvDialog } from '../../ui/OvDialog'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvTextField } from '../../ui/OvTextField'
import { onEnter } from '../../ui/onEnter'
import { type Cart, cartSubtotal, cartTaxTotal, cartTotal, manualDiscount, promotionDiscount } from '../Cart'
import { PromoCodeField, usePromoCode } from './PromoCodeField'
import { setDiscount, useCart } from './useCart'

interface CartDiscountDialogProps {
  /** What a manager may have approved it under. */
  askedKey: string
  close: () => void
}

/** Takes something off the whole cart: a percentage, an amount, or what a code is worth. */
export function CartDiscountDialog({ askedKey, close }: CartDiscountDialogProps) {
  const cart = useCart()
  const subtotal = cartSubtotal(cart)
  const tax = cartTaxTotal(cart)
  // Opens on the percentage unless the cart holds a fixed amount and no percentage. With
  // discountPercent 0 and discountAmount 500 it opens on the amount; with both at 0, on the
  // percentage.
  const [isPercent, setPercent] = useState(cart.discountPercent > 0 || cart.discountAmount === 0)
  const [text, setText] = useState(() => openingText(cart))
  const [error, setError] = useState<string>()
  const code = usePromoCode()
  const value = readAmountField(text)
  // With a subtotal of 20000, typing 10 previews 2000 in percent mode and 10 in amount mode.
  // Nothing is capped here, as the upper limits are tested in `apply`.
  const previewDiscount = isPercent ? subtotal * (value / 100) : value
  // The promotion only takes what this discount leaves.
  const discounted = {
    ...cart,
    discountPercent: isPercent ? value : 0,
    discountAmount: isPercent ? 0 : value,
    discountedSubtotal: subtotal,
  }
  const promotion = promotionDiscount(discounted)

  // Refuses a keystroke by leaving the text as it was. Percent mode takes digits with one comma or
  // point and two decimals, so 12,5 passes and 12,555 does not. Amount mode only limits the
  // characters and leaves the judgement to parseAmountText in `apply`. Both patterns match an
  // empty string, so the field can be cleared.
  function edit(typed: string) {
    if (!(isPercent ? /^(\d+[.,]?\d{0,2})?$/ : /^[\d\s.,-]*$/).test(typed)) return
    setText(typed)
    setError(undefined)
  }
  /** So many francs are never meant as a percentage. */
  function changeMode(toPercent: boolean) {
    // Only the step from amount to percentage clears the field; the other way keeps the text, so a
    // typed 10 stays 10.
    if (toPercent && !isPercent) setText('')
    setPercent(toPercent)
    setError(undefined)
  }
  function apply() {
    // An empty field passes this check, which lets the dialog be confirmed for a promo code alone.
    if (text && parseAmountText(text) === null) return setError('Montant invalide')
    // Both limits are inclusive: 100 % and an amount equal to the subtotal are accepted.
    if (isPercent && value > 100) return setError('Au plus 100 %')
    if (!isPercent && value > subtotal) return setError(`Au plus ${formatMoney(subtotal)}`)
    // Has to come after the checks on the value, because an accepted code is applied to the cart
    // right here. Run earlier, it would leave the code applied while the dialog still refuses the
    // discount.
    if (!code.validate()) return
    setDiscount(isPercent ? { percent: value } : { amount: value })
    // Not awaited: the dialog closes at once and a failure is shown separately. The amount is
    // taken from the trial copy, because `cart` is what this render read, before the new discount.
    host.cart.approveDiscount(askedKey, { key: cart.key, amount: manualDiscount(discounted) }).catch(showFailure)
    close()
  }
  function remove() {
    setDiscount({})
    close()
  }

  // The text field is keyed by the mode, so switching tiles mounts a new one and autoFocus acts
  // again. The delete button looks at the stored cart and not at the trial copy, so typing a value
  // does not make it appear.
  return (
    <OvDialog
      title="Appliquer une remise"
      icon={<OvIconBadge icon={Percent} hue="officine" size={52} />}
      width={430}
      persistent
      onClose={close}
      actions={
        <>
          {manualDiscount(cart) > 0 && (
            <OvButton label="Supprimer" icon={Trash2} variant="dangerGhost" action={remove} className="mr-auto" />
          )}
          <OvButton label="Annuler" variant="ghost" action={close} />
          <OvButton label="Appliquer" icon={Check} action={apply} />
        </>
      }
    >
      <p className="-mt-2 text-center">Sur le panier entier</p>
      <div className="mt-4 flex flex-col gap-4">
        <div className="flex gap-3">
          {[true, false].map(percent => (
            <OvChoiceTile
              key={String(percent)}
              label={percent ? 'Pourcentage' : 'Montant fixe'}
              icon={percent ? BadgePercent : Banknote}
              selected={percent === isPercent}
              action={() => changeMode(percent)}
            />
          ))}
        </div>
        <OvTextField
          key={String(isPercent)}
          label={isPercent ? 'Pourcentage' : 'Montant'}
          hint={isPercent ? 'Ex: 10' : 'Ex: 5000'}
          unit={isPercent ? '%' : 'FCFA'}
          inputMode="decimal"
          value={text}
          onChange={edit}
          data-replaced
          onKeyDown={onEnter(apply)}
          error={error}
          autoFocus
          className={largeOnceTyped}
        />
        {isPercent && (
          <div className="flex flex-wrap gap-2">
            {['5', '10', '15', '20'].map(percent => (
              <OvFilterChip
                key={percent}
                label={`${percent} %`}
                selected={text === percent}
                action={() => edit(percent)}
              />
            ))}
          </div>
        )}
        <div className="rounded-[16px] bg-fill px-4 py-3">
          <DiscountSummaryRow label="Sous-total" value={formatMoney(subtotal)} />
          {tax > 0 && <DiscountSummaryRow label="Taxes" value={formatMoney(tax)} />}
          {promotion > 0 && <DiscountSummaryRow label="Promotion" value={`-${formatMoney(promotion)}`} isGain />}
          <DiscountSummaryRow
            label="Remise"
            value={`${previewDiscount > 0 ? '-' : ''}${formatMoney(previewDiscount)}`}
            isGain
          />
          <div className="mt-2.5 flex items-center justify-between gap-3 border-t border-divider pt-2.5">
            <span className="font-semibold text-strong">Total</span>
            <OvMoneyText amount={cartTotal(discounted)} size={24} />
          </div>
        </div>
        <PromoCodeField code={code} />
      </div>
    </OvDialog>
  )
}

/**
 * A percentage goes before an amount, and a discount of 0 gives an empty field. The decimal point
 * becomes a comma, so 12.5 opens as 12,5, which `edit` accepts as well.
 */
function openingText(cart: Cart): string {
  const value = cart.discountPercent || manualDiscount(cart)
  return value > 0 ? String(value).replace('.', ',') : ''
}

/**
 * `isGain` changes the colour only; the caller puts the minus sign in `value`.
 */
function DiscountSummaryRow({ label, value, isGain }: { label: string; value: string; isGain?: boolean }) {
  return (
    <div className={isGain ? 'flex justify-between text-ok-ink' : 'flex justify-between'}>
      <span>{label}</span>
      <span className="font-semibold tabular-nums">{value}</span>
    </div>
  )
}

/*
 * Takes a promo code from typing to acceptance or removal, split into a hook that holds the state
 * and a field that draws it. The owner of the hook can call `validate` from a button of its own
 * while the field shows the same text and refusal. An accepted code lives in the cart; only the
 * typed text and the last refusal are local.
 */
import { Tag } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { formatMoney } from '../../common/format'
import { OvButton } from '../../ui/OvButton'
import { OvTextField } from '../../ui/OvTextField'
import { onEnter } from '../../ui/onEnter'
import { bestPromotion, promotionItems } from '../Cart'
import { promotionLabel } from '../promotionLabel'
import { validatePromoCode } from '../validatePromoCode'
import { applyPromoCode, useCart } from './useCart'

/** A code counts as soon as it is accepted, whatever becomes of the dialog around it. */
export function usePromoCode() {
  // Undefined means that no code is applied. This, and not the typed text, locks the field and
  // turns its button into the one for removal.
  const applied = useCart(cart => cart.promoCode)
  const [text, setText] = useState(applied ?? '')
  const [error, setError] = useState<string>()
  return {
    text,
    setText,
    error,
    isApplied: applied !== undefined,
    /** False when the code that was typed is refused. */
    validate() {
      // One call both tries the code and applies it, and gives back the reason when it is refused.
      // A code already applied is not tried again and counts as valid here.
      const refusal = applied === undefined ? applyPromoCode(text) : undefined
      setError(refusal)
      return !refusal
    },
    remove() {
      // The text was copied from the cart when the hook first ran, so it has to be emptied
      // separately.
      applyPromoCode()
      setText('')
      setError(undefined)
    },
  }
}

export function PromoCodeField({ code }: { code: ReturnType<typeof usePromoCode> }) {
  // Reading the whole cart draws the field again when its lines change, so an applied code is
  // checked against the current items.
  const cart = useCart()
  const best = bestPromotion(cart)
  const { text, setText, isApplied, validate, remove } = code
  // An accepted one may have ended since.
  const error = isApplied ? validatePromoCode(cart.promotions, promotionItems(cart, text), text) : code.error
  const place = useRef<HTMLDivElement>(null)
  // Runs when the message changes, so the same refusal twice in a row scrolls once. With
  // `nearest`, a field already in view does not move.
  useEffect(() => {
    // In a low window the reason of a refusal lies below the fold.
    if (error) place.current?.scrollIntoView({ block: 'nearest' })
  }, [error])
  return (
    <div ref={place}>
      <div className="flex items-start gap-2">
        <OvTextField
          label="Code promo"
          hint="Ex. : RENTREE10"
          icon={Tag}
          autoCapitalize="characters"
          value={text}
          onChange={setText}
          onKeyDown={onEnter(validate)}
          error={error}
          disabled={isApplied}
          className="flex-1"
          data-testid="promo-code-field"
        />
        <OvButton
          label={isApplied ? 'Retirer' : 'Valider'}
          variant="secondary"
          action={isApplied ? remove : validate}
          data-testid="promo-code-apply"
        />
      </div>
      {best && (
        <p className="mt-2 body-13 font-semibold text-ok-ink">
          Promotion « {promotionLabel(best.rule)} » : − {formatMoney(best.value)}
        </p>
      )}
    </div>
  )
}

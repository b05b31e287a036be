/*
 * Draws one line of an order draft: a tick, the article with the reason it is proposed, and its
 * quantity. The row holds no values of its own; ticks and keystrokes go to edit and come back
 * through line.
 */
import { memo, useEffect, useRef } from 'react'
import { parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { focusAnew } from '../../ui/focusAnew'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { QuantityField } from '../../ui/QuantityField'
import { toneColorPair } from '../../ui/tokens'
import type { OrderSuggestion } from '../host/OrderSuggestions'
import type { LineEdit, OrderLineDraft } from './useOrderLines'

interface OrderLineRowProps {
  line: OrderLineDraft
  edit: (line: OrderLineDraft, edit: LineEdit) => void
  takesCursor: boolean
  cursorTaken: () => void
}

/**
 * Memoised, so a row whose props are unchanged isn't drawn again when another line is edited.
 */
export const OrderLineRow = memo(({ line, edit, takesCursor, cursorTaken }: OrderLineRowProps) => {
  // Until something is typed, the text is derived from the quantity. Afterwards the typed text is
  // kept beside the number, which is 0 while the text can't be parsed.
  const { productId, productName, quantity, quantityText = formatQuantity(quantity) } = line
  const picked = !line.isLeftOut
  const field = useRef<HTMLInputElement>(null)
  // Reporting back resets takesCursor, so a second scan of the same article turns it on again and
  // the effect runs anew. Scrolling is left to the list, which is told separately which row is
  // sought.
  useEffect(() => {
    if (!takesCursor) return
    focusAnew(field.current, { preventScroll: true })
    cursorTaken()
  }, [takesCursor, cursorTaken])
  return (
    <fieldset aria-label={productName} className="flex items-center gap-3 px-4 py-2.5">
      <label htmlFor={`order-${productId}`} className="flex min-w-0 flex-1 items-center gap-3">
        <OvCheckbox
          id={`order-${productId}`}
          aria-label={productName}
          checked={picked}
          onChange={picked => edit(line, { isLeftOut: !picked })}
          data-testid={`order-pick-${productId}`}
        />
        <span className="min-w-0 flex-1">
          <span className={`block font-semibold wrap-anywhere ${picked ? 'text-strong' : 'text-muted'}`}>
            {productName}
          </span>
          <span
            className="block body-12.5 text-muted"
            style={{ color: line.requested > 0 || line.isKept ? toneColorPair('warn') : undefined }}
          >
            {reasonOf(line)}
          </span>
        </span>
      </label>
      <QuantityField
        label="Quantité"
        whole
        value={quantityText}
        onChange={text => edit(line, { quantityText: text, quantity: parseQuantityText(text) ?? 0 })}
        className="w-23 [&_input]:text-center"
        ref={field}
        data-testid={`order-qty-${productId}`}
      />
    </fieldset>
  )
})

/**
 * Being added by hand comes before isKept, and both replace the figures.
 */
function reasonOf(line: OrderLineDraft): string {
  if (line.isAddedByHand) return 'Ajouté à la main'
  return line.isKept ? "Plus nécessaire d'après le stock et les commandes en cours" : reasons(line)
}

/**
 * The stock is stated even at 0, the rest when it matters. Stock 4, monthly sales 0.04, pending 10
 * and requested 0 give "stock 4 · 10 déjà commandés"; sales of 2.34 would read 2.3.
 */
function reasons({ stock, monthlySales, pending, requested }: OrderSuggestion): string {
  const parts = [
    `stock ${formatQuantity(stock)}`,
    monthlySales >= 0.1 && `${formatQuantity(Number(monthlySales.toFixed(1)))} vendus par mois`,
    pending > 0 && `${formatQuantity(pending)} déjà commandés`,
    requested > 0 && `${formatQuantity(requested)} demandés par des clients`,
  ]
  return parts.filter(Boolean).join(' · ')
}

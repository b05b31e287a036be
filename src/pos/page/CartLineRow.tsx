/*
 * Draws one cart line with its price, its notes and the controls for its quantity. Changes go
 * straight to the cart store, and the row shows them when it is given the new line. Reductions
 * pass through guardSentLineReduction with the quantity that would remain and a callback doing the
 * change. The exception is removal from a cart without an order, which goes through
 * takeOutWithUndo instead.
 */
import { ChefHat, ChevronDown, Minus, NotebookPen, Plus, Trash2 } from 'lucide-react'
import { type ComponentProps, memo, useState } from 'react'
import { type CartLine, unsentQuantity } from '../../cart/Cart'
import { askQuantityOrAmount } from '../../cart/page/askQuantityOrAmount'
import { PriceTypeChangeSheet } from '../../cart/page/PriceTypeChangeSheet'
import { priceTypeIcon } from '../../cart/page/priceTypeIcon'
import { decrementLine, incrementLine, removeLine, setLineQuantity, useCart } from '../../cart/page/useCart'
import { formatQuantityWithUnit } from '../../cart/quantityInput'
import { formatPlainAmount, formatPlainUnitPrice, formatQuantity } from '../../common/format'
import { guardSentLineReduction } from '../../restaurant/page/guardSentLineReduction'
import { editLineKitchenNote } from '../../restaurant/page/KitchenNoteDialog'
import { Icon } from '../../ui/Icon'
import { OvIconButton } from '../../ui/OvIconButton'
import { showDialog } from '../../ui/showDialog'
import { useAnnounced } from '../../ui/useAnnounced'
import { takeOutWithUndo } from './takeOutWithUndo'

interface CartLineRowProps {
  line: CartLine
  /**
   * Place in the cart, read only for the test id of the quantity button.
   */
  index: number
  /** The shop has several prices: a press on the line chooses among them. */
  hasPriceChoice: boolean
  /** Dishes are sent to the kitchen, and take notes for it. */
  isRestaurant: boolean
}

/**
 * Memoised, so a change to one line redraws the others only if their line objects are replaced or
 * their index or flags change.
 */
export const CartLineRow = memo(function CartLineRow(props: CartLineRowProps) {
  const { line, index, hasPriceChoice, isRestaurant } = props
  const { productName, variantName, quantity, unitPrice, priceTypeName, notes } = line
  const name = [productName, variantName].filter(Boolean).join(' · ')
  // Calls close without a value, as nothing is read from this dialog's answer.
  const choosePriceType = () => showDialog(close => <PriceTypeChangeSheet line={line} close={() => close()} />)
  // The price button is stretched over the whole row, underneath the rest. Texts and amount let
  // presses through to it by pointer-events-none, while the stepper is positioned after it and so
  // keeps its own presses. A new element in the row has to do one or the other, or it leaves a
  // dead spot.
  return (
    <li
      data-row=""
      className="relative grid grid-cols-[minmax(0,1fr)_auto_minmax(70px,auto)] items-center gap-x-2 border-b border-card px-4 py-2 [contain-intrinsic-height:auto_62px] [content-visibility:auto] touch:grid-cols-[minmax(0,1fr)_auto_auto]"
    >
      {hasPriceChoice && (
        <button
          type="button"
          aria-label={`${productName} : changer le type de prix (${priceTypeName})`}
          onClick={choosePriceType}
          className="absolute inset-0 hover:bg-wash"
        />
      )}
      <div className="pointer-events-none min-w-0 touch:contents">
        <p className="line-clamp-4 leading-[1.25] font-semibold wrap-anywhere touch:col-span-2 touch:self-start">
          {name}
        </p>
        <div className="pointer-events-none min-w-0 touch:row-start-2">
          <p className="mt-0.5 flex flex-wrap items-center gap-x-1.5 gap-y-0.5 body-12.5 text-muted tabular-nums">
            <PriceTypeChip name={priceTypeName} changeable={hasPriceChoice} />
            {formatPlainUnitPrice(unitPrice)} × {quantityText(line)}
          </p>
          {isRestaurant && line.sentQuantity > 0 && <KitchenMark line={line} />}
          {notes?.trim() && <p className="mt-0.5 line-clamp-4 body-12.5 text-warn-ink italic">» {notes}</p>}
        </div>
      </div>
      <QuantityStepper line={line} index={index} isRestaurant={isRestaurant} />
      <span className="pointer-events-none text-right font-bold whitespace-nowrap tabular-nums touch:col-start-3 touch:row-start-1 touch:self-start">
        {formatPlainAmount(quantity * unitPrice)}
      </span>
    </li>
  )
})

/**
 * Only goods sold in decimals carry their unit here.
 */
const quantityText = ({ quantity, allowDecimals, unitSymbol }: CartLine) =>
  allowDecimals ? formatQuantityWithUnit(quantity, unitSymbol) : formatQuantity(quantity)

/**
 * Takes no press itself: the arrow merely hints at the button that covers the row.
 */
function PriceTypeChip({ name, changeable }: { name: string; changeable: boolean }) {
  return (
    <span className="inline-flex h-5 items-center gap-1 rounded-full bg-fill px-1.5 text-[11px] font-semibold text-secondary">
      <Icon icon={priceTypeIcon(name)} size={11} />
      {name}
      {changeable && <Icon icon={ChevronDown} size={11} />}
    </span>
  )
}

/** How much of the line the kitchen has. */
function KitchenMark({ line }: { line: CartLine }) {
  // With 2 sent and 1 unsent it reads "2 envoyé · 1 à envoyer"; once nothing is unsent, no figures
  // are given.
  const unsent = unsentQuantity(line)
  return (
    <p className="mt-0.5 flex items-center gap-1 body-12 font-semibold text-ok-ink">
      <Icon icon={ChefHat} size={13} />
      {unsent > 0
        ? `${formatQuantity(line.sentQuantity)} envoyé · ${formatQuantity(unsent)} à envoyer`
        : 'Envoyé en cuisine'}
    </p>
  )
}

/** Pressed in quick turn; the last unit, and what the kitchen has, only go by a press of their own. */
function QuantityStepper({ line, index, isRestaurant }: Omit<CartLineRowProps, 'hasPriceChoice'>) {
  // Also true for fractions: at 0.5 the button removes the line, where a step down would lead to
  // -0.5.
  const isLast = line.quantity <= 1
  // False until the first step, so that rows don't announce their quantity on being mounted. It is
  // never reset: from then on, a quantity changed through the dialog is announced as well.
  const [isChanged, setChanged] = useState(false)
  useAnnounced(isChanged && `${line.productName} : ${formatQuantity(line.quantity)}`)
  const decrement = () => {
    setChanged(true)
    // The guard is told what would remain, and the step itself waits in the callback. Calling
    // decrementLine directly would bypass it for dishes already sent.
    guardSentLineReduction(line, line.quantity - 1, () => decrementLine(line))
  }
  const increment = () => {
    setChanged(true)
    // Adding takes nothing back from the kitchen, so no guard is needed.
    incrementLine(line)
  }
  // Holding the minus repeats only while the next step stays at or above what was sent: with 5 in
  // the line and 3 sent, it repeats at 5 and 4, but not at 3. The "|| undefined" matters, since
  // React would write a false data attribute out as "false", leaving it present. Minus and bin are
  // the same button with other props, so focus stays on it when the last unit is reached.
  return (
    <div className="relative flex items-center touch:col-span-2 touch:col-start-2 touch:row-start-2 touch:-my-1 touch:-mr-2">
      {isRestaurant && (
        <QuantityStepButton
          icon={NotebookPen}
          label="Note pour la cuisine"
          color={line.notes ? 'var(--tone-warn-ink)' : undefined}
          action={() => editLineKitchenNote(line)}
        />
      )}
      <QuantityStepButton
        icon={isLast ? Trash2 : Minus}
        label={isLast ? `Retirer ${line.productName}` : 'Diminuer'}
        color={isLast ? 'var(--error-text)' : undefined}
        data-undoable={isLast || undefined}
        data-repeats={(!isLast && line.quantity - 1 >= line.sentQuantity) || undefined}
        action={isLast ? () => removeCartLineWithUndo(line) : decrement}
      />
      <button
        type="button"
        data-tooltip="Modifier la quantité"
        aria-label={`Modifier la quantité : ${formatQuantity(line.quantity)}`}
        onClick={() => editCartLineQuantity(line)}
        className="h-7.5 min-w-11 rounded-[9px] px-0.5 text-center font-bold tabular-nums hover:bg-wash touch:h-11 touch:min-w-13 touch:text-[16px]"
        data-testid={`cart-qty-${index}`}
      >
        {formatQuantity(line.quantity)}
      </button>
      <QuantityStepButton icon={Plus} label="Augmenter" data-repeats action={increment} />
    </div>
  )
}

/** As small as the text beside it, and as large as a finger where fingers press. */
const QuantityStepButton = (button: ComponentProps<typeof OvIconButton>) => (
  <OvIconButton {...button} className="size-7.5! touch:size-11!" />
)

/** A dish that is taken out of an order leaves it with the next save, and can't be put back. */
function removeCartLineWithUndo(line: CartLine): void {
  // Shared by both ways out, so that each decides for itself when the line goes.
  const remove = () => removeLine(line)
  // The order is read at the moment of the press, without subscribing the row to it. A remaining
  // quantity of 0 tells the guard that the whole line goes.
  if (useCart.getState().order) guardSentLineReduction(line, 0, remove)
  else takeOutWithUndo(remove, 'Article retiré', line.productName, true)
}

async function editCartLineQuantity(line: CartLine): Promise<void> {
  // Undefined means no quantity was given and leaves the line alone. Comparing with undefined,
  // instead of testing for truth, lets a 0 through to the guard.
  const quantity = await askQuantityOrAmount({ ...line, initial: line.quantity })
  if (quantity !== undefined) guardSentLineReduction(line, quantity, () => setLineQuantity(line, quantity))
}

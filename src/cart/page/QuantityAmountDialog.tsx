/*
 * Asks for a quantity, typed as such or as a sum of money, and hands it back through `close`. The
 * text, the mode and the error are local; the quantity is worked out again from the text on each
 * render, so the line under the field and the confirmation use the same number. The functions of
 * quantityInput convert and judge it, given the whole question each time.
 */
import clsx from 'clsx'
import { Banknote, Hash, Scale } from 'lucide-react'
import { useState } from 'react'
import { formatCount, formatQuantity, formatUnitPrice } from '../../common/format'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'
import { largeOnceTyped } from '../../ui/largeFigures'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import { QuantityField } from '../../ui/QuantityField'
import {
  currentQuantity,
  type QuantityInputMode,
  type QuantityQuestion,
  quantityFault,
  quantityResult,
} from '../quantityInput'

interface QuantityAmountDialogProps extends QuantityQuestion {
  /**
   * Called without a quantity when the question is left unanswered.
   */
  close: (quantity?: number) => void
}

/** Asks how much of an article; of what is weighed or measured, also by the money to be spent on it. */
export function QuantityAmountDialog({ close, ...question }: QuantityAmountDialogProps) {
  const { productName, unitPrice, unitSymbol, allowDecimals, initial } = question
  const [mode, setMode] = useState<QuantityInputMode>('quantity')
  // Read once, when the dialog opens. An undefined `initial` gives an empty field, while 0 would
  // be written out.
  const [text, setText] = useState(initial === undefined ? '' : formatQuantity(initial))
  const [error, setError] = useState<string>()
  // Undefined as long as the text yields no quantity, which also greys the result line.
  const quantity = currentQuantity(text, mode, question)
  // The capital is needed for JSX to take the variable as a component.
  const Field = mode === 'amount' ? AmountField : QuantityField

  function edit(text: string) {
    setText(text)
    setError(undefined)
  }
  // The text is cleared because its unit changes: 500 francs are not 500 kilos. Pressing the
  // current mode returns early and keeps what was typed.
  function changeMode(next: QuantityInputMode) {
    if (next === mode) return
    setMode(next)
    edit('')
  }
  // The quantity is judged on confirmation only; the message then stays until the next edit.
  function validate() {
    const fault = quantityFault(quantity, mode, question)
    if (fault) setError(fault)
    else close(quantity)
  }

  // Entry by amount is offered only for decimals and a price above 0, as money cannot be turned
  // into a quantity without a price. A missing unit is filtered out, so the price then stands
  // without « le ».
  return (
    <FormDialog
      title={productName}
      icon={<OvIconBadge icon={allowDecimals ? Scale : Hash} hue="officine" size={52} />}
      width={390}
      confirm="Valider"
      submit={validate}
      close={close}
    >
      <p className="-mt-2 text-center">
        {unitPrice > 0 ? [formatUnitPrice(unitPrice), unitSymbol].filter(Boolean).join(' le ') : 'Prix non défini'}
      </p>
      {allowDecimals && unitPrice > 0 && (
        <OvSegmentedControl
          label="Saisir une quantité ou un montant"
          segments={[
            { value: 'quantity', label: unitSymbol ? `Quantité (${unitSymbol})` : 'Quantité' },
            { value: 'amount', label: 'Montant' },
          ]}
          selected={mode}
          onChange={changeMode}
          className="self-center"
        />
      )}
      <Field
        key={mode}
        aria-label={mode === 'amount' ? 'Montant' : 'Quantité'}
        icon={mode === 'amount' ? Banknote : Hash}
        unit={mode === 'amount' ? 'FCFA' : unitSymbol}
        hint={mode === 'amount' ? '500' : allowDecimals ? '1,5' : '1'}
        whole={mode === 'amount' || !allowDecimals}
        value={text}
        onChange={edit}
        error={error}
        autoFocus
        className={largeOnceTyped}
        data-testid="quantity-input"
      />
      <div className="flex flex-wrap justify-center gap-x-1 gap-y-2">
        {quickChoices(mode, allowDecimals).map(choice => (
          <OvFilterChip
            key={choice}
            label={mode === 'amount' ? `${formatCount(Number(choice))} FCFA` : `${choice} ${unitSymbol ?? ''}`.trim()}
            selected={choice === text}
            action={() => edit(choice)}
          />
        ))}
      </div>
      <p
        className={clsx(
          'rounded-control px-3 py-2.5 text-center body-14 font-semibold tabular-nums',
          quantity === undefined ? 'bg-fill text-muted' : 'bg-ok-tint text-ok-ink',
        )}
      >
        {quantityResult(text, quantity, mode, question)}
      </p>
    </FormDialog>
  )
}

/**
 * The choices are text because a chip writes its string into the field and counts as selected when
 * the two are identical. The amounts must stay plain digits, since their label passes through
 * Number, which would turn '0,25' into NaN.
 */
function quickChoices(mode: QuantityInputMode, allowDecimals: boolean): string[] {
  if (mode === 'amount') return ['100', '250', '500', '1000']
  return allowDecimals ? ['0,25', '0,5', '1', '2'] : ['2', '5', '10', '12']
}

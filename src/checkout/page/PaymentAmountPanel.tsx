/*
 * Takes the amount paid with the chosen method and shows at once where the whole payment stands.
 * Typing, quick sums and the keypad change the state held by the control or go through the payment
 * fields. The next render derives the banner, the chips and the error anew from that state, so the
 * panel keeps no amount of its own. The payment fields hold the references to the two inputs, and
 * the buttons use them to put the cashier back into the right one. Touch and keyboard use share
 * the field and the banner, and differ in what stands below.
 */
import { Banknote, CircleAlert, CircleCheck, Hash, Keyboard, Smartphone } from 'lucide-react'
import type { ComponentProps, MouseEvent } from 'react'
import { flushSync } from 'react-dom'
import { formatMoney, formatPlainAmount } from '../../common/format'
import type { PaymentMethod } from '../../data/db/tables'
import { useIsTouch } from '../../settings/page/appearance'
import { Icon } from '../../ui/Icon'
import { largeFigures } from '../../ui/largeFigures'
import { NumericKeypad } from '../../ui/NumericKeypad'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvKeyHint } from '../../ui/OvKeyHint'
import { OvTextField } from '../../ui/OvTextField'
import {
  amountPaid,
  amountToCollect,
  type CheckoutDialogState,
  changeDue,
  changeVoucherAmount,
  creditNoteUsed,
  methodsMissingReference,
  overpaid,
  quickCashAmounts,
  remaining,
} from '../CheckoutDialogState'
import { ChangeInVouchers } from './ChangeInVouchers'
import { FormFieldLabel } from './FormFieldLabel'
import { PaymentAmountBanner } from './PaymentAmountBanner'
import type { CheckoutDialogControl } from './useCheckoutDialog'
import type { PaymentFields } from './usePaymentFields'

interface PaymentAmountPanelProps {
  control: CheckoutDialogControl
  fields: PaymentFields
}

/**
 * Without a chosen method there is neither field nor keypad nor hint, and the banner still tells
 * how things stand. The change in vouchers is shown here only without touch. PaymentMethodPanel
 * shows it under the opposite condition, so a change to one condition needs the same change to the
 * other.
 */
export function PaymentAmountPanel(props: PaymentAmountPanelProps) {
  const { control } = props
  const { state, selectedMethod } = control
  const isTouch = useIsTouch()
  return (
    // On a tablet 768 high the keypad still has room for its last row.
    <div className="flex min-w-0 flex-col gap-2.5 [@media(height<790px)]:gap-1.5">
      {selectedMethod && <AmountEntry {...props} method={selectedMethod} isTouch={isTouch} />}
      <PaymentAmountBanner {...statusOf(state)} />
      {!isTouch && <ChangeInVouchers control={control} />}
      {selectedMethod &&
        (isTouch ? (
          <NumericKeypad
            forAmounts
            enabled={!control.busy}
            onDigit={props.fields.typeAmount}
            onBackspace={() => props.fields.typeAmount('')}
          />
        ) : (
          <KeyboardHint methodCount={state.methods.length} />
        ))}
    </div>
  )
}

interface AmountEntryProps extends PaymentAmountPanelProps {
  method: PaymentMethod
  isTouch: boolean
}

/** The field is one and the same for all methods: it keeps the cursor when another is chosen. */
function AmountEntry({ control, method, fields, isTouch }: AmountEntryProps) {
  // writtenAmount is the text being typed and goes before the amount in the state. The field falls
  // back to amountText only when it is null or undefined, so an emptied text stays empty.
  const { state, writtenAmount, setAmount, setAmountText, setReference, fillRemaining } = control
  const { id, name, isCash, requiresReference } = method
  // A method that has no entry in the map yet counts as 0.
  const amount = state.amounts.get(id) ?? 0
  // What all payments together still leave open, this one included. The quick sums therefore get
  // left + amount, what this method would have to cover with the others unchanged: with 2 000 left
  // and 1 000 already entered here, they are worked out for 3 000.
  const left = remaining(state)

  // Ends in the reference field when the method has one, as that is what remains to be typed, and
  // otherwise in the amount. The chip has no action when nothing is left.
  function payAllThatIsLeft() {
    // React would put off the render until the handler is over. flushSync does it at once, so that
    // the input already holds the new amount when fields.replace gets it.
    flushSync(() => fillRemaining(id))
    fields.replace(fields.reference.current ?? fields.amount.current)
  }

  // Serves the quick sums and, with 0, the button that clears. Its parameter hides the outer
  // amount, which is still the old one here. It needs flushSync for the same reason as above.
  function choose(amount: number) {
    flushSync(() => setAmount(id, amount))
    fields.replace(fields.amount.current)
  }

  /** Whoever presses the amount means another one. What was typed before this dialog was there isn't replaced. */
  function beginAnew(event: MouseEvent<HTMLInputElement>) {
    // Keeps the browser from focusing the input and setting the cursor where it was pressed, which
    // would come after this handler and undo what fields.replace does.
    event.preventDefault()
    fields.replace(event.currentTarget)
  }

  // The error under the reference compares methods by identity, so the method handed in must be
  // the very object from the state's list. An equal copy would never show as missing its
  // reference.
  return (
    <>
      <FormFieldLabel text={isCash ? `Montant reçu en ${name.toLowerCase()}` : `Montant payé par ${name}`} />
      <OvTextField
        ref={fields.amount}
        autoFocus
        aria-label={`Montant, ${name}`}
        value={writtenAmount ?? amountText(amount)}
        onChange={text => setAmountText(id, text)}
        onMouseDown={beginAnew}
        // In place of the button that only a mouse has room for.
        onKeyDown={event => isTouch && event.key === 'Delete' && setAmount(id, 0)}
        hint="0"
        icon={isCash ? Banknote : Smartphone}
        unit="FCFA"
        // On a tablet the keypad below takes the place of the system's.
        inputMode={isTouch ? 'none' : 'numeric'}
        className={`${largeFigures} [&_input]:h-14! [&_svg]:text-(--hue-emerald-ink)!`}
        data-testid={`amount-${id}`}
      />
      {/* As high for every method: nothing may move under the fingers when another is chosen. */}
      <div className="flex min-h-26 flex-wrap content-start items-start gap-2 touch:min-h-17 touch:gap-1.5 touch:[&_button]:px-2.5">
        <OvFilterChip
          label="Montant exact"
          tone="ok"
          icon={CircleCheck}
          selected={false}
          action={left > 0 ? payAllThatIsLeft : undefined}
          data-testid="exact-amount"
        />
        {isCash &&
          quickCashAmounts(left + amount).map(sum => (
            <OvFilterChip
              key={sum}
              label={formatPlainAmount(sum)}
              strong
              selected={sum === amount}
              action={() => choose(sum)}
            />
          ))}
        {!isTouch && amount > 0 && <OvFilterChip label="Effacer" selected={false} action={() => choose(0)} />}
        {requiresReference && (
          <OvTextField
            ref={fields.reference}
            label="Référence de la transaction *"
            hint="Numéro reçu par SMS"
            icon={Hash}
            value={state.references.get(id) ?? ''}
            onChange={text => setReference(id, text)}
            error={methodsMissingReference(state).includes(method) ? `Obligatoire pour ${name}` : undefined}
            className="basis-full touch:flex-1 touch:basis-0"
            data-long-numbers
            data-testid={`ref-${id}`}
          />
        )}
      </div>
    </>
  )
}

/**
 * Nothing paid gives an empty field, so that its hint shows instead of a 0 to be deleted first.
 * Fractions are cut off, not rounded: 1250.75 becomes "1250".
 */
const amountText = (amount: number) => (amount > 0 ? String(Math.trunc(amount)) : '')

/**
 * The first case that fits wins, so their order matters: something left, too much paid, settled by
 * credit note, exact, and at last change to give back.
 */
function statusOf(state: CheckoutDialogState): ComponentProps<typeof PaymentAmountBanner> {
  const left = remaining(state)
  const paid = amountPaid(state)
  const change = changeDue(state)
  if (left > 0) {
    if (paid === 0) return { label: 'À encaisser', amount: amountToCollect(state), tone: 'neutral', icon: Banknote }
    // Without a customer there is nobody to owe the rest, hence the warning. With one, the same
    // rest is only information, as it becomes customer credit. The comparison is with undefined,
    // so an id of 0 would still be a customer.
    if (state.cart.customerId === undefined)
      return { label: 'Reste à payer', amount: left, tone: 'warn', icon: CircleAlert }
    return { label: 'Reste à payer · passera en crédit client', amount: left, tone: 'info', icon: CircleAlert }
  }
  // Comes before the change, so that an excess shows as a warning and not as money to hand back.
  const excess = overpaid(state)
  if (excess > 0) return { label: 'Payé en trop', amount: excess, tone: 'warn', icon: CircleAlert }
  const creditNote = creditNoteUsed(state)
  // With no payment entered, the amount paid is 0. The credit note's own amount is shown instead,
  // or the next case could announce an exact amount of 0.
  if (paid === 0 && creditNote > 0)
    return { label: 'Réglé par l’avoir', amount: creditNote, tone: 'ok', icon: CircleCheck }
  if (change === 0) return { label: 'Montant exact', amount: paid, tone: 'ok', icon: CircleCheck }
  // Only the part in cash stands as the large amount, and the vouchers are named in the label.
  // With 1 500 of change and 1 000 of it in vouchers, the banner shows 500.
  const voucher = changeVoucherAmount(state)
  const label = voucher > 0 ? `Monnaie à rendre en espèces · ${formatMoney(voucher)} en Olvex` : 'Monnaie à rendre'
  return { label, amount: change - voucher, tone: 'ok', icon: Banknote, emphasised: true }
}

/**
 * The upper limit follows the tiles of PaymentMethodPanel, which give a shortcut to the first nine
 * methods only: three methods read "1 à 3", twelve read "1 à 9".
 */
const KeyboardHint = ({ methodCount }: { methodCount: number }) => (
  <p className="flex flex-wrap items-center gap-x-1 gap-y-0.5 body-12.5 text-muted *:whitespace-nowrap">
    <Icon icon={Keyboard} size={16} />
    <span>Tapez le montant au clavier ·</span>
    <span>
      <OvKeyHint text="Entrée" /> pour valider ·
    </span>
    <span>
      <OvKeyHint text="Alt" /> + 1 à {Math.min(methodCount, 9)} pour changer de mode
    </span>
  </p>
)

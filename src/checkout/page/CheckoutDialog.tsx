/*
 * Shows the payment dialog for a cart and steers keyboard and focus while the cashier enters
 * amounts. useCheckoutDialog holds the payment state and does the validating; usePaymentFields
 * holds the input fields and the cursor. The functions here join the two, so that each change of
 * method, payment or customer also leaves the focus in a sensible field. Keys and buttons end in
 * the same functions, and nothing can be left or entered by key while a sale is being recorded.
 */
import { Check, X } from 'lucide-react'
import { type MouseEvent, useId, useRef } from 'react'
import { flushSync } from 'react-dom'
import { articleCount, bestPromotion, cartTaxTotal, cartTotal, manualDiscount, patientOf } from '../../cart/Cart'
import { openCustomerPicker } from '../../cart/page/openCustomerPicker'
import { promotionLabel } from '../../cart/promotionLabel'
import { formatMoney, plural } from '../../common/format'
import type { PaymentMethod } from '../../data/db/tables'
import { Modal } from '../../ui/Modal'
import { OvButton } from '../../ui/OvButton'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { useJustShown } from '../../ui/useJustShown'
import { useKeysOnTop } from '../../ui/useKeysOnTop'
import {
  amountToCollect,
  type CheckoutDialogState,
  creditNoteUsed,
  methodsMissingReference,
  remaining,
} from '../CheckoutDialogState'
import type { SaleAnswer } from '../SaleAnswer'
import { PaymentAmountPanel } from './PaymentAmountPanel'
import { PaymentMethodPanel } from './PaymentMethodPanel'
import { type CheckoutDialogControl, useCheckoutDialog } from './useCheckoutDialog'
import { usePaymentFields } from './usePaymentFields'

export interface CheckoutDialogProps {
  /** The first is chosen. */
  methods: PaymentMethod[]
  /** What the customer has paid for this cart before: it stays with it. */
  paidInVouchers: number
  /** Digits for the first method that were faster than this dialog. */
  typed: string
  /** Asked when the amount has moved. False: the payment is off. */
  prepare: () => Promise<boolean>
  close: (sold?: SaleAnswer) => void
}

/** Takes the money for the cart. It closes with the recorded sale, or with nothing when the cashier goes back. */
export function CheckoutDialog(props: CheckoutDialogProps) {
  const { methods, close } = props
  const titleId = useId()
  const popup = useRef<HTMLDivElement>(null)
  const fields = usePaymentFields()
  const control = useCheckoutDialog(props)
  const { state, message, busy, isRecording, selectedMethod, validate } = control
  // While busy there is no way to leave at all. The ref is read again at the moment of the press,
  // since it can change without a render: if a recording has begun, close is not called.
  const leave = busy ? undefined : () => isRecording.current || close()
  const isJustShown = useJustShown()

  function selectMethod(method: PaymentMethod) {
    // flushSync has the new method rendered before the next line, so the refs already point at its
    // fields. Without it, fields.reference could still be that of the method before, or missing.
    const hasSum = flushSync(() => control.selectMethod(method))
    // The reference comes first only when selectMethod reports a sum and the method has such a
    // field; otherwise the amount is typed next.
    fields.replace((hasSum && fields.reference.current) || fields.amount.current)
  }
  // The focus moves before the payment is removed, while the button is still there.
  function removePayment(methodId: number) {
    // Its button goes with it, and would take the keyboard out of the dialog.
    if (methodId === selectedMethod?.id) fields.amount.current?.focus()
    else fields.goBack()
    control.removePayment(methodId)
  }
  function chooseCustomer() {
    fields.goBack()
    openCustomerPicker()
  }

  // Enter goes to the missing reference of the selected method first, and validates only once that
  // is filled in. A reference missing on another method doesn't stop it here.
  function enter() {
    if (lacksReference(control)) fields.reference.current?.focus()
    else finish({ byKey: true })
  }
  // The amount is selected before validating, so that the next digits replace it instead of being
  // added to it. Only Enter passes byKey; the button calls this without it.
  function finish(how?: { byKey: boolean }) {
    // If it is refused, the sum that the customer then makes of it takes its place.
    fields.selectAmount()
    validate(how)
  }

  useKeysOnTop(popup, event => {
    if (isRecording.current) return false
    // Alt+1 takes methods[0]. A key that is no digit gives 0 and so index -1, which finds no
    // method, as does a digit beyond the last one.
    const method = event.altKey ? methods[digitOf(event) - 1] : undefined
    if (method) selectMethod(method)
    // Enter on a focused button is left to that button, so that it presses Annuler, say, instead
    // of paying.
    const validates = event.key === 'Enter' && !event.altKey && !(event.target instanceof HTMLButtonElement)
    // With a customer, nothing paid would be a sale on credit.
    const isMeant = state.amounts.size > 0 || !isJustShown()
    // An Enter that comes right after the dialog has appeared, with no amount entered, does
    // nothing. It still counts as handled, because the result below looks at validates and not at
    // isMeant.
    if (validates && isMeant) enter()
    return Boolean(method) || validates
  })

  // The button takes no action while a message is shown. Its label speaks of credit as soon as
  // something remains to be paid and the cart has a customer.
  return (
    <Modal
      ref={popup}
      titleId={titleId}
      onClose={leave}
      persistent
      place="grid grid-cols-1 place-items-center px-6 pt-6 pb-[calc(24px+env(keyboard-inset-height,0px))] short:pt-1.5 short:pb-[calc(6px+env(keyboard-inset-height,0px))]"
      onMouseDown={keepFocusInField}
      onFocus={fields.noteCursor}
      className="flex h-full max-h-166 w-full max-w-230 flex-col overflow-hidden rounded-dialog border border-card bg-surface shadow-dialog touch:max-h-180 touch:max-w-252.5"
      data-testid="checkout"
    >
      <header className="flex shrink-0 items-start gap-3 px-6 pt-4 pb-3 short:items-center short:py-2">
        <div className="min-w-0 flex-1">
          <h2 id={titleId} className="mb-2 overline-label short:sr-only">
            ENCAISSEMENT
          </h2>
          <OvMoneyText amount={amountToCollect(state)} size={32} className="short:[--size:24]!" />
          <p className="mt-1.5 body-12.5 text-muted">{summaryOf(state)}</p>
        </div>
        <OvIconButton icon={X} label="Fermer (Échap)" action={leave} />
      </header>
      <div className="grid min-h-0 flex-1 gap-x-6 gap-y-5 overflow-y-auto px-6 pt-1 pb-4 min-[808px]:grid-cols-[108fr_100fr]">
        <PaymentMethodPanel
          control={control}
          selectMethod={selectMethod}
          removePayment={removePayment}
          chooseCustomer={chooseCustomer}
        />
        <PaymentAmountPanel control={control} fields={fields} />
      </div>
      <footer className="flex shrink-0 flex-wrap items-center justify-end gap-2 border-t border-divider px-6 py-3 short:py-2">
        <p className="min-w-0 flex-1 basis-35 text-right body-12.5 font-semibold text-warn-ink" role="status">
          {message}
        </p>
        <OvButton label="Annuler" variant="ghost" shortcut="Échap" action={leave} />
        <OvButton
          label={remaining(state) > 0 && state.cart.customerId ? 'Valider avec crédit' : 'Valider le paiement'}
          icon={Check}
          size="large"
          shortcut="Entrée"
          busy={busy}
          action={message ? undefined : () => finish()}
          className="short:h-button"
          data-testid="pay-validate"
        />
      </footer>
    </Modal>
  )
}

/** What is typed goes on where the cursor is, whatever was pressed before. */
function keepFocusInField(event: MouseEvent): void {
  // Preventing the default of mousedown stops the focus from moving, yet the click still reaches
  // the button. Inside a data-field element the default stays, so the cursor can be placed there.
  if (!(event.target as Element).closest('[data-field]')) event.preventDefault()
}

/**
 * Methods are compared by identity, so the state has to hold the same objects as selectedMethod.
 */
const lacksReference = ({ state, selectedMethod }: CheckoutDialogControl) =>
  methodsMissingReference(state).some(method => method === selectedMethod)

/** With Alt held, some keyboards give another character than the digit. */
const digitOf = ({ code }: KeyboardEvent) => Number(/^(?:Digit|Numpad)(\d)$/.exec(code)?.[1] ?? 0)

/**
 * Parts that don't apply come out as false, null, undefined or empty text, and the filter at the
 * end drops them before the dots are set between the rest.
 */
function summaryOf(state: CheckoutDialogState): string {
  const { cart, insurerShare } = state
  const creditNote = creditNoteUsed(state)
  // With 6000 from the insurer and no credit note, only the insurer's entry is left. The cart's
  // total is written in front of it; when nothing is deducted, the total isn't repeated here.
  const deducted = [
    insurerShare > 0 && `assurance ${formatMoney(insurerShare)}`,
    creditNote > 0 && `avoir ${formatMoney(creditNote)}`,
  ].filter(Boolean)
  const articles = articleCount(cart)
  const tax = cartTaxTotal(cart)
  const promotion = bestPromotion(cart)
  const discount = manualDiscount(cart)
  // The name on the prescription goes before that of the cart's patient. It is shown only if it
  // differs from the customer's name, so nobody is named twice.
  const patient = cart.prescription?.patientName ?? patientOf(cart).name
  const parts = [
    `${articles} article${plural(articles)}`,
    cart.customerName ?? 'Client comptoir',
    patient && patient !== cart.customerName && `patient : ${patient}`,
    deducted.length > 0 && [`total ${formatMoney(cartTotal(cart))}`, ...deducted].join(', '),
    tax > 0 && `dont taxes ${formatMoney(tax)}`,
    promotion && `promo ${promotionLabel(promotion.rule)} −${formatMoney(promotion.value)}`,
    discount > 0 && `remise ${formatMoney(discount)} incluse`,
  ]
  return parts.filter(Boolean).join(' · ')
}

import { Banknote, CircleAlert, CircleCheck, Hash, Keyboard, Smartphone, X } from 'lucide-react'
import type { RefObject } from 'react'
import { formatPlainAmount } from '../../common/format'
import type { PaymentMethod } from '../../data/db/tables'
import { isTouchLayout } from '../../settings/appearance'
import { useUiPrefs } from '../../settings/page/appearance'
import { Icon } from '../../ui/Icon'
import { NumericKeypad } from '../../ui/NumericKeypad'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvKeyHint } from '../../ui/OvKeyHint'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvTextField } from '../../ui/OvTextField'
import {
  amountPaid,
  amountToCollect,
  type CheckoutDialogState,
  changeDue,
  methodsMissingReference,
  quickCashAmounts,
  remaining,
} from '../CheckoutDialogState'
import { FormFieldLabel } from './FormFieldLabel'
import { PaymentAmountBanner } from './PaymentAmountBanner'
import type { CheckoutDialogControl } from './useCheckoutDialog'

interface PaymentAmountPanelProps {
  control: CheckoutDialogControl
  amountField: RefObject<HTMLInputElement | null>
}

export function PaymentAmountPanel({ control, amountField }: PaymentAmountPanelProps) {
  const { state, selectedMethod } = control
  const isTouch = isTouchLayout(useUiPrefs().touchMode)
  return (
    <div className="flex min-w-0 flex-col gap-3">
      {selectedMethod && (
        <AmountEntry control={control} method={selectedMethod} amountField={amountField} isTouch={isTouch} />
      )}
      {state.amounts.size > 1 && <PaymentLines control={control} />}
      <PaymentAmountBanner {...statusOf(state)} />
      {selectedMethod &&
        (isTouch ? (
          <AmountKeypad control={control} methodId={selectedMethod.id} />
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
function AmountEntry({ control, method, amountField, isTouch }: AmountEntryProps) {
  const { state, setAmount, setAmountText, setReference, fillRemaining } = control
  const { id, name, isCash, requiresReference } = method
  const amount = state.amounts.get(id) ?? 0
  const left = remaining(state)
  return (
    <>
      <FormFieldLabel text={isCash ? `Montant reçu en ${name.toLowerCase()}` : `Montant payé par ${name}`} />
      <OvTextField
        ref={amountField}
        aria-label="Montant"
        value={amountText(amount)}
        onChange={text => setAmountText(id, text)}
        hint="0"
        icon={isCash ? Banknote : Smartphone}
        unit="FCFA"
        // On a tablet the keypad below takes the place of the system's.
        inputMode={isTouch ? 'none' : 'numeric'}
        className="[&_input]:h-14 [&_input]:text-[28px]! [&_input]:font-extrabold [&_input]:placeholder:text-[28px]!"
        data-testid={`amount-${id}`}
      />
      <div className="flex flex-wrap gap-2">
        <OvFilterChip
          label="Montant exact"
          tone="ok"
          icon={CircleCheck}
          selected={false}
          action={left > 0 ? () => fillRemaining(id) : undefined}
          data-testid="exact-amount"
        />
        {isCash &&
          quickCashAmounts(left + amount).map(sum => (
            <OvFilterChip
              key={sum}
              label={formatPlainAmount(sum)}
              strong
              selected={sum === amount}
              action={() => setAmount(id, sum)}
            />
          ))}
        {!isTouch && amount > 0 && <OvFilterChip label="Effacer" selected={false} action={() => setAmount(id, 0)} />}
      </div>
      {requiresReference && (
        <OvTextField
          label="Référence de la transaction *"
          hint="Numéro reçu par SMS"
          icon={Hash}
          value={state.references.get(id) ?? ''}
          onChange={text => setReference(id, text)}
          error={methodsMissingReference(state).includes(method) ? `Obligatoire pour ${name}` : undefined}
          // Typed fast, a number is taken for a scanned one.
          scannable
          data-testid={`ref-${id}`}
        />
      )}
    </>
  )
}

const amountText = (amount: number) => (amount > 0 ? String(Math.trunc(amount)) : '')

function PaymentLines({ control }: { control: CheckoutDialogControl }) {
  const { methods, amounts } = control.state
  return (
    <div className="flex flex-col gap-1">
      <FormFieldLabel text="Paiements" />
      {[...amounts].map(([id, amount]) => (
        <div key={id} className="flex items-center gap-2">
          <span className="min-w-0 flex-1 truncate body-14">{methods.find(method => method.id === id)?.name}</span>
          <OvMoneyText amount={amount} size={14} />
          <OvIconButton icon={X} label="Retirer ce paiement" compact action={() => control.setAmount(id, 0)} />
        </div>
      ))}
    </div>
  )
}

function statusOf(state: CheckoutDialogState) {
  const left = remaining(state)
  const paid = amountPaid(state)
  if (paid === 0 && left > 0)
    return { label: 'À encaisser', amount: amountToCollect(state), tone: 'neutral', icon: Banknote } as const
  if (left > 0 && state.cart.customerId === undefined)
    return { label: 'Reste à payer', amount: left, tone: 'warn', icon: CircleAlert } as const
  if (left > 0)
    return {
      label: 'Reste à payer · passera en crédit client',
      amount: left,
      tone: 'info',
      icon: CircleAlert,
    } as const
  const change = changeDue(state)
  if (change > 0)
    return { label: 'Monnaie à rendre', amount: change, tone: 'ok', icon: Banknote, emphasised: true } as const
  return { label: 'Montant exact', amount: paid, tone: 'ok', icon: CircleCheck } as const
}

function AmountKeypad({ control, methodId }: { control: CheckoutDialogControl; methodId: number }) {
  const text = amountText(control.state.amounts.get(methodId) ?? 0)
  return (
    <NumericKeypad
      forAmounts
      enabled={!control.busy}
      onDigit={digits => control.setAmountText(methodId, text + digits)}
      onBackspace={() => control.setAmountText(methodId, text.slice(0, -1))}
    />
  )
}

const KeyboardHint = ({ methodCount }: { methodCount: number }) => (
  <p className="flex flex-wrap items-center gap-1 body-12.5 text-muted">
    <Icon icon={Keyboard} size={16} />
    Tapez le montant au clavier · <OvKeyHint text="Entrée" /> pour valider · <OvKeyHint text="Alt" /> + 1 à{' '}
    {Math.min(methodCount, 9)} pour changer de mode
  </p>
)

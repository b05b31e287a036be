/*
 * Offers the payment methods as tiles and, below them, shows who pays, an insurance not yet
 * applied and the payments entered so far. It changes no payment itself: choosing a method,
 * removing a payment and choosing a customer are handed to the parent's callbacks, and the result
 * comes back through the control's state. The insurance notice works from the cart and opens the
 * cart's own dialogs. Its icons and texts are derived on each render, and only the contracts are
 * loaded.
 */
import { Banknote, Building2, Coins, CreditCard, FileText, Shield, Smartphone, User, X } from 'lucide-react'
import { type Cart, patientOf } from '../../cart/Cart'
import { openCoverOptions, openPayersCover } from '../../cart/page/CartCoverageDialog'
import { formatMoney, ofName } from '../../common/format'
import { contractLabel, isUsable } from '../../customers/PatientContract'
import { useCustomerContracts } from '../../customers/page/useCustomerContracts'
import type { PaymentMethod } from '../../data/db/tables'
import { CartNotice } from '../../pharmacy/page/CartNotice'
import { useIsTouch } from '../../settings/page/appearance'
import { OvButton } from '../../ui/OvButton'
import { OvChoiceTile } from '../../ui/OvChoiceTile'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { type CheckoutDialogState, creditNoteUsed, methodsMissingAmount } from '../CheckoutDialogState'
import { paymentMethodTileStyle } from '../paymentMethodTileStyle'
import { ChangeInVouchers } from './ChangeInVouchers'
import { FormFieldLabel } from './FormFieldLabel'
import type { CheckoutDialogControl } from './useCheckoutDialog'

interface PaymentMethodPanelProps {
  control: CheckoutDialogControl
  selectMethod: (method: PaymentMethod) => void
  /**
   * Also gets the id of a method that was chosen but has no amount yet, as such a method has a row
   * of its own.
   */
  removePayment: (methodId: number) => void
  chooseCustomer: () => void
}

export function PaymentMethodPanel(props: PaymentMethodPanelProps) {
  const { control, selectMethod, removePayment, chooseCustomer } = props
  const { state, selectedMethod } = control
  const isTouch = useIsTouch()
  // Written as pairs of id and amount, like the entries of the amounts map, so that both can share
  // one list.
  const unpaid = methodsMissingAmount(state).map(({ id }) => [id, 0] as const)
  // The rows are keyed by method id, so no method may be in both parts. With 3 000 on method 1 and
  // method 2 still without an amount, this gives [1, 3000] and [2, 0], and the list appears. A
  // single payment with nothing missing stays hidden, as it would only repeat what the panel shows
  // already.
  const payments = [...state.amounts, ...unpaid]
  return (
    <div className="@container flex min-w-0 flex-col gap-3">
      <FormFieldLabel text="Mode de paiement" />
      <div className="grid grid-cols-2 gap-2 @min-[320px]:grid-cols-3 @min-[500px]:grid-cols-4">
        {state.methods.map((method, index) => {
          // With no method chosen the right side is undefined, and no tile is selected.
          const selected = method.id === selectedMethod?.id
          // Neither a missing amount nor 0 gets a subtitle. The selected tile has none either, as
          // its amount stands in the entry field.
          const amount = state.amounts.get(method.id)
          return (
            <OvChoiceTile
              key={method.id}
              label={method.name}
              icon={iconOf(method)}
              {...paymentMethodTileStyle(method)}
              shortcut={index < 9 ? `Alt ${index + 1}` : undefined}
              subtitle={selected || !amount ? undefined : formatMoney(amount)}
              selected={selected}
              action={() => selectMethod(method)}
            />
          )
        })}
      </div>
      <CheckoutCustomerCard state={state} choose={chooseCustomer} />
      <UnusedInsurance cart={state.cart} />
      {(payments.length > 1 || unpaid.length > 0) && (
        // Beside the keypad, which would otherwise move away under the fingers.
        <div className="grid grid-cols-2 gap-x-4 gap-y-1 *:first:col-span-2">
          <FormFieldLabel text="Paiements" />
          {payments.map(([id, amount]) => (
            <PaymentLineRow
              key={id}
              methodName={state.methods.find(method => method.id === id)?.name}
              amount={amount}
              remove={() => removePayment(id)}
            />
          ))}
        </div>
      )}
      {isTouch && <ChangeInVouchers control={control} />}
    </div>
  )
}

/**
 * Keyed by the icon name stored with the method. A new name works without an entry here, but only
 * with the general icon from iconOf.
 */
const icons = new Map([
  ['banknote', Banknote],
  ['credit-card', CreditCard],
  ['building', Building2],
  ['file-text', FileText],
  ['coins', Coins],
])

/**
 * A name the map lacks falls back on the kind of method: a banknote for cash, a phone for the
 * rest.
 */
const iconOf = ({ icon, isCash }: PaymentMethod) => icons.get(icon ?? '') ?? (isCash ? Banknote : Smartphone)

interface CheckoutCustomerCardProps {
  state: CheckoutDialogState
  choose: () => void
}

/**
 * The line below the name has an order: a credit note is mentioned first, and the advice about
 * customer credit appears only without one. A credit note of which nothing is used is said to be
 * kept for later.
 */
function CheckoutCustomerCard({ state, choose }: CheckoutCustomerCardProps) {
  const { cart, creditNote } = state
  // The id decides, not the name. A cart with a name but no id shows that name, yet still asks for
  // a customer to be chosen.
  const hasCustomer = cart.customerId !== undefined
  return (
    <div className="flex items-center gap-3 rounded-[16px] border border-card p-3">
      <OvIconBadge icon={User} hue="rose" size={36} />
      <div className="min-w-0 flex-1">
        <div className="line-clamp-2 body-14 font-semibold">{cart.customerName ?? 'Client comptoir'}</div>
        <div className="body-12.5 text-muted">
          {creditNote > 0
            ? `Avoir de ${formatMoney(creditNote)} : ${creditNoteUsed(state) > 0 ? 'déjà déduit' : 'gardé pour plus tard'}`
            : hasCustomer
              ? 'Le reste peut passer en crédit client'
              : 'Choisissez un client pour payer une partie à crédit'}
        </div>
      </div>
      <OvButton label={hasCustomer ? 'Changer' : 'Choisir un client'} variant="ghost" size="small" action={choose} />
    </div>
  )
}

/** Whoever is chosen only now hasn't been asked for it. A patient without any may be insured by whoever pays. */
function UnusedInsurance({ cart }: { cart: Cart }) {
  const { customerId, customerName, coverage, prescription } = cart
  // Only this first request is waited for. The payer's contracts may arrive later, and until then
  // their list is simply empty.
  const { data: own = [], isLoading } = useCustomerContracts(patientOf(cart).id)
  // The payer's contracts count only for a sale with a prescription. Without one, no customer id
  // is passed on.
  const { data: payers = [] } = useCustomerContracts(prescription && customerId)
  // One usable contract of the patient is enough to leave the payer's out. The same flag picks the
  // text and the dialog that opens, so all three must keep following it.
  const isOwn = own.some(isUsable)
  // If the patient has one unusable contract and the payer two usable ones, the title joins the
  // payer's two with a plus sign.
  const usable = (isOwn ? own : payers).filter(isUsable)
  // Waiting for the patient's own contracts keeps the payer's from showing up for a moment and
  // then being replaced. A sale that already has coverage gets no notice.
  if (coverage || isLoading || usable.length === 0) return null
  return (
    <CartNotice
      icon={Shield}
      tone="info"
      title={usable.map(contractLabel).join(' + ')}
      text={isOwn ? 'Pas appliquée à cette vente' : `Assurance ${ofName(customerName)}, pas appliquée à cette vente`}
      action={{ label: 'Appliquer', run: isOwn ? openCoverOptions : openPayersCover }}
      data-testid="pay-insurance"
    />
  )
}

interface PaymentLineRowProps {
  /**
   * Undefined when the payment's method is not in the state's list. The row then has no name, but
   * it can still be removed.
   */
  methodName?: string
  amount: number
  remove: () => void
}

const PaymentLineRow = ({ methodName, amount, remove }: PaymentLineRowProps) => (
  <div className="flex items-center gap-2">
    <span className="min-w-0 flex-1 truncate body-14">{methodName}</span>
    <OvMoneyText amount={amount} size={14} />
    <OvIconButton icon={X} label="Retirer ce paiement" compact action={remove} />
  </div>
)

/*
 * Records a payment to a supplier, against a debt that may change while the dialog is open. The
 * form proposes an amount, pay checks it against the debt shown, and the till is asked about
 * before the host records anything. A refusal makes the dialog read the debt again, so that the
 * next try is checked against the new figure. The caller learns only whether a payment was
 * recorded.
 */
import { Truck } from 'lucide-react'
import { useState } from 'react'
import { readAmountField } from '../../common/fieldFormat'
import { roundHalfAway } from '../../common/roundHalfAway'
import type { Supplier } from '../../data/db/tables'
import { host, useRecording } from '../../link/page/host'
import { recordHeard } from '../../link/page/recordHeard'
import { useSubmission } from '../../link/page/useSubmission'
import { isRefused } from '../../link/Refused'
import { mayTakeFromTill } from '../../till/page/mayTakeFromTill'
import { AmountField } from '../../ui/AmountField'
import { AmountSummaryLine } from '../../ui/AmountSummaryLine'
import { FormDialog } from '../../ui/FormDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { showDialog } from '../../ui/showDialog'
import { toneColorPair } from '../../ui/tokens'
import { useForm } from '../../ui/useForm'
import { paymentFault } from '../Reception'
import { TillPaymentSwitch } from './TillPaymentSwitch'
import { useSupplierPaymentMethods } from './useSupplierPaymentMethods'

interface SupplierPaymentDialogProps {
  supplier: Supplier
  /** A reception to settle first. */
  purchaseId?: number
  /**
   * Only what the field starts with: the user may enter another amount.
   */
  amount: number
  /** With true once the payment is recorded. */
  close: (isPaid?: boolean) => void
}

function SupplierPaymentDialog({ supplier, purchaseId, amount, close }: SupplierPaymentDialogProps) {
  const recording = useRecording()
  const { options, usual, isCash, tillFor } = useSupplierPaymentMethods()
  const [chosenMethod, setMethod] = useState<number>()
  // The state stays undefined until the user chooses, so a usual method that loads after the first
  // render still takes effect, and a later change of it doesn't override a choice.
  const methodId = chosenMethod ?? usual
  const till = tillFor(methodId)
  const [fromTill, setFromTill] = useState(true)
  // Rounded to a whole number, as the amount field takes whole amounts.
  const { form, field, setFaults } = useForm({ amount: String(roundHalfAway(amount)), reference: '', notes: '' })
  const { busy, error, setError, submit } = useSubmission()
  // Kept in state, apart from the supplier prop, so that readDebt can replace it.
  const [debt, setDebt] = useState(supplier.balance)

  /** A colleague may have paid the same meanwhile. */
  async function readDebt(error: unknown): Promise<never> {
    // Only a refusal is worth another read; other errors pass straight on. The error is thrown
    // again in either case, so that close(true) isn't reached and the submission still fails.
    const now = isRefused(error) && (await host.suppliers.findSupplier(supplier.id))
    if (now) setDebt(now.balance)
    throw error
  }

  function pay() {
    const paid = readAmountField(form.amount)
    const fault = paymentFault(paid, debt)
    // Set even when there is no fault, which clears the one from an earlier press.
    setFaults({ amount: fault })
    if (fault) return
    if (methodId === undefined) return setError('Choisissez le moyen de paiement')
    // Null when the switch is off, and also for a method that isn't cash, since tillFor gives null
    // for those.
    const cashRegisterId = fromTill ? till : null
    submit(async () => {
      // A no here ends the submission without an error: the dialog stays open and nothing is
      // recorded.
      if (!(await mayTakeFromTill(cashRegisterId, paid))) return
      const payment = {
        supplierId: supplier.id,
        shownDebt: debt,
        purchaseId: purchaseId ?? null,
        amount: paid,
        paymentMethodId: methodId,
        reference: form.reference,
        notes: form.notes,
        cashRegisterId,
      }
      // shownDebt tells the host which debt the user had in view when paying.
      await recordHeard(recording, () => recording.purchases.paySupplier(payment)).catch(readDebt)
      close(true)
    })
  }

  return (
    <FormDialog
      title={`Payer ${supplier.name}`}
      icon={<OvIconBadge icon={Truck} hue="sky" size={44} />}
      width={400}
      confirm="Enregistrer le paiement"
      submit={pay}
      busy={busy}
      error={error}
      close={() => busy || close()}
      data-testid="supplier-pay-ok"
    >
      <div className="rounded-control bg-warn-tint px-3.5 py-1.5">
        <AmountSummaryLine label="Dette actuelle" amount={debt} emphasised color={toneColorPair('warn')} />
      </div>
      <AmountField whole label="Montant payé" autoFocus {...field('amount')} data-testid="supplier-pay-amount" />
      <OvSelect label="Moyen de paiement" value={methodId ?? null} options={options} onChange={setMethod} />
      {isCash(methodId) && <TillPaymentSwitch till={till} value={fromTill} onChange={setFromTill} />}
      <OvTextField label="Référence (n° de transaction, chèque…)" {...field('reference')} />
      <OvTextField label="Notes" {...field('notes')} />
    </FormDialog>
  )
}

interface PaymentToMake {
  purchaseId?: number
  /** Proposed; otherwise the whole debt. */
  amount?: number
}

/** True when a payment was recorded. */
export async function showSupplierPaymentDialog(
  supplier: Supplier,
  { purchaseId, amount = supplier.balance }: PaymentToMake = {},
): Promise<boolean> {
  const isPaid = await showDialog<boolean>(close => (
    <SupplierPaymentDialog supplier={supplier} purchaseId={purchaseId} amount={amount} close={close} />
  ))
  // Closing without paying gives undefined, which becomes false here.
  return isPaid === true
}

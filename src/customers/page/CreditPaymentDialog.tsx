import { useQuery } from '@tanstack/react-query'
import { Banknote } from 'lucide-react'
import { useAuth } from '../../auth/page/useAuth'
import { amountFieldText, readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { host, type Recording } from '../../link/page/host'
import { recordHeard } from '../../link/page/recordHeard'
import { showFailure } from '../../link/page/showFailure'
import { useSubmission } from '../../link/page/useSubmission'
import { useActivePaymentMethods } from '../../settings/page/usePaymentMethods'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { namedOptions } from '../../ui/optionsOf'
import { showToast } from '../../ui/showToast'
import { toneColorPair } from '../../ui/tokens'
import { useForm } from '../../ui/useForm'
import type { CreditSale } from '../CreditSale'
import { cashFault, paysCredit } from '../paysCredit'
import { revokePayment } from './revokePayment'

interface CreditPaymentDialogProps {
  sale: CreditSale
  /** What a manager may have approved it for. */
  recording: Recording
  close: () => void
}

/** Takes what a customer pays of a credit. */
export function CreditPaymentDialog({ sale, recording, close }: CreditPaymentDialogProps) {
  const methods = useActivePaymentMethods().filter(paysCredit)
  const { form, change, field, faults, setFaults } = useForm({
    // Counted out by now, whatever a colleague collects meanwhile.
    amount: amountFieldText(sale.dueAmount),
    methodId: undefined as number | undefined,
    reference: '',
  })
  const due = useDueAmount(sale)
  const { busy, error, submit } = useSubmission()
  const hasOpenTill = useAuth(({ openSession }) => openSession !== undefined)
  const method = methods.find(({ id }) => id === form.methodId) ?? methods[0]
  const methodFault = method && cashFault(method, hasOpenTill)

  function save() {
    const amount = readAmountField(form.amount)
    const fault = amountFault(form.amount, due)
    setFaults({ amount: fault, methodId: method ? undefined : 'Sélectionnez un mode' })
    if (fault || !method || methodFault) return
    submit(async () => {
      const input = { paymentMethodId: method.id, amount, reference: form.reference || null }
      const payment = await recordHeard(recording, () => recording.credits.pay(sale.id, input))
      close()
      showToast(`Paiement de ${formatMoney(amount)} enregistré`, {
        detail: sale.customerName ?? undefined,
        tone: 'ok',
        actionLabel: 'Annuler',
        action: () =>
          revokePayment(
            { payment, isCounted: false, drawerOf: null, signedAs: null },
            sale.customerName ?? undefined,
          ).catch(showFailure),
      })
    })
  }

  return (
    <FormDialog
      title="Enregistrer un paiement"
      icon={<OvIconBadge icon={Banknote} hue="indigo" size={44} solid />}
      width={420}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={() => busy || close()}
      data-testid="credit-save"
    >
      <p className="-mt-3 text-center font-mono body-13 text-muted">{sale.reference}</p>
      <div className="flex justify-between gap-4 rounded-card border border-card p-3">
        <div className="min-w-0">
          <div className="body-12.5 text-muted">Client</div>
          <div className="line-clamp-2 font-semibold wrap-anywhere text-strong">
            {sale.customerName ?? 'Client comptoir'}
          </div>
        </div>
        <div className="shrink-0 text-right">
          <div className="body-12.5 text-muted">Reste à payer</div>
          <OvMoneyText amount={due} size={18} color={toneColorPair('warn')} />
        </div>
      </div>
      <AmountField
        label="Montant à encaisser"
        icon={Banknote}
        autoFocus
        {...field('amount')}
        data-testid="credit-amount"
      />
      <OvSelect
        label="Mode de paiement"
        value={method?.id ?? null}
        options={namedOptions(methods)}
        onChange={methodId => change({ methodId })}
        error={faults.methodId ?? methodFault}
      />
      <OvTextField label="Référence (optionnel)" hint="N° transaction, reçu..." scannable {...field('reference')} />
    </FormDialog>
  )
}

/** A colleague may be collecting a part of it at this moment. */
function useDueAmount({ id, customerId, dueAmount }: CreditSale): number {
  const { data: open } = useQuery({
    queryKey: [['sales'], 'creditSales', 'customer', customerId],
    queryFn: () => host.credits.creditSalesOfCustomer(customerId!),
    enabled: customerId !== null,
  })
  return open ? (open.find(sale => sale.id === id)?.dueAmount ?? 0) : dueAmount
}

function amountFault(text: string, due: number): string | undefined {
  if (!text.trim()) return 'Montant requis'
  const amount = readAmountField(text)
  if (amount <= 0) return 'Montant invalide'
  return amount > due ? 'Le montant dépasse le reste à payer' : undefined
}

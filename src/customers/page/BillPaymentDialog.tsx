import { Banknote } from 'lucide-react'
import { amountFieldText, readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { roundHalfAway } from '../../common/roundHalfAway'
import type { InsurerPayment } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { DateField } from '../../ui/DateField'
import { FormDialog } from '../../ui/FormDialog'
import { OvSelect } from '../../ui/OvSelect'
import { OvTextField } from '../../ui/OvTextField'
import { useForm } from '../../ui/useForm'
import { type InsurerBillSummary, outstanding } from '../InsurerBill'
import { insurerDisplayName } from '../insurers'

const methods: InsurerPayment['method'][] = ['Virement', 'Chèque', 'Mobile Money', 'Espèces']

export function BillPaymentDialog({ summary, close }: { summary: InsurerBillSummary; close: () => void }) {
  const { bill, insurer } = summary
  const recording = useRecording()
  const now = new Date()
  const { form, change, field } = useForm({
    amount: amountFieldText(roundHalfAway(outstanding(summary))),
    method: methods[0]!,
    reference: '',
    paidOn: now as Date | undefined,
  })
  const { busy, error, setError, submit } = useSubmission()
  const { paidOn, method, reference } = form

  const save = () =>
    submit(async () => {
      const payment = { amount: readAmountField(form.amount), method, reference, paidOn: paidOn! }
      await recording.insurerBills.recordBillPayment(bill.id, payment)
      close()
    })

  return (
    <FormDialog
      title={`Règlement de ${insurerDisplayName(insurer)}`}
      width={420}
      confirm="Enregistrer"
      submit={paidOn && save}
      busy={busy}
      close={close}
      data-testid="bill-payment-save"
    >
      <AmountField
        label="Montant reçu"
        icon={Banknote}
        autoFocus
        help={`Reste attendu : ${formatMoney(outstanding(summary))}`}
        value={form.amount}
        onChange={amount => {
          change({ amount })
          setError(undefined)
        }}
        error={error}
        data-testid="bill-payment-amount"
      />
      <OvSelect
        label="Mode"
        value={method}
        options={methods.map(method => ({ value: method, label: method }))}
        onChange={method => change({ method })}
      />
      <OvTextField label="Référence" hint="Numéro de virement ou de chèque" scannable {...field('reference')} />
      <DateField
        label="Reçu le"
        value={paidOn}
        onChange={paidOn => change({ paidOn })}
        first={new Date(now.getFullYear() - 1, 0, 1)}
        last={now}
      />
      {method === 'Espèces' && (
        <p className="body-13 text-muted">Si l'argent va dans le tiroir, ajoutez aussi une entrée dans Caisse.</p>
      )}
    </FormDialog>
  )
}

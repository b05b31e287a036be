import { amountFieldText, readAmountField } from '../../common/fieldFormat'
import { roundHalfAway } from '../../common/roundHalfAway'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextField } from '../../ui/OvTextField'
import { SwitchRow } from '../../ui/SwitchRow'
import { useForm } from '../../ui/useForm'
import {
  type CoverageRow,
  coverageTitle,
  type InsurerBillSummary,
  netCovered,
  otherDebtor,
  outstanding,
} from '../InsurerBill'
import { insurerDisplayName } from '../insurers'

interface BillRefusalDialogProps {
  row: CoverageRow
  summary: InsurerBillSummary
  close: () => void
}

export function BillRefusalDialog({ row, summary, close }: BillRefusalDialogProps) {
  const { coverage } = row
  const debtor = otherDebtor(row)
  const recording = useRecording()
  const { form, change, field, setFaults } = useForm({
    amount: amountFieldText(roundHalfAway(Math.min(netCovered(coverage), outstanding(summary)))),
    reason: '',
    isClaimed: true,
  })
  const { busy, error, submit } = useSubmission()

  function save() {
    if (!form.reason.trim()) return setFaults({ reason: 'Indiquez le motif du refus.' })
    submit(async () => {
      const refusal = { ...form, amount: readAmountField(form.amount) }
      await recording.insurerBills.recordRefusal(coverage.id, refusal)
      close()
    })
  }

  return (
    <FormDialog
      title={`Refus de ${insurerDisplayName(summary.insurer)}`}
      width={440}
      confirm="Enregistrer le refus"
      danger
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="reject-save"
    >
      <p className="wrap-anywhere">{coverageTitle(row)}</p>
      <AmountField label="Montant refusé" {...field('amount')} />
      <OvTextField
        label="Motif *"
        hint="Ex : bon périmé, produit exclu"
        autoCapitalize="sentences"
        autoFocus
        {...field('reason')}
        data-testid="reject-reason"
      />
      <SwitchRow
        title="À réclamer au patient"
        subtitle={
          form.isClaimed
            ? `Le montant devient une dette du ${debtor ? `client de la vente, ${debtor}` : 'patient'}, dans Crédits.`
            : 'Le montant est une perte pour la pharmacie.'
        }
        checked={form.isClaimed}
        onChange={isClaimed => change({ isClaimed })}
      />
    </FormDialog>
  )
}

import { readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'
import { showAppSnack } from '../../ui/showAppSnack'
import { useForm } from '../../ui/useForm'

interface RepairAdvanceDialogProps {
  repairId: number
  sessionId: number
  close: () => void
}

export function RepairAdvanceDialog({ repairId, sessionId, close }: RepairAdvanceDialogProps) {
  const recording = useRecording()
  const { form, field, setFaults } = useForm({ amount: '' })
  const { busy, error, submit } = useSubmission()

  function collect() {
    const amount = readAmountField(form.amount)
    if (amount <= 0) return setFaults({ amount: 'Saisissez un montant' })
    submit(async () => {
      await recording.repairs.recordAdvance(repairId, amount, sessionId)
      showAppSnack(`Acompte de ${formatMoney(amount)} encaissé`)
      close()
    })
  }

  return (
    <FormDialog
      title="Encaisser un acompte"
      width={420}
      confirm="Encaisser"
      submit={collect}
      busy={busy}
      error={error}
      close={close}
      data-testid="repair-dialog-ok"
    >
      <AmountField
        whole
        label="Montant (FCFA)"
        unit={undefined}
        autoFocus
        {...field('amount')}
        data-testid="repair-dialog-text"
      />
    </FormDialog>
  )
}

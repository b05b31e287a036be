/*
 * Modal form that moves a cash advance on a repair, taken in or given back depending on
 * isReturned, which also picks the title, the button and the help text. Confirming parses the
 * typed amount, stops on zero or less, then hands the recording call to useSubmission, whose busy
 * and error go back to the dialog.
 */
import { readAmountField } from '../../common/fieldFormat'
import { formatMoney } from '../../common/format'
import type { Repair } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'
import { showAppSnack } from '../../ui/showAppSnack'
import { useForm } from '../../ui/useForm'

interface RepairAdvanceDialogProps {
  /**
   * depositAmount only feeds the help text when money goes back; the typed amount isn't compared
   * with it here.
   */
  repair: Pick<Repair, 'id' | 'depositAmount'>
  /** The customer gets it back, or it had been mistyped. */
  isReturned: boolean
  /**
   * Required, so whoever opens the dialog must already have an open session.
   */
  sessionId: number
  close: () => void
}

export function RepairAdvanceDialog({ repair, isReturned, sessionId, close }: RepairAdvanceDialogProps) {
  const { id, depositAmount } = repair
  const recording = useRecording()
  const { form, field, setFaults } = useForm({ amount: '' })
  const { busy, error, submit } = useSubmission()

  function record() {
    const amount = readAmountField(form.amount)
    // Zero and negative amounts end here with a message on the field, before anything is
    // submitted.
    if (amount <= 0) return setFaults({ amount: 'Saisissez un montant' })
    submit(async () => {
      // Awaited before the message and the close: if the call rejects, neither runs and the typed
      // amount is still there.
      await recording.repairs[isReturned ? 'returnAdvance' : 'recordAdvance'](id, amount, sessionId)
      showAppSnack(`Acompte de ${formatMoney(amount)} ${isReturned ? 'rendu' : 'encaissé'}`)
      close()
    })
  }

  return (
    <FormDialog
      title={isReturned ? 'Rendre un acompte' : 'Encaisser un acompte'}
      width={420}
      confirm={isReturned ? 'Rendre' : 'Encaisser'}
      submit={record}
      busy={busy}
      error={error}
      close={close}
      data-testid="repair-dialog-ok"
    >
      <AmountField
        whole
        label="Montant (FCFA)"
        unit={undefined}
        help={
          isReturned
            ? `Acompte versé : ${formatMoney(depositAmount)}. L'argent sort de la caisse en espèces.`
            : 'Entre dans la caisse en espèces. Payé autrement : notez aussi une « Autre sortie » à la page Caisse.'
        }
        autoFocus
        {...field('amount')}
        data-testid="repair-dialog-text"
      />
    </FormDialog>
  )
}

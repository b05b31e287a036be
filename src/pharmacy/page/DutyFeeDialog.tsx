/*
 * Edits the fee added to each sale during a duty period. The current amount fills the field,
 * saving reads it back into a number for the host, and the dialog closes once the host has taken
 * it.
 */
import { readAmountField } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { AmountField } from '../../ui/AmountField'
import { FormDialog } from '../../ui/FormDialog'
import { useForm } from '../../ui/useForm'

interface DutyFeeDialogProps {
  fee: number
  close: () => void
}

export function DutyFeeDialog({ fee, close }: DutyFeeDialogProps) {
  // No fee starts as an empty field, so there is no 0 to delete before typing.
  const { form, field } = useForm({ fee: fee > 0 ? formatQuantity(fee) : '' })
  const { busy, error, submit } = useSubmission()
  const save = () =>
    submit(async () => {
      // Awaited before closing: when the host fails, close isn't reached and the typed amount
      // stays on screen.
      await host.duty.setFee(readAmountField(form.fee))
      close()
    })
  return (
    <FormDialog
      title="Honoraire de garde"
      width={400}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={close}
      data-testid="duty-fee-save"
    >
      <AmountField
        label="Montant par vente"
        help="Ajouté avec le premier article pendant une garde, visible sur le ticket. Vide ou 0 : aucun honoraire."
        autoFocus
        {...field('fee')}
        data-testid="duty-fee"
      />
    </FormDialog>
  )
}

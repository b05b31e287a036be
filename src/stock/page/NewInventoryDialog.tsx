/*
 * Asks for a name and optional notes, creates the inventory and passes the result of create on to
 * close. While the name is empty the form has no submit.
 */
import { ClipboardList } from 'lucide-react'
import { useRecording } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'
import { useForm } from '../../ui/useForm'

/** Closes with the id of the new inventory. */
export function NewInventoryDialog({ close }: { close: (id?: number) => void }) {
  const { form, field } = useForm({ name: '', notes: '' })
  const recording = useRecording()
  const { busy, submit } = useSubmission()

  // Failure is the second argument of then, so close is skipped and the dialog keeps what was
  // typed. The failure is dealt with here and doesn't reach useSubmission, hence only busy is
  // taken from it. Empty notes are sent as null.
  const create = () =>
    submit(() => recording.inventories.create(form.name, form.notes || null).then(close, showFailure))

  return (
    <FormDialog
      title="Nouvel inventaire"
      icon={<OvIconBadge icon={ClipboardList} hue="orange" size={52} />}
      width={380}
      confirm="Créer"
      submit={form.name ? create : undefined}
      busy={busy}
      close={close}
    >
      <OvTextField
        label="Nom de l'inventaire"
        hint="Ex: Inventaire mensuel"
        maxLength={100}
        autoFocus
        {...field('name')}
      />
      <OvTextArea label="Notes (optionnel)" {...field('notes')} />
    </FormDialog>
  )
}

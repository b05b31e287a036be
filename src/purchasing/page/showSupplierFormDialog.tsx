/*
 * Creates a supplier, or edits the one it is given, in a single dialog. The values it opened with
 * fill the form and are compared with it again on saving. The host's answer, an id, passes through
 * close to whoever awaits showSupplierFormDialog.
 */
import type { Supplier } from '../../data/db/tables'
import { useRecording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvTextArea } from '../../ui/OvTextArea'
import { OvTextField } from '../../ui/OvTextField'
import { showDialog } from '../../ui/showDialog'
import { differing, useForm } from '../../ui/useForm'

interface SupplierFormDialogProps {
  supplier?: Supplier
  /** With the id of the saved supplier. */
  close: (id?: number) => void
}

function SupplierFormDialog({ supplier, close }: SupplierFormDialogProps) {
  const recording = useRecording()
  // Absent fields become empty text, so the inputs hold a string from the first render.
  const opened = {
    name: supplier?.name ?? '',
    contactName: supplier?.contactName ?? '',
    phone: supplier?.phone ?? '',
    email: supplier?.email ?? '',
    address: supplier?.address ?? '',
    notes: supplier?.notes ?? '',
  }
  const { form, field, setFaults } = useForm(opened)
  const { busy, error, submit } = useSubmission()

  const save = () => {
    // A name of spaces alone counts as missing. The return comes before submit, so nothing is sent
    // to the host.
    if (!form.name.trim()) return setFaults({ name: 'Obligatoire' })
    // For a new supplier the id is undefined. close runs only once save has resolved: when it
    // fails, the dialog stays open with what was typed.
    submit(async () => close(await recording.suppliers.save({ id: supplier?.id, ...differing(form, opened) })))
  }

  return (
    <FormDialog
      title={supplier ? 'Modifier le fournisseur' : 'Nouveau fournisseur'}
      width={420}
      confirm="Enregistrer"
      submit={save}
      busy={busy}
      error={error}
      close={() => close()}
      data-testid="supplier-save"
    >
      <OvTextField label="Nom *" autoCapitalize="words" autoFocus={!supplier} {...field('name')} />
      <OvTextField label="Personne à contacter" autoCapitalize="words" {...field('contactName')} />
      <OvTextField label="Téléphone" type="tel" {...field('phone')} />
      <OvTextField label="E-mail" type="email" {...field('email')} />
      <OvTextField label="Adresse" {...field('address')} />
      <OvTextArea label="Notes" {...field('notes')} />
    </FormDialog>
  )
}

/** Gives the id of the saved supplier; none when the user left without saving. */
export const showSupplierFormDialog = (supplier?: Supplier) =>
  showDialog<number>(close => <SupplierFormDialog supplier={supplier} close={close} />)

/*
 * Takes a name and a phone number for a new customer, but first asks whether one of the known
 * customers is meant. It therefore closes either with the existing customer that was chosen or
 * with the one just created, and the caller can treat both alike. The recording comes from the
 * caller, so the creation runs under the one it already holds.
 */
import { Phone, User, UserPlus } from 'lucide-react'
import type { Recording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextField } from '../../ui/OvTextField'
import { useForm } from '../../ui/useForm'
import { askWhetherKnown } from './askWhetherKnown'
import type { PickedCustomer } from './CustomerPickerSheet'
import { useCustomers } from './useCustomers'

interface NewCustomerDialogProps {
  /** What a manager may have approved it for. */
  recording: Recording
  close: (created?: PickedCustomer) => void
}

/** At the till a name will do. */
export function NewCustomerDialog({ recording, close }: NewCustomerDialogProps) {
  const { form, field } = useForm({ name: '', phone: '' })
  const { busy, error, submit } = useSubmission()
  const { data: customers = [] } = useCustomers()
  const create = () =>
    submit(async () => {
      const known = await askWhetherKnown(customers, form)
      // Three answers meet here. A customer closes the dialog with that record, null falls through
      // ?? to the creation, and undefined does neither, so the form stays open as it was.
      if (known !== undefined) close(known ?? (await recording.customers.create(form)))
    })
  // While the name is blank or only spaces, submit is undefined and there is nothing to confirm.
  return (
    <FormDialog
      title="Nouveau client"
      icon={<OvIconBadge icon={UserPlus} hue="rose" size={44} solid />}
      width={400}
      confirm="Créer"
      confirmIcon={UserPlus}
      submit={form.name.trim() ? create : undefined}
      busy={busy}
      error={error}
      close={close}
      data-testid="customer-create"
    >
      <OvTextField
        label="Nom *"
        hint="Nom du client"
        icon={User}
        autoCapitalize="words"
        maxLength={150}
        autoFocus
        {...field('name')}
        data-testid="customer-name"
      />
      <OvTextField label="Téléphone" hint="07 XX XX XX XX" icon={Phone} type="tel" {...field('phone')} />
    </FormDialog>
  )
}

import { Phone, User, UserPlus } from 'lucide-react'
import { formatMoney } from '../../common/format'
import type { Recording } from '../../link/page/host'
import { useSubmission } from '../../link/page/useSubmission'
import { FormDialog } from '../../ui/FormDialog'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvTextField } from '../../ui/OvTextField'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { useForm } from '../../ui/useForm'
import { customersLike, type ListedCustomer } from '../listedCustomers'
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
      const known = await askWhetherKnown(customersLike(customers, form))
      if (known !== undefined) close(known ?? (await recording.customers.create(form)))
    })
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

const mostOffered = 3

/** A second record would know nothing of the debts, the ceiling and the allergies of the first. Null: somebody new. */
async function askWhetherKnown(alike: ListedCustomer[]): Promise<ListedCustomer | null | undefined> {
  if (alike.length === 0) return null
  const offered = alike.slice(0, mostOffered)
  return showChoiceDialog<ListedCustomer | null>(
    'Ce client a-t-il déjà une fiche ?',
    [
      { label: 'Créer un autre client', variant: 'secondary', answer: null, 'data-testid': 'customer-create-other' },
      ...offered.map(customer => ({ label: `Choisir ${customer.name} (${customer.code})`, answer: customer })),
    ],
    offered
      .map(({ name, code, phone, creditBalance }) =>
        [name, code, phone, creditBalance < 0 && `doit ${formatMoney(-creditBalance)}`].filter(Boolean).join(' · '),
      )
      .join('\n'),
  )
}

import { amountFieldText, parseAmountText } from '../../common/fieldFormat'
import { roundHalfAway } from '../../common/roundHalfAway'
import type { Customer } from '../../data/db/tables'
import type { Faults } from '../../ui/useForm'
import type { CustomerDraft } from '../host/CustomerCalls'
import { isPaymentTerm } from '../isPaymentTerm'

/** What the fields hold, all as typed. */
export interface CustomerForm {
  name: string
  phone: string
  phoneSecondary: string
  email: string
  address: string
  city: string
  taxId: string
  notes: string
  creditLimit: string
  paymentTermDays: string
}

export function openedForm(customer?: Customer): CustomerForm {
  const { creditLimit = null, paymentTermDays } = customer ?? {}
  return {
    name: customer?.name ?? '',
    phone: customer?.phone ?? '',
    phoneSecondary: customer?.phoneSecondary ?? '',
    email: customer?.email ?? '',
    address: customer?.address ?? '',
    city: customer?.city ?? '',
    taxId: customer?.taxId ?? '',
    notes: customer?.notes ?? '',
    creditLimit: creditLimit === null ? '' : amountFieldText(roundHalfAway(creditLimit)),
    paymentTermDays: String(paymentTermDays ?? ''),
  }
}

export function formFaults({ name, creditLimit, paymentTermDays }: CustomerForm): Faults<CustomerForm> {
  const faults: Faults<CustomerForm> = {}
  if (!name.trim()) faults.name = 'Obligatoire'
  // Taken for nothing, it would forbid every credit.
  if (creditLimit.trim() && parseAmountText(creditLimit) === null) faults.creditLimit = 'Montant invalide'
  if (paymentTermDays && !isPaymentTerm(Number(paymentTermDays))) faults.paymentTermDays = 'Entre 1 et 365 jours'
  return faults
}

/** Only what the user has changed is written: the rest may have changed elsewhere meanwhile. */
export function customerDraft({ creditLimit, paymentTermDays, ...texts }: Partial<CustomerForm>): CustomerDraft {
  return {
    ...texts,
    creditLimit: creditLimit === undefined ? undefined : parseAmountText(creditLimit),
    paymentTermDays: paymentTermDays === undefined ? undefined : Number(paymentTermDays) || null,
  }
}

/*
 * Turns a customer into the text its form fields show, checks that text, and turns changed fields
 * back into a typed draft. An empty string stands for a missing value on the way in and out.
 */
import { amountFieldText, parseAmountText } from '../../common/fieldFormat'
import { roundHalfAway } from '../../common/roundHalfAway'
import type { Customer } from '../../data/db/tables'
import type { Faults } from '../../ui/useForm'
import { type CustomerDraft, eachCustomerText } from '../CustomerDraft'
import { isPaymentTerm } from '../isPaymentTerm'

/** What the fields hold, all as typed. */
export type CustomerForm = Record<keyof CustomerDraft, string>

export function openedForm(customer?: Customer): CustomerForm {
  // Without a customer the same path gives an empty form.
  const { creditLimit = null, paymentTermDays } = customer ?? {}
  return {
    ...eachCustomerText(field => customer?.[field] ?? ''),
    name: customer?.name ?? '',
    creditLimit: creditLimit === null ? '' : amountFieldText(roundHalfAway(creditLimit)),
    paymentTermDays: String(paymentTermDays ?? ''),
  }
}

export function formFaults({ name, creditLimit, paymentTermDays }: CustomerForm): Faults<CustomerForm> {
  const faults: Faults<CustomerForm> = {}
  if (!name.trim()) faults.name = 'Obligatoire'
  // Taken for nothing, it would forbid every credit.
  if (creditLimit.trim() && parseAmountText(creditLimit) === null) faults.creditLimit = 'Montant invalide'
  // Empty text passes, since a term is optional; '0' is not empty, so it reaches the range check.
  if (paymentTermDays && !isPaymentTerm(Number(paymentTermDays))) faults.paymentTermDays = 'Entre 1 et 365 jours'
  return faults
}

/** Only what the user has changed is written: the rest may have changed elsewhere meanwhile. */
export function customerDraft({ creditLimit, paymentTermDays, ...texts }: Partial<CustomerForm>): CustomerDraft {
  // For these two fields, undefined means untouched and null means emptied. A term of '' becomes
  // Number 0, hence null.
  return {
    ...texts,
    creditLimit: creditLimit === undefined ? undefined : parseAmountText(creditLimit),
    paymentTermDays: paymentTermDays === undefined ? undefined : Number(paymentTermDays) || null,
  }
}

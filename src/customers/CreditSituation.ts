import { amountTolerance } from '../common/amounts'
import { formatMoney } from '../common/format'
import type { Customer } from '../data/db/tables'

/** What a customer owes for the sales that weren't paid whole. */
export interface CreditSituation {
  customer: Customer
  owed: number
  overdueCount: number
  overdueAmount: number
  /** Of the oldest overdue one; 0 in its first day. */
  maxDaysLate: number
  /** The first one still to come. */
  nextDueDate: Date | null
}

/** What the shop owes them for goods that came back: it pays what they leave unpaid of the next ones. */
export const creditNoteOf = ({ creditBalance }: Pick<Customer, 'creditBalance'>) =>
  creditBalance > amountTolerance ? creditBalance : 0

/** The credit note goes before any cash, but not before a transfer: nobody gets that back in cash. */
export const spentOfCreditNote = (creditNote: number, due: number, paidOtherwise: number) =>
  Math.max(0, Math.min(creditNote, due - paidOtherwise))

export const isCreditForbidden = ({ creditLimit }: Pick<Customer, 'creditLimit'>) =>
  creditLimit !== null && creditLimit <= 0

/** What stands against granting this much more; nothing when the customer may have it. */
export function creditReasons(situation: CreditSituation, amount: number): string[] {
  const { customer, owed, overdueCount, overdueAmount, maxDaysLate } = situation
  const { name, creditLimit } = customer
  const reasons: string[] = []
  if (isCreditForbidden(customer)) reasons.push(`${name} n'a pas droit au crédit (plafond à 0).`)
  else if (creditLimit !== null && owed + amount > creditLimit + amountTolerance) {
    const [now, then, ceiling] = [owed, owed + amount, creditLimit].map(formatMoney)
    reasons.push(`Plafond dépassé : ${name} doit déjà ${now}, avec ce crédit ${then} pour un plafond de ${ceiling}.`)
  }
  if (overdueCount > 0) {
    const overdue = formatMoney(overdueAmount)
    reasons.push(`${overdueCount} crédit(s) échu(s) non réglé(s) : ${overdue}, en retard de ${maxDaysLate} jour(s).`)
  }
  return reasons
}

/*
 * Passes reads of customers straight to the repository, and puts a draft through one check before
 * it is stored. Both creating and updating build their row with written, which refuses bad values
 * by throwing, so nothing reaches the database from a draft that fails. The first phone goes round
 * that check, since it changes a single field.
 */
import { currentUserId } from '../../auth/host/demandRight'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { Customer } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { type CustomerDraft, eachCustomerText } from '../CustomerDraft'
import { isPaymentTerm } from '../isPaymentTerm'
import type { ListedCustomer } from '../listedCustomers'
import { CustomersRepository } from './CustomersRepository'

/** The customers, for the till and the office. */
export class CustomerCalls {
  private readonly customers: CustomersRepository

  constructor(db: AppDatabase) {
    this.customers = new CustomersRepository(db)
  }

  listActive(): ListedCustomer[] {
    return this.customers.listActive()
  }

  find(id: number): Customer {
    return this.customers.customerById(id)
  }

  create(draft: CustomerDraft & Pick<Customer, 'name'>): Pick<Customer, 'id' | 'name'> {
    const customer = { ...written(draft), name: draft.name.trim(), createdBy: currentUserId() }
    return { id: this.customers.insert(customer), name: customer.name }
  }

  update(id: number, draft: CustomerDraft): void {
    this.customers.update(id, written(draft))
  }

  /** For whoever may not change customers: only where there is no number yet. */
  keepFirstPhone(id: number, phone: string): void {
    // Blanks count as no number. The row is read first, so an unknown id is refused here.
    if (!trimmedOrNull(this.find(id).phone)) this.customers.update(id, { phone: trimmedOrNull(phone) })
  }
}

function written({ name, creditLimit, paymentTermDays, ...texts }: CustomerDraft) {
  if (name !== undefined && !name.trim()) throw new Refused('Indiquez le nom du client.')
  // Asked the wrong way round so that NaN is refused too: NaN >= 0 is false. A limit left out
  // counts as 0 and passes.
  if (!((creditLimit ?? 0) >= 0)) throw new Refused('Plafond de crédit invalide.')
  if (!isPaymentTerm(paymentTermDays ?? 30)) throw new Refused('Délai de paiement : entre 1 et 365 jours.')
  // A text left out stays undefined and a blank one becomes null, so the two can be told apart.
  const details = eachCustomerText(field => (texts[field] === undefined ? undefined : trimmedOrNull(texts[field])))
  return { name: name?.trim(), creditLimit, paymentTermDays, ...details } satisfies Record<keyof CustomerDraft, unknown>
}

import type { Customer } from '../data/db/tables'

/** What may be told of a customer or left empty: the form has a field for each, and the host writes them all. */
const texts = ['phone', 'phoneSecondary', 'email', 'address', 'city', 'taxId', 'notes'] as const
type CustomerText = (typeof texts)[number]

export const eachCustomerText = <Value>(value: (field: CustomerText) => Value) =>
  Object.fromEntries(texts.map(field => [field, value(field)])) as Record<CustomerText, Value>

/** What is written of a customer. What is left out stays as it is. */
export type CustomerDraft = Partial<
  Record<CustomerText, string> & Pick<Customer, 'name' | 'creditLimit' | 'paymentTermDays'>
>

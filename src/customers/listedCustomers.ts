import { matchesSearch, searchableText, searchWords } from '../common/foldSearchText'
import type { Customer } from '../data/db/tables'

/** A customer as lists and choices show it. */
export type ListedCustomer = Pick<
  Customer,
  'id' | 'code' | 'name' | 'phone' | 'email' | 'creditBalance' | 'creditLimit'
>

/** Stands for everybody without a record of their own: only a search finds it. */
export const counterCode = 'CLI0000'

/** With the text that it is searched in. */
export interface SearchedCustomer {
  customer: ListedCustomer
  text: string
}

export const searched = (customer: ListedCustomer): SearchedCustomer => {
  const { name, code, phone, email } = customer
  return { customer, text: searchableText([name, code, phone, email]) }
}

/** Those whose name, code, phone and e-mail hold every word; all of them without one. */
export function findCustomers(customers: SearchedCustomer[], query: string): ListedCustomer[] {
  const words = searchWords(query)
  const found =
    words.length > 0
      ? customers.filter(({ text }) => matchesSearch(text, words))
      : customers.filter(({ customer }) => customer.code !== counterCode)
  return found.map(({ customer }) => customer)
}

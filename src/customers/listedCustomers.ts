import { foldSearchText } from '../common/foldSearchText'
import type { Customer } from '../data/db/tables'

/** A customer as lists and choices show it. */
export type ListedCustomer = Pick<
  Customer,
  'id' | 'code' | 'name' | 'phone' | 'email' | 'creditBalance' | 'creditLimit'
>

/** Stands for everybody without a record of their own: only a search finds it. */
export const counterCode = 'CLI0000'

const mostFound = 20

/** With the text that it is searched in. */
export interface SearchedCustomer {
  customer: ListedCustomer
  text: string
}

export const searched = (customer: ListedCustomer): SearchedCustomer => {
  const { name, code, phone, email } = customer
  return { customer, text: foldSearchText([name, code, phone, withoutSpaces(phone ?? ''), email].join('\n')) }
}

const withoutSpaces = (text: string) => text.replace(/\s/g, '')

/** Those whose name, code, phone or e-mail holds the text; all of them without one. */
export function findCustomers(customers: SearchedCustomer[], query: string): ListedCustomer[] {
  // Telephone numbers are read out in pairs, and written either way.
  const text = foldSearchText(/^[\s+]*\d[\d\s]*$/.test(query) ? withoutSpaces(query) : query)
  const found = text
    ? customers.filter(customer => customer.text.includes(text)).slice(0, mostFound)
    : customers.filter(({ customer }) => customer.code !== counterCode)
  return found.map(({ customer }) => customer)
}

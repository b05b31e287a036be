import { matchesSearch, searchableText, searchWords, wordsInAnyOrder } from '../common/foldSearchText'
import type { Customer } from '../data/db/tables'

/** A customer as lists and choices show it. */
export type ListedCustomer = Pick<
  Customer,
  'id' | 'code' | 'name' | 'phone' | 'phoneSecondary' | 'email' | 'creditBalance' | 'creditLimit'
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
  return { customer, text: searchableText([name, phone], [code, email]) }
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

export type NewCustomer = Pick<Customer, 'name'> & Partial<Pick<Customer, 'phone' | 'phoneSecondary'>>

/** Those who have the name, its words in any order, or a number: one of them may be who is about to get a record. */
export function customersLike(customers: SearchedCustomer[], created: NewCustomer): ListedCustomer[] {
  const [words, numbers] = [wordsInAnyOrder(created.name), numbersOf(created)]
  return customers
    .map(({ customer }) => customer)
    .filter(known => known.code !== counterCode)
    .filter(known => wordsInAnyOrder(known.name) === words || numbersOf(known).some(number => numbers.includes(number)))
}

/** With the country's code or without. */
const numbersOf = ({ phone, phoneSecondary }: NewCustomer) =>
  [phone, phoneSecondary].map(number => (number ?? '').replace(/\D/g, '').slice(-10)).filter(Boolean)

import { queries } from '../../link/page/queries'
import { customersLike, type ListedCustomer } from '../listedCustomers'
import { activeCustomers } from './useCustomers'

/** The one who has this name, its words in any order. Of namesakes, none. */
export async function customerNamed(name: string): Promise<ListedCustomer | undefined> {
  const customers = await queries.fetchQuery(activeCustomers).catch(() => [])
  const [customer, ...others] = customersLike(customers, { name })
  return others.length > 0 ? undefined : customer
}

import { queryOptions, useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'
import { searched } from '../listedCustomers'

/** Every customer, with the counter's: `findCustomers` says which of them a list shows. */
export const activeCustomers = queryOptions({
  queryKey: [['customers'], 'active'],
  queryFn: async () => (await host.customers.listActive()).map(searched),
})

export const useCustomers = () => useQuery(activeCustomers)

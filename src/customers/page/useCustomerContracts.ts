import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'
import type { Topic } from '../../link/topics'

/** What each sale and return leaves of the yearly ceilings is part of them. */
const shown: Topic[] = ['contracts', 'insurers', 'coverages']

export const useCustomerContracts = (customerId?: number) =>
  useQuery({
    queryKey: [shown, 'of', customerId],
    queryFn: () => host.insurance.contractsOf(customerId!),
    enabled: customerId !== undefined,
  })

import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { PaymentMethod } from '../../data/db/tables'
import { host } from '../../link/page/host'
import { queries } from '../../link/page/queries'

const all = { queryKey: [['paymentMethods']] as const, queryFn: () => host.paymentMethods.list() }

/** All there have ever been, in their order; none while they are being read. */
export function usePaymentMethods(): PaymentMethod[] {
  const { data } = useQuery(all)
  return data ?? none
}

const none: PaymentMethod[] = []

/** Those that can be chosen now. */
export function useActivePaymentMethods(): PaymentMethod[] {
  const methods = usePaymentMethods()
  return useMemo(() => methods.filter(({ isActive }) => isActive), [methods])
}

/** All of them, for whoever can't go on without. */
export const loadPaymentMethods = () => queries.ensureQueryData(all)

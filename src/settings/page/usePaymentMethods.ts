import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import type { PaymentMethod } from '../../data/db/tables'
import { host } from '../../link/page/host'

/** All there have ever been, in their order; none while they are being read. */
export function usePaymentMethods(): PaymentMethod[] {
  const { data } = useQuery({ queryKey: [['paymentMethods']], queryFn: () => host.paymentMethods.list() })
  return data ?? none
}

const none: PaymentMethod[] = []

/** Those that can be chosen now. */
export function useActivePaymentMethods(): PaymentMethod[] {
  const methods = usePaymentMethods()
  return useMemo(() => methods.filter(({ isActive }) => isActive), [methods])
}

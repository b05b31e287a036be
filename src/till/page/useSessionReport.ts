import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

/** The figures of a till session as they stand: read again after each sale, return and movement. */
export const useSessionReport = (registerId: number) =>
  useQuery({
    queryKey: [['session', 'sales', 'returns', 'paymentMethods', 'users'], 'report', registerId],
    queryFn: () => host.till.sessionReport(registerId),
  })

import { useQuery } from '@tanstack/react-query'
import { host } from '../../app/page/host'

/** How many lots have expired, or will within 90 days. */
export const useExpiringTotals = () =>
  useQuery({ queryKey: ['lots', 'totals'], queryFn: () => host.lots.expiringTotals() })

import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

/** How many lots have expired, or will within 90 days. */
export const useExpiringTotals = () =>
  useQuery({ queryKey: [['lots', 'catalogue'], 'totals'], queryFn: () => host.lots.expiringTotals() })

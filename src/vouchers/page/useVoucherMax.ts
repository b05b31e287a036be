import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

/** The largest voucher that can be given as change; 0 while there are none. */
export function useVoucherMax(): number {
  const { data } = useQuery({
    queryKey: [['monnaie', 'settings'], 'voucherMax'],
    queryFn: () => host.monnaie.voucherMax(),
  })
  return data ?? 0
}

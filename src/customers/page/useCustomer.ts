import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'

export const useCustomer = (id?: number) =>
  useQuery({
    queryKey: [['customers'], 'record', id],
    queryFn: () => host.customers.find(id!),
    enabled: id !== undefined,
    // What is typed into its form goes with it, however long another page covers that.
    gcTime: Number.POSITIVE_INFINITY,
  })

/** "Dossier patient · Awa Koné": the record alone doesn't say whose it is. */
export function useTitleOf(title: string, customerId?: number): string {
  const { data } = useCustomer(customerId)
  return data ? `${title} · ${data.name}` : title
}

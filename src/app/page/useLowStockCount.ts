import { useQuery } from '@tanstack/react-query'
import { host } from './host'

/** For the badge of a destination: how many products are running out, on "Produits" alone. */
export function useLowStockCount(): (path: string) => number {
  const { data = 0 } = useQuery({
    queryKey: ['catalogue', 'low stock'],
    queryFn: () => host.catalogue.lowStockProducts(),
    select: products => products.length,
  })
  return path => (path === '/products' ? data : 0)
}

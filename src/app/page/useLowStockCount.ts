import { useRunningOutCount } from '../../catalog/page/useCatalogue'

/** For the badge of a destination: how many products are running out, on "Produits" alone. */
export function useLowStockCount(): (path: string) => number {
  const count = useRunningOutCount()
  return path => (path === '/products' ? count : 0)
}

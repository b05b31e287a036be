import { useQuery } from '@tanstack/react-query'
import { useMemo } from 'react'
import { productOnSale, useCatalogue } from '../../catalog/page/useCatalogue'
import { type CoverageResult, insurerTotal } from '../../customers/CoverageResult'
import { useCustomerContracts } from '../../customers/page/useCustomerContracts'
import { host } from '../../link/page/host'
import { type Cart, type CartLine, patientOf } from '../Cart'
import { coverCart } from '../coverCart'
import { useCart } from './useCart'

/** What insurers pay of the cart, as the host will reckon it: 0 without insurance, none until it is known. */
export function useInsurerShare(cart: Cart): number | undefined {
  const coverage = useCoverage(cart)
  if (coverage) return insurerTotal(coverage)
  return cart.coverage ? undefined : 0
}

export function useCartCoverage(): CoverageResult | undefined {
  return useCoverage(useCart())
}

/** None when the sale isn't insured, and until what it takes has been read. */
export function useCoverage(cart: Cart): CoverageResult | undefined {
  const { data: contracts } = useCustomerContracts(patientOf(cart).id)
  const medicineOf = useMedicines(cart.coverage ? cart.items : noLines)
  return useMemo(
    () => (contracts && medicineOf ? coverCart(cart, contracts, medicineOf) : undefined),
    [cart, contracts, medicineOf],
  )
}

const noLines: CartLine[] = []

/** From the page's catalogue; what has been switched off since it was put in the cart is read from the host. */
function useMedicines(lines: CartLine[]) {
  const catalogue = useCatalogue(({ byName }) => byName)
  // biome-ignore lint/correctness/useExhaustiveDependencies: the products change with their lists
  const offSale = useMemo(
    () => lines.map(({ productId }) => productId).filter(id => !productOnSale(id)),
    [lines, catalogue],
  )
  const { data: others } = useQuery({
    queryKey: [['catalogue'], 'offSale', offSale],
    queryFn: () => Promise.all(offSale.map(async id => (await host.catalogue.loadProductBundle(id)) ?? null)),
    enabled: offSale.length > 0,
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same
  return useMemo(() => {
    if (offSale.length > 0 && !others) return undefined
    return (id: number) => (productOnSale(id) ?? others?.[offSale.indexOf(id)])?.pharmacy.medicine
  }, [offSale, others, catalogue])
}

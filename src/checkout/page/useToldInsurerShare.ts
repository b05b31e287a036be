import { useState } from 'react'
import type { Cart } from '../../cart/Cart'
import { useCoverage } from '../../cart/page/useInsurerShare'
import { insurerTotal } from '../../customers/CoverageResult'

/**
 * What insurers pay of the cart, as the customer was told it. Contracts, ceilings and products may change while somebody
 * pays: the host then says so, and `forget` lets the new share be shown.
 */
export function useToldInsurerShare(cart: Cart): { insurerShare: number; forget: () => void } {
  const coverage = useCoverage(cart)
  const [told, tell] = useState<{ cart: Cart; share: number }>()
  const isTold = told?.cart === cart
  const insurerShare = isTold ? told.share : coverage ? insurerTotal(coverage) : 0
  // Until the contracts have been read, nothing has been told.
  if (!isTold && (coverage || !cart.coverage)) tell({ cart, share: insurerShare })
  return { insurerShare, forget: () => tell(undefined) }
}

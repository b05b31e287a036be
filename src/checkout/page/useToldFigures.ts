import { useState } from 'react'
import type { Cart } from '../../cart/Cart'
import { useCoverage } from '../../cart/page/useInsurerShare'
import { insurerTotal } from '../../customers/CoverageResult'
import { creditNoteOf } from '../../customers/CreditSituation'
import { useCustomer } from '../../customers/page/useCustomer'
import type { CheckoutDialogState } from '../CheckoutDialogState'

type Figures = Pick<CheckoutDialogState, 'insurerShare' | 'creditNote'>

/**
 * What insurers pay of the cart, and what the shop owes the customer, as the customer was told it. Contracts, ceilings
 * and products may change while somebody pays, and a colleague may spend the credit note: the host then says so, and
 * `forget` lets the new figures be shown.
 */
export function useToldFigures(cart: Cart): Figures & { forget: () => void } {
  const coverage = useCoverage(cart)
  const { data: customer, isFetching } = useCustomer(cart.customerId)
  const [told, tell] = useState<Figures & { cart: Cart }>()
  const isTold = told?.cart === cart
  const { insurerShare, creditNote } = isTold
    ? told
    : { insurerShare: coverage ? insurerTotal(coverage) : 0, creditNote: customer ? creditNoteOf(customer) : 0 }
  // Until contracts and customer have been read, nothing has been told.
  if (!isTold && !isFetching && (coverage || !cart.coverage)) tell({ cart, insurerShare, creditNote })
  return { insurerShare, creditNote, forget: () => tell(undefined) }
}

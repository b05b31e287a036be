import { useRef } from 'react'
import { useAuth } from '../../auth/page/useAuth'
import { usePaymentMethods } from '../../settings/page/usePaymentMethods'
import { namedOptions } from '../../ui/optionsOf'

/** How a delivery was paid that is being corrected. */
export interface KnownPayment {
  methodId: number | null
  cashRegisterId: number | null
}

/**
 * What suppliers can be paid with: not with vouchers, which are the customers'. Cash is the usual way, and comes out of
 * the user's till. What was paid already may have been paid otherwise.
 */
export function useSupplierPaymentMethods(paid?: KnownPayment) {
  const methods = usePaymentMethods().filter(
    ({ id, isActive, slug }) => (isActive || id === paid?.methodId) && slug !== 'olvex-monnaie',
  )
  const session = useLastSession()
  const isCash = (methodId?: number | null) => methods.some(({ id, isCash }) => id === methodId && isCash)
  return {
    options: namedOptions(methods),
    usual: methods.find(({ isCash }) => isCash)?.id,
    isCash,
    /** The till session that the money can be taken from; a drawer holds cash alone. */
    tillFor: (methodId?: number | null) => (isCash(methodId) ? (paid?.cashRegisterId ?? session ?? null) : null),
  }
}

/** One that is closed meanwhile is still the one that was meant: the host refuses it, and nothing is paid unseen. */
function useLastSession(): number | undefined {
  const open = useAuth(({ openSession }) => openSession?.id)
  const last = useRef(open)
  last.current = open ?? last.current
  return last.current
}

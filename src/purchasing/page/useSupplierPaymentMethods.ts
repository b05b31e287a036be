import { useActivePaymentMethods } from '../../settings/page/usePaymentMethods'
import { namedOptions } from '../../ui/optionsOf'

/** What suppliers can be paid with: not with vouchers, which are the customers'. Cash is the usual way. */
export function useSupplierPaymentMethods() {
  const methods = useActivePaymentMethods().filter(({ slug }) => slug !== 'olvex-monnaie')
  return {
    options: namedOptions(methods),
    usual: methods.find(({ isCash }) => isCash)?.id,
    isCash: (methodId?: number) => methods.some(({ id, isCash }) => id === methodId && isCash),
  }
}

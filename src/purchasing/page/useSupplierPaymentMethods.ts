import { useActivePaymentMethods } from '../../settings/page/usePaymentMethods'

/** What suppliers can be paid with: not with vouchers, which are the customers'. Cash is the usual way. */
export function useSupplierPaymentMethods() {
  const methods = useActivePaymentMethods().filter(({ slug }) => slug !== 'olvex-monnaie')
  return {
    options: methods.map(({ id, name }) => ({ value: id, label: name })),
    usual: methods.find(({ isCash }) => isCash)?.id,
    isCash: (methodId?: number) => methods.some(({ id, isCash }) => id === methodId && isCash),
  }
}

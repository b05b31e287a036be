import { pickCustomer } from '../../customers/page/CustomerPickerSheet'
import { setCustomer } from './useCart'

/** Asks whom the sale is for. */
export async function openCustomerPicker(): Promise<void> {
  const picked = await pickCustomer()
  if (picked !== undefined) setCustomer(picked ?? undefined)
}

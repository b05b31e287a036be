import { pickCustomer } from '../../customers/page/CustomerPickerSheet'
import { setCustomer } from './useCart'

/** Asks whom the sale is for. Whoever comes by a key goes on typing. */
export async function openCustomerPicker({ byKey = false } = {}): Promise<void> {
  const picked = await pickCustomer(byKey)
  if (picked !== undefined) setCustomer(picked ?? undefined)
}

import { addProduct, clearCart, setCustomer, setPrescription, useCart } from '../../cart/page/useCart'
import { host } from '../../link/page/host'
import { fromHere, go } from '../../ui/navigation'
import { showToast } from '../../ui/showToast'

/** Puts what was served into an empty cart, to be served once more on the same prescription. */
export async function renewPrescription(id: number): Promise<void> {
  const leadOn = fromHere()
  const { items, unavailable, customer, draft } = await host.prescriptions.renewal(id)
  // From here on nothing is waited for: the cart gets all of it, or none.
  if (useCart.getState().items.length > 0) {
    const detail = 'Terminez, videz ou mettez en pause la vente en cours.'
    return showToast('Panier occupé', { detail, tone: 'warn' })
  }
  const detail = `Indisponible : ${unavailable.join(', ')}.`
  if (items.length === 0) return showToast('Rien à renouveler', { detail, tone: 'warn' })
  // Without a line it may still hold the last customer, or a discount.
  clearCart()
  for (const { bundle, quantity } of items) addProduct(bundle, { quantity, unscanned: quantity })
  if (customer) setCustomer(customer)
  setPrescription(draft)
  if (unavailable.length > 0) showToast('Renouvellement incomplet', { detail, tone: 'warn' })
  leadOn(() => go('/pos'))
}

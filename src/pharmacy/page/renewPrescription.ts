import { addProduct, clearCart, setCustomer, setPrescription, useCart } from '../../cart/page/useCart'
import { formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { fromHere, go } from '../../ui/navigation'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { showToast } from '../../ui/showToast'
import { type PrescriptionView, restOfRenewal } from '../PrescriptionView'
import { replaceWithEquivalent } from './replaceWithEquivalent'

/** Puts what was served into an empty cart, to be served once more on the same prescription. */
export async function renewPrescription(view: PrescriptionView): Promise<void> {
  const leadOn = fromHere()
  const isRest = await askForRest(view)
  if (isRest === undefined) return
  const { items, unavailable, short, customer, draft } = await host.prescriptions.renewal(view.prescription.id, isRest)
  // From here on nothing is waited for: the cart gets all of it, or none.
  if (useCart.getState().items.length > 0) {
    const detail = 'Terminez, videz ou mettez en pause la vente en cours.'
    return showToast('Panier occupé', { detail, tone: 'warn' })
  }
  const detail = `Indisponible : ${unavailable.join(', ')}.`
  if (items.length === 0) {
    showToast('Rien à renouveler', { detail, tone: 'warn' })
    if (!short) return
  }
  // Without a line it may still hold the last customer, or a discount.
  clearCart()
  for (const { bundle, quantity } of items) addProduct(bundle, { quantity, unscanned: quantity })
  // Sold on its own, an equivalent would leave the renewal to be had once more.
  if (items.length === 0 && short && !(await replaceWithEquivalent(short.bundle, short.quantity))) return
  if (customer) setCustomer(customer)
  setPrescription(draft)
  if (items.length > 0 && unavailable.length > 0) showToast('Renouvellement incomplet', { detail, tone: 'warn' })
  const broughtBack = view.items
    .filter(({ returnedQuantity }) => returnedQuantity > 0)
    .map(({ returnedQuantity, productName }) => `${formatQuantity(returnedQuantity)} × ${productName}`)
  // A bad box is renewed all the same, a mistake isn't: only the paper tells whether that is right.
  if (broughtBack.length > 0)
    showToast('Vérifiez l’ordonnance', { detail: `Rendu la première fois : ${broughtBack.join(', ')}.`, tone: 'warn' })
  leadOn(() => go('/pos'))
}

/** Who comes back for what was missing mustn't be served the next renewal too. */
async function askForRest(view: PrescriptionView): Promise<boolean | undefined> {
  const rest = restOfRenewal(view)
  if (rest.length === 0 || view.renewalsServed >= view.prescription.renewals) return false
  return showChoiceDialog(
    'Que faut-il servir ?',
    [
      { label: 'Tout renouveler', variant: 'secondary', answer: false },
      { label: 'Seulement le reste', answer: true },
    ],
    `Reste à servir du dernier renouvellement : ${rest.join(', ')}.`,
  )
}

import { addProduct, clearCart, setCustomer, setPrescription, useCart } from '../../cart/page/useCart'
import { formatDate, formatQuantity } from '../../common/format'
import { host } from '../../link/page/host'
import { fromHere, go } from '../../ui/navigation'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import { showToast } from '../../ui/showToast'
import type { RenewalKind } from '../host/PrescriptionRenewals'
import { isRenewable, mayLackRest, type PrescriptionView, restOfRenewal } from '../PrescriptionView'
import { replaceWithEquivalent } from './replaceWithEquivalent'

/** Puts what was served into an empty cart, to be served once more on the same prescription. */
export async function renewPrescription(view: PrescriptionView): Promise<void> {
  const leadOn = fromHere()
  const kind = await askWhatToServe(view)
  if (!kind) return
  const { items, unavailable, short, customer, draft } = await host.prescriptions.renewal(view.prescription.id, kind)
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
  if (kind === 'rest')
    showToast('Vérifiez le panier', { detail: 'Gardez-y seulement ce qui n’avait pas été pris.', tone: 'warn' })
  const broughtBack = view.items
    .filter(({ returnedQuantity }) => returnedQuantity > 0)
    .map(({ returnedQuantity, productName }) => `${formatQuantity(returnedQuantity)} × ${productName}`)
  // A bad box is renewed all the same, a mistake isn't: only the paper tells whether that is right.
  if (broughtBack.length > 0)
    showToast('Vérifiez l’ordonnance', { detail: `Rendu la première fois : ${broughtBack.join(', ')}.`, tone: 'warn' })
  leadOn(() => go('/pos'))
}

/** The rest of the last time mustn't be served with the next renewal, nor count as one. */
async function askWhatToServe(view: PrescriptionView): Promise<RenewalKind | undefined> {
  const { renewalsServed, lastServedAt, prescription } = view
  if (!isRenewable(view)) return 'rest'
  if (!mayLackRest(view)) return 'next'
  const missing = restOfRenewal(view)
  if (missing.length > 0 && renewalsServed < prescription.renewals)
    return showChoiceDialog(
      'Que faut-il servir ?',
      [
        { label: 'Tout renouveler', variant: 'secondary', answer: 'next' },
        { label: 'Seulement le reste', answer: 'missing' },
      ],
      `Reste à servir du dernier renouvellement : ${missing.join(', ')}.`,
    )
  if (missing.length > 0) return 'next'
  return showChoiceDialog(
    'Que faut-il servir ?',
    [
      { label: 'Le reste de cette fois-là', variant: 'secondary', answer: 'rest' },
      { label: 'Un renouvellement', answer: 'next' },
    ],
    `Servie le ${formatDate(lastServedAt)}. Ce qui n’avait pas été pris ce jour-là ne compte pas comme renouvellement.`,
  )
}

import type { Cart, CartLine } from '../../cart/Cart'
import { setCustomerOf, takeOut, useCart } from '../../cart/page/useCart'
import { useIsPaying } from '../../cart/page/useIsPaying'
import { productOnSale } from '../../catalog/page/useCatalogue'
import { formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { normalizeMolecule } from '../../pharmacy/medicineEquivalence'
import { showChangingToast, showToast } from '../../ui/showToast'

/** Whoever takes longer has turned to the next customer, who needn't read this one's name. */
const correctionMs = 60_000

/**
 * Takes something out of the cart at once, and offers to put it back as long as the sale goes on. An emptied cart comes
 * back until the next one has an article, which may only take the place of a wrong one: more likely so after a single line.
 */
export function takeOutWithUndo(remove: () => void, message: string, detail: string, mayBeReplaced = false): void {
  const before = useCart.getState()
  const putBack = takeOut(remove)
  const after = useCart.getState()
  const takenOutAt = Date.now()
  const isEmptied = after.key !== before.key
  const text = isEmptied ? `${detail}. Une nouvelle vente commence.` : detail
  const undo = () =>
    putBack() || showToast('Trop tard pour annuler', { detail: 'Le paiement est en cours.', tone: 'warn' })
  const changeToast = showChangingToast(message, { detail: text, actionLabel: 'Annuler', action: undo })

  const stopWatching = useCart.subscribe(cart => {
    if (cart.key === after.key && !(isEmptied && cart.items.length > 0)) return
    stopWatching()
    changeToast({ actionLabel: undefined })
    if (cart.key === after.key && Date.now() < takenOutAt + correctionMs) offerCustomerOf(before, mayBeReplaced)
  })
  if (isEmptied) keepPaidSale().catch(showFailure)

  /** What the customer has paid through the voucher service belongs to this sale: it can still be sold, and cancelled. */
  async function keepPaidSale() {
    const paid = await host.monnaie.paidFor(before.key).catch(() => 0)
    if (paid === 0) return
    await host.cart.holdSale(before)
    const reason = `Déjà payé par Olvex Monnaie : ${formatMoney(paid)}. La vente est gardée « En pause ».`
    changeToast({ detail: `${detail}. ${reason}`, tone: 'warn' })
  }
}

/** What a renewal had put into the cart; what was added beside it is none of it. */
const renewedIn = ({ items }: Cart) => items.filter(({ unscanned }) => unscanned !== undefined)

const moleculesOf = (lines: CartLine[]) =>
  lines.map(({ productId }) => normalizeMolecule(productOnSale(productId)?.pharmacy.medicine?.dci ?? null))

/** Their insurance and prescription, perhaps a renewal, went with the last article as well. */
function offerCustomerOf(emptied: Cart, mayBeReplaced: boolean): void {
  const { key, customerId, items } = useCart.getState()
  const renewed = renewedIn(emptied)
  const isOther = Boolean(emptied.prescription?.parentId) && renewed.length === 0
  const before = isOther ? { ...emptied, prescription: undefined } : emptied
  const name = before.customerName ?? before.prescription?.patientName
  if (!name || customerId !== undefined) return
  const molecules = moleculesOf(renewed).filter(Boolean)
  const isSameMedicine = moleculesOf(items).some(molecule => molecules.includes(molecule))
  // Another box takes the place of the only one that is renewed.
  if (mayBeReplaced && before.prescription?.parentId && isSameMedicine) {
    setCustomerOf(before)
    return showToast(`Toujours pour ${name}`, { detail: 'Le renouvellement continue avec cet article.' })
  }
  const keep = () => {
    if (useCart.getState().key === key && !useIsPaying.getState()) setCustomerOf(before)
  }
  showToast(`Toujours pour ${name} ?`, {
    detail: "Le client a été retiré avec l'article.",
    actionLabel: 'Oui',
    action: keep,
  })
}

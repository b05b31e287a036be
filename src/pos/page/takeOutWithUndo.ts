import { takeOut, useCart } from '../../cart/page/useCart'
import { formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { showChangingToast, showToast } from '../../ui/showToast'

/**
 * Takes something out of the cart at once, and offers to put it back as long as the sale goes on. An emptied cart comes
 * back until the next one has an article.
 */
export function takeOutWithUndo(remove: () => void, message: string, detail: string): void {
  const before = useCart.getState()
  const putBack = takeOut(remove)
  const after = useCart.getState()
  const isEmptied = after.key !== before.key
  const text = isEmptied ? `${detail}. Une nouvelle vente commence.` : detail
  const undo = () =>
    putBack() || showToast('Trop tard pour annuler', { detail: 'Le paiement est en cours.', tone: 'warn' })
  const changeToast = showChangingToast(message, { detail: text, actionLabel: 'Annuler', action: undo })

  const stopWatching = useCart.subscribe(cart => {
    if (cart.key === after.key && !(isEmptied && cart.items.length > 0)) return
    stopWatching()
    changeToast({ actionLabel: undefined })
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

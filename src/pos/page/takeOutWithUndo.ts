import { takeOut, useCart } from '../../cart/page/useCart'
import { formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { showChangingToast, showToast } from '../../ui/showToast'

/**
 * Takes something out of the cart at once, and offers to put it back as long as the sale goes on. An emptied cart comes
 * back until the next one has an article.
 */
export function takeOutWithUndo(remove: () => void, message: string, detail: string): void {
  const { key } = useCart.getState()
  const putBack = takeOut(remove)
  const after = useCart.getState()
  const isEmptied = after.key !== key
  const text = isEmptied ? `${detail}. Une nouvelle vente commence.` : detail
  const undo = () =>
    putBack() || showToast('Trop tard pour annuler', { detail: 'Le paiement est en cours.', tone: 'warn' })
  const changeToast = showChangingToast(message, { detail: text, actionLabel: 'Annuler', action: undo })

  const stopWatching = useCart.subscribe(cart => {
    if (cart.key === after.key && !(isEmptied && cart.items.length > 0)) return
    stopWatching()
    changeToast({ actionLabel: undefined })
  })
  if (isEmptied) sayPaid()

  async function sayPaid() {
    const paid = await host.monnaie.paidFor(key).catch(() => 0)
    if (paid > 0) changeToast({ detail: `${text} Déjà payé par Olvex Monnaie : ${formatMoney(paid)}.`, tone: 'warn' })
  }
}

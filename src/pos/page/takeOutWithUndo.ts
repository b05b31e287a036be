import { takeOut } from '../../cart/page/useCart'
import { useIsPaying } from '../../cart/page/useIsPaying'
import { showToast } from '../../ui/showToast'

/** Takes something out of the cart at once, and offers to put it back. */
export function takeOutWithUndo(remove: () => void, message: string, detail: string): void {
  const putBack = takeOut(remove)
  const undo = () => {
    if (putBack()) return
    const detail = useIsPaying.getState() ? 'Le paiement est en cours.' : 'La vente a été payée ou mise de côté.'
    showToast('Trop tard pour annuler', { detail, tone: 'warn' })
  }
  showToast(message, { detail, actionLabel: 'Annuler', action: undo })
}

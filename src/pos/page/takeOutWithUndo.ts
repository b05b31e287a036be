import { takeOut } from '../../cart/page/useCart'
import { showToast } from '../../ui/showToast'

/** Takes something out of the cart at once, and offers to put it back. */
export function takeOutWithUndo(remove: () => void, message: string, detail: string): void {
  const putBack = takeOut(remove)
  const undo = () => {
    if (!putBack())
      showToast('Trop tard pour annuler', { detail: 'La vente a été payée ou mise de côté.', tone: 'warn' })
  }
  showToast(message, { detail, actionLabel: 'Annuler', action: undo })
}

import { useAuth } from '../../auth/page/useAuth'
import { formatMoney } from '../../common/format'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { amountPaid, type CheckoutDialogState, creditNoteUsed, remaining } from '../CheckoutDialogState'

/**
 * A key too many must not give the goods away, nor a figure too few: only the button says that the rest becomes a debt.
 * While nothing has been paid, it is asked as well.
 */
export async function confirmCredit(state: CheckoutDialogState, byKey: boolean): Promise<boolean> {
  const credit = remaining(state)
  const paid = amountPaid(state)
  const note = creditNoteUsed(state)
  if (paid > 0 ? !byKey || credit <= 0 : credit <= 0 && note === 0) return true
  // Whoever lacks the right needs a manager, who reads the same on the way.
  if (credit > 0 && !useAuth.getState().permissions.allows('pos.credit_sale')) return true
  const name = state.cart.customerName
  const parts = [
    paid > 0 ? `Encaissé : ${formatMoney(paid)}.` : 'Rien n’a été encaissé.',
    note > 0 && `L’avoir du client règle ${formatMoney(note)}.`,
    credit > 0 && `Crédit de ${formatMoney(credit)} pour ${name}.`,
  ]
  const title = paid > 0 ? 'Vendre le reste à crédit ?' : 'Tout vendre à crédit ?'
  return showConfirmDialog({
    title: credit > 0 ? title : 'Tout régler par l’avoir ?',
    message: parts.filter(Boolean).join(' '),
    confirm: credit > 0 ? 'Valider avec crédit' : 'Valider avec l’avoir',
    danger: true,
    'data-testid': 'confirm-credit',
  })
}

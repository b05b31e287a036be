import { useAuth } from '../../auth/page/useAuth'
import { formatMoney } from '../../common/format'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { amountPaid, type CheckoutDialogState, remaining } from '../CheckoutDialogState'

/**
 * A key too many must not give the goods away, nor a figure too few: only the button says that the rest becomes a debt.
 * While nothing has been paid, it is asked as well.
 */
export async function confirmCredit(state: CheckoutDialogState, byKey: boolean): Promise<boolean> {
  const credit = remaining(state)
  const paid = amountPaid(state)
  // Whoever lacks the right needs a manager, who reads the same on the way.
  const isAskedAnyway = !useAuth.getState().permissions.allows('pos.credit_sale')
  if ((paid > 0 && !byKey) || credit <= 0 || isAskedAnyway) return true
  const received = paid > 0 ? `Encaissé : ${formatMoney(paid)}.` : 'Rien n’a été encaissé.'
  return showConfirmDialog({
    title: paid > 0 ? 'Vendre le reste à crédit ?' : 'Tout vendre à crédit ?',
    message: `${received} Crédit de ${formatMoney(credit)} pour ${state.cart.customerName}.`,
    confirm: 'Valider avec crédit',
    danger: true,
    'data-testid': 'confirm-credit',
  })
}

import { useAuth } from '../../auth/page/useAuth'
import { formatMoney } from '../../common/format'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { type CheckoutDialogState, remaining } from '../CheckoutDialogState'

/** A key too many must not give the goods away: while nothing has been paid, all on credit is asked first. */
export async function confirmCredit(state: CheckoutDialogState): Promise<boolean> {
  const credit = remaining(state)
  // Whoever lacks the right needs a manager, who reads the same on the way.
  const isAskedAnyway = !useAuth.getState().permissions.allows('pos.credit_sale')
  if (state.amounts.size > 0 || credit <= 0 || isAskedAnyway) return true
  return showConfirmDialog({
    title: 'Tout vendre à crédit ?',
    message: `Rien n’a été encaissé. Crédit de ${formatMoney(credit)} pour ${state.cart.customerName}.`,
    confirm: 'Valider avec crédit',
    danger: true,
    'data-testid': 'confirm-credit',
  })
}

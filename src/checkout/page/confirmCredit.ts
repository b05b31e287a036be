import { useAuth } from '../../auth/page/useAuth'
import { formatMoney } from '../../common/format'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { amountPaid, type CheckoutDialogState, remaining } from '../CheckoutDialogState'

const creditTitles = { rest: 'Vendre le reste à crédit ?', all: 'Tout vendre à crédit ?' }
const creditNoteTitles = { rest: 'Régler le reste par l’avoir ?', all: 'Tout régler par l’avoir ?' }

/**
 * A key too many must not give the goods away, nor a figure too few: only the button says that the rest becomes a debt.
 * While nothing has been paid, it is asked as well.
 */
export async function confirmCredit(state: CheckoutDialogState, creditNote: number, byKey: boolean): Promise<boolean> {
  const left = remaining(state)
  const paid = amountPaid(state)
  if ((paid > 0 && !byKey) || left <= 0) return true
  const note = Math.min(left, creditNote)
  const credit = left - note
  // Whoever lacks the right needs a manager, who reads the same on the way.
  if (credit > 0 && !useAuth.getState().permissions.allows('pos.credit_sale')) return true
  const name = state.cart.customerName
  const parts = [
    paid > 0 ? `Encaissé : ${formatMoney(paid)}.` : 'Rien n’a été encaissé.',
    note > 0 && `L’avoir du client règle ${formatMoney(note)}.`,
    credit > 0 && `Crédit de ${formatMoney(credit)} pour ${name}.`,
  ]
  const titles = credit > 0 ? creditTitles : creditNoteTitles
  return showConfirmDialog({
    title: paid > 0 ? titles.rest : titles.all,
    message: parts.filter(Boolean).join(' '),
    confirm: credit > 0 ? 'Valider avec crédit' : 'Valider avec l’avoir',
    danger: true,
    'data-testid': 'confirm-credit',
  })
}

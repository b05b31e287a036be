import { formatMoney } from '../../common/format'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { amountPaid, amountToCollect, type CheckoutDialogState, changeDue } from '../CheckoutDialogState'

/** Nobody hands over two of the largest notes too many: a finger has slipped, or one sum was typed behind another. */
const mostChange = 20_000

export async function confirmChange(state: CheckoutDialogState): Promise<boolean> {
  const change = changeDue(state)
  if (change < mostChange) return true
  return showConfirmDialog({
    title: 'Rendre autant de monnaie ?',
    message: `Encaissé : ${formatMoney(amountPaid(state))} pour ${formatMoney(amountToCollect(state))}.\nÀ rendre : ${formatMoney(change)}.`,
    confirm: 'Valider quand même',
    danger: true,
    'data-testid': 'confirm-change',
  })
}

import { requirePermission } from '../../auth/page/authorisePermission'
import { formatMoney } from '../../common/format'
import type { Payment } from '../../data/db/tables'
import { startRecording } from '../../link/page/host'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'

/** Takes back what was paid of a debt: it was another customer's, or another amount. */
export async function revokePayment({ id, saleId, amount }: Payment, customerName = 'Client comptoir'): Promise<void> {
  const recording = startRecording()
  const isSure = await showConfirmDialog({
    title: 'Annuler ce paiement ?',
    message: `${customerName} devra de nouveau ${formatMoney(amount)}, et la caisse ne les attendra plus.`,
    confirm: 'Annuler le paiement',
    danger: true,
  })
  const action = `Annuler un paiement de ${formatMoney(amount)} (${customerName})`
  if (!isSure || !(await requirePermission('sales.cancel', action, recording.key))) return
  await recording.credits.revokePayment(saleId, id)
  showAppSnack(`Paiement de ${formatMoney(amount)} annulé`)
}

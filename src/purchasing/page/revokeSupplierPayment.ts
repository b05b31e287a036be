/*
 * Has the user confirm, revokes the payment through the recording, then reports it in a snack.
 * Leaving the dialog ends it before anything is revoked.
 */
import { formatMoney } from '../../common/format'
import type { Supplier, SupplierPayment } from '../../data/db/tables'
import { startRecording } from '../../link/page/host'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { whereCashIs } from './whereCashIs'

/** Takes back what was paid to a supplier: it was another one, or another amount. */
export async function revokeSupplierPayment({ id, amount }: SupplierPayment, supplier: Supplier): Promise<void> {
  const recording = startRecording()
  const isSure = await showConfirmDialog({
    title: 'Annuler ce paiement ?',
    message: `${formatMoney(amount)} ne seront plus comptés comme payés à ${supplier.name}. Enregistrez ensuite ce qui a vraiment été payé.`,
    confirm: 'Annuler le paiement',
    danger: true,
    'data-testid': 'revoke',
  })
  if (!isSure) return
  const cash = await recording.supplierPaymentRevocations.revoke(supplier.id, id)
  // The revocation may give back cash details. Without them the second text is falsy and filtered
  // out; with them the snack has two lines and stays for 10 seconds, for there is more to read.
  const texts = [`Paiement de ${formatMoney(amount)} annulé`, cash && whereCashIs(cash, 'le bon paiement')]
  showAppSnack(texts.filter(Boolean).join('\n'), { seconds: cash ? 10 : undefined })
}

/*
 * Asks for confirmation, then for permission, and only then revokes a payment on a credit and says
 * so in a snack. The dialog tells what becomes of the money, and the first case that holds wins:
 * isCounted, then drawerOf, then signedAs, then a general sentence.
 */
import { requirePermission } from '../../auth/page/authorisePermission'
import type { RevocablePayment } from '../../checkout/host/SaleRepository'
import { formatMoney } from '../../common/format'
import { startRecording } from '../../link/page/host'
import { showAppSnack } from '../../ui/showAppSnack'
import { showConfirmDialog } from '../../ui/showConfirmDialog'

/** Takes back what was paid of a debt: it was another customer's, or another amount. */
export async function revokePayment(
  { payment: { id, saleId, amount }, isCounted, drawerOf, signedAs }: RevocablePayment,
  customerName = 'Client comptoir',
): Promise<void> {
  // Started before the dialog: the permission request gets its key, and the revocation goes
  // through the same recording.
  const recording = startRecording()
  const isSure = await showConfirmDialog({
    title: 'Annuler ce paiement ?',
    message: `${customerName} devra de nouveau ${formatMoney(amount)}, et ${
      isCounted
        ? 'ils sortent de votre caisse, car celle qui les a encaissés est déjà comptée. Encaissez-les aussitôt sur le bon crédit.'
        : drawerOf
          ? `la caisse où ils sont (${drawerOf}) ne les attendra plus. Rendez-les depuis cette caisse, ou encaissez-y le bon crédit.`
          : signedAs
            ? `la caisse qui les a encaissés (${signedAs}) est déjà fermée : la vôtre, si elle est ouverte, les déduit dans son rapport.`
            : 'la caisse ne les attendra plus.'
    }`,
    confirm: 'Annuler le paiement',
    danger: true,
  })
  const action = `Annuler un paiement de ${formatMoney(amount)} (${customerName})`
  // Declining the dialog skips the permission request; either refusal ends here with nothing
  // revoked.
  if (!isSure || !(await requirePermission('sales.cancel', action, recording.key))) return
  // Awaited before the snack, so a failure reaches the caller and no success is announced.
  await recording.credits.revokePayment(saleId, id)
  showAppSnack(`Paiement de ${formatMoney(amount)} annulé`)
}

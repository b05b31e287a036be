import { formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { showConfirmDialog } from '../../ui/showConfirmDialog'

/** Asks before a till session pays out more than its drawer holds; without a session nothing is taken. */
export async function mayTakeFromTill(registerId: number | null, amount: number): Promise<boolean> {
  if (registerId === null || amount <= 0) return true
  const { expectedCash } = await host.till.sessionReport(registerId)
  if (amount <= expectedCash) return true
  return showConfirmDialog({
    title: "La caisse ne contient pas autant d'argent",
    message: `Espèces attendues dans le tiroir : ${formatMoney(expectedCash)}. Ce paiement en sort ${formatMoney(amount)}.\n\nSi l'argent vient d'ailleurs, annulez et décochez « Payé avec l'argent de la caisse ».`,
    confirm: 'Sortir de la caisse quand même',
    danger: true,
  })
}

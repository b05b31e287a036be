/*
 * Takes a recorded delivery back in three steps: it reads which articles were corrected since,
 * shows what the cancellation changes, and cancels only on a clear yes. The warning is put
 * together from the purchase, its payments and the current stock, and leaves out what doesn't
 * apply. A last message confirms it and, where cash is concerned, says where that is.
 */
import { productOnSale } from '../../catalog/page/useCatalogue'
import { formatMoney } from '../../common/format'
import { host, type Recording } from '../../link/page/host'
import { showAppSnack } from '../../ui/showAppSnack'
import { showChoiceDialog } from '../../ui/showChoiceDialog'
import type { PurchaseDetails } from '../host/PurchasingRepository'
import { paidAtOnce } from '../Reception'
import { whereCashIs } from './whereCashIs'

/** Takes a delivery back that was entered wrongly, once the user has read what that changes. */
export async function cancelReception(details: PurchaseDetails, recording: Recording): Promise<void> {
  const { id, reference } = details.purchase
  const corrected = await host.receptionCancellations.correctedSince(id)
  const isSure = await showChoiceDialog(
    `Annuler la réception ${reference} ?`,
    [
      { label: 'Retour', variant: 'ghost' },
      { label: 'Annuler la réception', variant: 'danger', answer: true, 'data-testid': 'purchase-cancel-ok' },
    ],
    consequences(details, corrected),
  )
  // The back button carries no answer, so anything but the confirmed choice ends here, before a
  // change is recorded.
  if (!isSure) return
  const cash = await recording.receptionCancellations.cancel(id)
  // The note on cash is a second line to read, so the message then stays for ten seconds.
  showAppSnack(
    [`Réception ${reference} annulée`, cash && whereCashIs(cash, 'la bonne réception')].filter(Boolean).join('\n'),
    {
      seconds: cash ? 10 : undefined,
    },
  )
}

function consequences({ purchase, supplier, items, payments }: PurchaseDetails, corrected: string[]): string {
  const name = supplier?.name ?? 'Achat comptant'
  // Zero when nothing was paid on entry, which also drops its paragraph.
  const entered = paidAtOnce(purchase, payments)?.amount ?? 0
  // With 800 paid in all and 500 of it on entry, 300 were paid since and stay as credit.
  const since = purchase.amountPaid - entered
  // Twelve received and nine in stock would leave minus three. An article that isn't found on sale
  // counts as fully there, and corrected ones are left to their own paragraph, as their stock says
  // nothing about sales.
  const sold = items.filter(
    ({ productId, productName, quantity }) =>
      !corrected.includes(productName) && (productOnSale(productId)?.stockQuantity ?? quantity) < quantity,
  )
  // An article may stand on several lines, but is named once.
  const soldNames = [...new Set(sold.map(({ productName }) => productName))].join(', ')
  const texts = [
    `${name}, ${formatMoney(purchase.total)} : les articles ressortent du stock, et rien n'est plus dû pour cette réception. Pour une erreur de saisie, choisissez plutôt « Corriger ».`,
    entered > 0 &&
      `Les ${formatMoney(entered)} payés en la saisissant sont annulés aussi : indiquez ce qui a été payé avec la bonne réception.`,
    since > 0 && `Les ${formatMoney(since)} payés depuis restent à votre crédit chez ${name}.`,
    soldNames && `Déjà vendu en partie : ${soldNames}. Le stock passe sous zéro jusqu'à la bonne saisie.`,
    corrected.length > 0 &&
      `Compté ou corrigé depuis cette réception : ${corrected.join(', ')}. Vérifiez ce stock après la bonne saisie.`,
  ]
  return texts.filter(Boolean).join('\n\n')
}

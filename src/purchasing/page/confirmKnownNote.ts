/*
 * Compares the number of a delivery note with those of the same supplier's earlier receptions, and
 * asks only if one matches. Numbers are reduced to letters and figures on both sides, so spacing
 * and punctuation don't hide a match.
 */
import { foldSearchText } from '../../common/foldSearchText'
import { formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import type { PurchaseWithSupplier } from '../host/PurchasingRepository'
import type { Reception } from '../Reception'

/** Asks before the goods of one delivery note are taken in twice. */
export async function confirmKnownNote(
  { supplierId, invoiceNumber }: Reception,
  correctedId?: number,
): Promise<boolean> {
  const number = lettersAndFigures(invoiceNumber)
  // Without a supplier there is no list to compare with, and a number such as "--" is reduced to
  // nothing.
  if (supplierId === null || !number) return true
  const received = await host.purchases.listPurchases(supplierId)
  // A correction would otherwise match itself, and a cancelled reception no longer holds the
  // goods. A missing number becomes empty text, which can't match, as an empty number has returned
  // above.
  const isKnown = ({ purchase: { id, invoiceNumber, paymentStatus } }: PurchaseWithSupplier) =>
    id !== correctedId && paymentStatus !== 'cancelled' && lettersAndFigures(invoiceNumber ?? '') === number
  const known = received.find(isKnown)?.purchase
  if (!known) return true
  return showConfirmDialog({
    title: 'Bon de livraison déjà enregistré',
    message: `Ce fournisseur a déjà une réception avec le n° ${known.invoiceNumber} : ${known.reference} du ${formatDateTime(known.createdAt)}. Ce sont peut-être ces mêmes articles.`,
    confirm: 'Enregistrer quand même',
    danger: true,
  })
}

/** "BL-7782" is also written "bl 7782". */
const lettersAndFigures = (number: string) => foldSearchText(number).replace(/[^a-z\d]/g, '')

import { formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { plainName } from '../../stock/isCalled'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import type { Reception } from '../Reception'

/** Asks before the goods of one delivery note are taken in twice: a reception can't be taken back. */
export async function confirmKnownNote({ supplierId, invoiceNumber }: Reception): Promise<boolean> {
  const number = plainName(invoiceNumber)
  if (supplierId === null || !number) return true
  const received = await host.purchases.listPurchases(supplierId)
  const known = received.find(({ purchase }) => plainName(purchase.invoiceNumber ?? '') === number)?.purchase
  if (!known) return true
  return showConfirmDialog({
    title: 'Bon de livraison déjà enregistré',
    message: `Ce fournisseur a déjà une réception avec le n° ${known.invoiceNumber} : ${known.reference} du ${formatDateTime(known.createdAt)}. Ce sont peut-être ces mêmes articles.`,
    confirm: 'Enregistrer quand même',
    danger: true,
  })
}

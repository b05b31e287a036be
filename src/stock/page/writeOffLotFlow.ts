import { requirePermission } from '../../auth/page/authorisePermission'
import { formatQuantity } from '../../common/format'
import type { ProductBatch } from '../../data/db/tables'
import { host, startRecording } from '../../link/page/host'
import { showConfirmDialog } from '../../ui/showConfirmDialog'
import { showToast } from '../../ui/showToast'

type Lot = Pick<ProductBatch, 'id' | 'productId' | 'quantity' | 'batchNumber'>

/** Takes a whole lot out of the stock, once the user is sure and somebody answers for it. True when that is done. */
export async function writeOffLotFlow(lot: Lot, productName?: string): Promise<boolean> {
  const bundle = await host.catalogue.loadProductBundle(lot.productId)
  if (bundle?.pharmacy.medicine?.prescriptionList === 'narcotic') {
    showToast('Stupéfiant', { detail: 'Enregistrez la destruction dans le registre des stupéfiants.', tone: 'warn' })
    return false
  }
  if (!(await confirmLotWriteOff(lot, productName))) return false
  const recording = startRecording()
  if (!(await requirePermission('stock.adjust', 'Retirer un lot du stock', recording.key))) return false
  await recording.lots.writeOffLot(lot.id)
  return true
}

function confirmLotWriteOff({ quantity, batchNumber }: Lot, unit = 'unité(s)'): Promise<boolean> {
  const lot = batchNumber ? ` du lot ${batchNumber}` : ''
  return showConfirmDialog({
    title: 'Retirer ce lot du stock ?',
    message: `${formatQuantity(quantity)} ${unit}${lot} seront sortis du stock (perte enregistrée).`,
    confirm: 'Retirer du stock',
    danger: true,
    'data-testid': 'confirm-writeoff',
  })
}

import { formatMonth, formatQuantity } from '../common/format'
import type { SaleItemBatch } from '../data/db/tables'

/** What a sold line took from one lot: "2 du lot A12 (exp. 03/2027), 1 rendu". */
export function lotUseText({ batchId, batchNumber, expiryDate, quantity, returnedQuantity }: SaleItemBatch): string {
  const expiry = expiryDate ? ` (exp. ${formatMonth(expiryDate)})` : ''
  const source = batchId === 0 ? 'stock sans lot' : `lot ${batchNumber ?? 'sans numéro'}${expiry}`
  const returned = returnedQuantity > 0 ? `, ${formatQuantity(returnedQuantity)} rendu` : ''
  return `${formatQuantity(quantity)} du ${source}${returned}`
}

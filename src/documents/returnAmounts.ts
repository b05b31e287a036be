import { roundHalfAway } from '../common/roundHalfAway'
import type { Sale, SaleCoverageItem, SaleItem } from '../data/db/tables'

/** A line of a sale of which something can still come back. */
export interface ReturnableLine {
  item: SaleItem
  returnedQuantity: number
  returnableQuantity: number
}

/** What an insurer pays of a sale, line by line. */
export interface ReturnedCoverage {
  coverageId: number
  /** Why its goods can't come back any more. */
  refusal?: string
  items: SaleCoverageItem[]
}

/** How much comes back, by sale line. */
export type ReturnedQuantities = Map<number, number>

export interface ReturnComputation {
  subtotal: number
  taxAmount: number
  /** Only lowers what the customer still owes for the sale. */
  debtDeduction: number
  /** The insurer no longer pays it. */
  insurerShare: number
  /** Handed back, or credited to the customer. */
  refundAmount: number
}

type Discounted = Pick<Sale, 'subtotal' | 'taxAmount' | 'total'>

/** Goods come back at what was paid for them: a discount on the sale lowers each of its lines. */
function discountRatio({ subtotal, taxAmount, total }: Discounted): number {
  const gross = subtotal + taxAmount
  return gross > 0 && gross > total ? total / gross : 1
}

export function returnedLineAmounts(
  sale: Discounted,
  { unitPrice, taxRate }: Pick<SaleItem, 'unitPrice' | 'taxRate'>,
  quantity: number,
) {
  const ratio = discountRatio(sale)
  const subtotal = roundHalfAway(quantity * unitPrice * ratio)
  const taxAmount = roundHalfAway(((quantity * unitPrice * taxRate) / 100) * ratio)
  return { subtotal, taxAmount, total: subtotal + taxAmount }
}

export function computeReturnAmounts(
  sale: Discounted & Pick<Sale, 'dueAmount'>,
  lines: ReturnableLine[],
  quantities: ReturnedQuantities,
  coverages: ReturnedCoverage[],
): ReturnComputation {
  const amounts = lines.map(({ item }) => returnedLineAmounts(sale, item, quantities.get(item.id) ?? 0))
  const subtotal = amounts.reduce((sum, line) => sum + line.subtotal, 0)
  const taxAmount = amounts.reduce((sum, line) => sum + line.taxAmount, 0)
  const gross = subtotal + taxAmount
  const insured = coverages.flatMap(coverage => returnedShares(coverage, quantities))
  const insurerShare = Math.min(
    gross,
    insured.reduce((sum, { share }) => sum + share, 0),
  )
  const value = gross - insurerShare
  const dueAmount = Math.max(0, sale.dueAmount)
  const isLast = lines.every(({ item, returnableQuantity }) => (quantities.get(item.id) ?? 0) >= returnableQuantity)
  // Whoever has brought everything back owes nothing: the francs that rounding has left go with the last goods.
  const residue = isLast ? Math.max(0, dueAmount - value) : 0
  const debtDeduction = Math.min(value + residue, dueAmount)
  return {
    subtotal: subtotal + residue,
    taxAmount,
    debtDeduction,
    insurerShare,
    refundAmount: value + residue - debtDeduction,
  }
}

/** What the insurer no longer pays of each line; never more than is left of its part. */
export function returnedShares({ items }: ReturnedCoverage, quantities: ReturnedQuantities) {
  return items.flatMap(({ id, saleItemId, quantity, amount, returnedAmount }) => {
    const returned = quantities.get(saleItemId) ?? 0
    if (returned <= 0 || quantity <= 0) return []
    const share = Math.min(roundHalfAway((amount * returned) / quantity), amount - returnedAmount)
    return share > 0 ? { id, share, returnedAmount: returnedAmount + share } : []
  })
}

/** Why these goods can't come back; none when they can. */
export const returnRefusal = (coverages: ReturnedCoverage[], quantities: ReturnedQuantities) =>
  coverages.find(coverage => coverage.refusal && returnedShares(coverage, quantities).length > 0)?.refusal

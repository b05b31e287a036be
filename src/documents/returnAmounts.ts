import { lineDiscounts } from '../cart/PromotionRule'
import { amountTolerance, sum, totalOf } from '../common/amounts'
import { roundHalfAway } from '../common/roundHalfAway'
import type { Sale, SaleCoverageItem, SaleItem } from '../data/db/tables'
import type { ReturnTerms } from './host/ReturnRepository'

/** A line of a sale of which something can still come back. */
export interface ReturnableLine {
  item: SaleItem
  /** What the sale's discount took off all of it. */
  discount: number
  returnedQuantity: number
  returnableQuantity: number
}

/** What an insurer pays of a sale, line by line. */
export interface ReturnedCoverage {
  coverageId: number
  /** Why its goods can't come back any more. */
  refusal?: string
  items: SaleCoverageItem[]
  /** In percent. */
  rate: number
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

/** What the discount of a sale took off each of its lines, before tax; `promoted` is the promotion's part of it. */
export function saleLineDiscounts(
  { subtotal, taxAmount, total }: Pick<Sale, 'subtotal' | 'taxAmount' | 'total'>,
  items: Pick<SaleItem, 'id' | 'subtotal'>[],
  promoted: Map<number, number>,
): number[] {
  const rest = Math.max(0, subtotal + taxAmount - total - sum([...promoted.values()]))
  const subtotals = items.map(item => item.subtotal)
  const promotedLines = items.map(({ id }) => promoted.get(id) ?? 0)
  return lineDiscounts(subtotals, subtotal, rest, promotedLines)
}

/** Goods come back at what was paid for them, with the tax that was paid. */
export function returnedLineAmounts({ item, discount }: Pick<ReturnableLine, 'item' | 'discount'>, returned: number) {
  const { quantity, unitPrice, taxRate } = item
  const subtotal = roundHalfAway(returned * (unitPrice - discount / quantity))
  const taxAmount = roundHalfAway((returned * unitPrice * taxRate) / 100)
  return { subtotal, taxAmount, total: subtotal + taxAmount }
}

/** `ownPart` is what the customer's own part of the sale still comes to, whatever has come back before. */
export function computeReturnAmounts(
  sale: Pick<Sale, 'dueAmount'>,
  lines: ReturnableLine[],
  quantities: ReturnedQuantities,
  coverages: ReturnedCoverage[],
  ownPart: number,
): ReturnComputation {
  const amounts = lines.map(line => returnedLineAmounts(line, quantities.get(line.item.id) ?? 0))
  const taxAmount = amounts.reduce((sum, line) => sum + line.taxAmount, 0)
  const gross = amounts.reduce((sum, line) => sum + line.total, 0)
  const insured = returnedShares(coverages, quantities, lines).flat()
  const insurerShare = insured.reduce((sum, { share }) => sum + share, 0)
  const isLast = quantities.size > 0 && lines.every(line => isWhole(line, quantities))
  // Each piece is rounded by itself: nobody gets back more than their part, and with the last goods all of it.
  const value = isLast ? ownPart : Math.min(Math.max(0, gross - insurerShare), ownPart)
  const debtDeduction = Math.min(value, Math.max(0, sale.dueAmount))
  return {
    subtotal: value + insurerShare - taxAmount,
    taxAmount,
    debtDeduction,
    insurerShare,
    refundAmount: value - debtDeduction,
  }
}

/** Whether nothing of the line stays with the customer. */
const isWhole = ({ item, returnableQuantity }: ReturnableLine, quantities: ReturnedQuantities) =>
  (quantities.get(item.id) ?? 0) >= returnableQuantity

/**
 * What of a refund goes on the customer's credit note. The same way back, it does as far as one has paid: that isn't cash
 * one purchase later.
 */
export function creditedRefund(
  { type, refundMethod }: Pick<ReturnTerms, 'type' | 'refundMethod'>,
  refundAmount: number,
  paidByCreditNote: number,
): { type: ReturnTerms['type']; credited: number } {
  if (type === 'credit') return { type, credited: refundAmount }
  const credited = refundMethod === 'original' ? Math.min(refundAmount, paidByCreditNote) : 0
  const isAll = credited > 0 && refundAmount - credited < amountTolerance
  return isAll ? { type: 'credit', credited: refundAmount } : { type, credited }
}

/** What each insurer no longer pays, by line. */
export function returnedShares(coverages: ReturnedCoverage[], quantities: ReturnedQuantities, lines: ReturnableLine[]) {
  if (!coverages.some(isCapped)) return coverages.map(coverage => sharesByPiece(coverage, quantities, lines))
  const kept = keptShares(coverages, quantities, lines)
  return coverages.map(({ items }, place) => {
    let unpaid = sum(items.map(({ amount, returnedAmount }) => amount - returnedAmount)) - kept[place]!
    return items.flatMap(({ id, amount, returnedAmount }) => {
      const share = Math.min(unpaid, amount - returnedAmount)
      if (share <= 0) return []
      unpaid -= share
      return [{ id, share, returnedAmount: returnedAmount + share }]
    })
  })
}

const partsOf = ({ items, rate }: ReturnedCoverage) =>
  sum(items.map(({ baseAmount }) => roundHalfAway((baseAmount * rate) / 100)))

/** A ceiling has kept the insurer from paying as much as its rate says. */
const isCapped = (coverage: ReturnedCoverage) => partsOf(coverage) > totalOf(coverage.items) + amountTolerance

/**
 * What the customer keeps is covered up to the ceilings, as if nothing else had been sold: each insurer pays its rate of
 * what those before it leave.
 */
function keptShares(coverages: ReturnedCoverage[], quantities: ReturnedQuantities, lines: ReturnableLine[]): number[] {
  /** By sale line, what the insurers before have paid of all of it, and pay of what is kept. */
  const paid = new Map<number, { ofAll: number; ofKept: number }>()
  return coverages.map(coverage => {
    const { items, rate } = coverage
    const parts = items.map(({ saleItemId, quantity, baseAmount }) => {
      const { ofAll, ofKept } = paid.get(saleItemId) ?? { ofAll: 0, ofKept: 0 }
      const returnable = lines.find(({ item }) => item.id === saleItemId)?.returnableQuantity ?? 0
      const left = (returnable - (quantities.get(saleItemId) ?? 0)) / quantity
      return (Math.max(0, (baseAmount + ofAll) * left - ofKept) * rate) / 100
    })
    const all = sum(parts)
    const share = isCapped(coverage) ? Math.min(all, totalOf(items)) : all
    for (const [index, { saleItemId, amount }] of items.entries()) {
      const { ofAll, ofKept } = paid.get(saleItemId) ?? { ofAll: 0, ofKept: 0 }
      const part = all > 0 ? (parts[index]! * share) / all : 0
      paid.set(saleItemId, { ofAll: ofAll + amount, ofKept: ofKept + part })
    }
    return roundHalfAway(share)
  })
}

/** Never more than is left of the insurer's part, and all of it in the end. */
function sharesByPiece({ items }: ReturnedCoverage, quantities: ReturnedQuantities, lines: ReturnableLine[]) {
  return items.flatMap(({ id, saleItemId, quantity, amount, returnedAmount }) => {
    const line = lines.find(({ item }) => item.id === saleItemId)
    const returned = quantities.get(saleItemId) ?? 0
    if (!line || returned <= 0 || quantity <= 0) return []
    const left = amount - returnedAmount
    const share = isWhole(line, quantities) ? left : Math.min(roundHalfAway((amount * returned) / quantity), left)
    return share > 0 ? { id, share, returnedAmount: returnedAmount + share } : []
  })
}

/** Why these goods can't come back; none when they can. */
export function returnRefusal(coverages: ReturnedCoverage[], quantities: ReturnedQuantities, lines: ReturnableLine[]) {
  const shares = returnedShares(coverages, quantities, lines)
  const isTouched = (coverage: ReturnedCoverage, place: number) =>
    shares[place]!.length > 0 || sharesByPiece(coverage, quantities, lines).length > 0
  return coverages.find((coverage, place) => coverage.refusal && isTouched(coverage, place))?.refusal
}

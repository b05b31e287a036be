import { amountTolerance, totalOf } from '../common/amounts'
import { roundHalfAway } from '../common/roundHalfAway'
import type { ContractCoverage, CoverageContractInput, CoverageResult, CoveredItem } from './CoverageResult'

/** One line of the cart, as insurers see it. */
export interface CoverageLineInput {
  productId: number
  quantity: number
  /** With tax, before any discount of the cart. */
  amount: number
  isMedicine: boolean
  reimbursable: boolean
  /** Of one unit. */
  referencePrice: number | null
}

/** The cart as one contract finds it: what those before it have left. */
interface Uncovered {
  lines: CoverageLineInput[]
  /** By line. */
  rests: number[]
  total: number
}

/**
 * What each contract pays of a cart whose total, discounts taken off, is `total`. The first is the main one; each of
 * the others sees what those before it have left to the patient.
 */
export function computeCartCoverage(
  lines: CoverageLineInput[],
  contracts: CoverageContractInput[],
  excluded: Set<number>,
  total: number,
): CoverageResult {
  const uncovered: Uncovered = { lines, rests: discountedAmounts(lines, total), total }
  const coverages: ContractCoverage[] = []
  for (const [place, contract] of contracts.entries()) {
    const usesReferencePrice = place === 0 && contract.usesReferencePrice
    const candidates = coveredItems(uncovered, { ...contract, usesReferencePrice }, excluded)
    const ceiling = ceilingOf(contract)
    const items = capCoverage(candidates, Math.min(ceiling, uncovered.total))
    for (const { lineIndex, amount } of items) uncovered.rests[lineIndex]! -= amount
    uncovered.total -= totalOf(items)
    if (items.length > 0) coverages.push({ contract, items, capped: totalOf(candidates) > ceiling + amountTolerance })
  }
  return { total, contracts: coverages }
}

/** The discounts of the cart are shared among its lines by what they cost. */
function discountedAmounts(lines: CoverageLineInput[], total: number): number[] {
  const sum = totalOf(lines)
  const factor = sum > 0 && total < sum ? total / sum : 1
  return lines.map(({ amount }) => roundHalfAway(amount * factor))
}

function coveredItems({ lines, rests }: Uncovered, contract: CoverageContractInput, excluded: Set<number>) {
  return lines.flatMap((line, lineIndex): CoveredItem[] => {
    if (excluded.has(line.productId) || !isInScope(line, contract)) return []
    const rest = rests[lineIndex]!
    const reference = contract.usesReferencePrice ? line.referencePrice : null
    const base = reference === null ? rest : Math.min(rest, roundHalfAway(reference * line.quantity))
    const amount = roundHalfAway((base * contract.rate) / 100)
    return amount > 0 ? [{ lineIndex, base, amount }] : []
  })
}

function isInScope({ isMedicine, reimbursable }: CoverageLineInput, { scope }: CoverageContractInput): boolean {
  if (scope === 'reimbursable') return reimbursable
  return scope === 'all' || isMedicine
}

/** In whole francs; nothing when a ceiling has been used up. */
function ceilingOf({ saleCeiling, yearRemaining }: CoverageContractInput): number {
  const ceilings = [saleCeiling, yearRemaining].filter(ceiling => ceiling !== null)
  return Math.min(...ceilings.map(ceiling => Math.max(0, Math.floor(ceiling))))
}

/** Shares the limit among the items by what they are worth; the last one takes what the rounding leaves. */
function capCoverage(items: CoveredItem[], limit: number): CoveredItem[] {
  const sum = totalOf(items)
  if (sum <= limit) return items
  let remaining = limit
  return items.flatMap((item, index) => {
    const share = index === items.length - 1 ? remaining : Math.floor((item.amount * limit) / sum)
    const amount = Math.min(share, item.amount)
    remaining -= amount
    return amount > 0 ? [{ ...item, amount }] : []
  })
}

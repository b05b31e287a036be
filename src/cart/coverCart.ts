import { dutyFeeSku, quoteService } from '../catalog/houseArticles'
import type { CoverageResult } from '../customers/CoverageResult'
import { computeCartCoverage } from '../customers/computeCartCoverage'
import { contractInput, isUsable, type PatientContract } from '../customers/PatientContract'
import type { Medicine } from '../data/db/tables'
import {
  bestPromotion,
  type Cart,
  cartSubtotal,
  cartTotal,
  lineSubtotal,
  lineTotalWithTax,
  manualDiscount,
  patientOf,
  promotionDiscount,
  promotionItems,
} from './Cart'
import { lineDiscounts, promotionShares } from './PromotionRule'

type CoveredMedicine = Pick<Medicine, 'reimbursable' | 'referencePrice'>

/**
 * What insurers pay of the cart. `contracts` are all those of its patient, by rank; the ones chosen for this sale
 * count, unless they have expired since. None when the sale isn't insured.
 */
export function coverCart(
  cart: Cart,
  contracts: PatientContract[],
  medicineOf: (productId: number) => CoveredMedicine | null | undefined,
): CoverageResult | undefined {
  const { items, coverage, customerId } = cart
  const { id, name } = patientOf(cart)
  if (!coverage || id === undefined) return undefined
  const discounts = discountsOf(cart)
  const lines = items.map((line, index) => {
    const medicine = medicineOf(line.productId)
    return {
      productId: line.productId,
      quantity: line.quantity,
      amount: lineTotalWithTax(line) - discounts[index]!,
      isMedicine: Boolean(medicine),
      reimbursable: medicine?.reimbursable ?? false,
      referencePrice: medicine?.referencePrice ?? null,
    }
  })
  const chosen = contracts.filter(contract => isUsable(contract) && coverage.vouchers.has(contract.insurance.id))
  // The fee for a sale at night or on a holiday, and what a quote charges for services, is the patient's alone.
  const ownCosts = items.filter(({ sku }) => sku === dutyFeeSku || sku === quoteService.sku)
  const excluded = new Set([...coverage.excluded, ...ownCosts.map(({ productId }) => productId)])
  // Beside the name of another who pays, the contract says whose it is.
  const whose = id === customerId ? '' : ` (${name})`
  const inputs = chosen.map(contractInput).map(input => ({ ...input, label: input.label + whose }))
  return computeCartCoverage(lines, inputs, excluded, cartTotal(cart))
}

function discountsOf(cart: Cart): number[] {
  const rule = bestPromotion(cart)?.rule
  const promoted = rule ? promotionShares(rule, promotionItems(cart, rule.code), promotionDiscount(cart)) : []
  return lineDiscounts(cart.items.map(lineSubtotal), cartSubtotal(cart), manualDiscount(cart), promoted)
}

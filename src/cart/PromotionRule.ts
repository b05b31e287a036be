import { roundHalfAway } from '../common/roundHalfAway'
import type { Promotion } from '../data/db/tables'

/** A promotion as the cart sees it: whether it is active has been decided before. */
export interface PromotionRule
  extends Pick<
    Promotion,
    'id' | 'name' | 'type' | 'value' | 'minPurchase' | 'maxDiscount' | 'appliesTo' | 'categoryId' | 'productId'
  > {
  /** Trimmed, in capitals. */
  code: string | null
}

/** What a promotion sees of a line. */
export interface PromotionItem {
  productId: number
  categoryId: number | null
  subtotal: number
}

export function promotionRule(row: Promotion): PromotionRule {
  const { id, name, type, value, minPurchase, maxDiscount, appliesTo, categoryId, productId } = row
  const code = row.code?.trim().toUpperCase() || null
  return { id, name, code, type, value, minPurchase, maxDiscount, appliesTo, categoryId, productId }
}

export const sumLineSubtotals = (items: PromotionItem[]) => items.reduce((sum, { subtotal }) => sum + subtotal, 0)

/** What the promotion is reckoned on. A category promotion without a category is for products that have none. */
export function eligibleBase(rule: PromotionRule, items: PromotionItem[]): number {
  if (rule.appliesTo === 'category') return sumLineSubtotals(items.filter(item => item.categoryId === rule.categoryId))
  if (rule.appliesTo === 'product') return sumLineSubtotals(items.filter(item => item.productId === rule.productId))
  return sumLineSubtotals(items)
}

/** What the promotion is worth for these lines, in whole francs; 0 when it doesn't apply. */
export function discountFor(rule: PromotionRule, items: PromotionItem[]): number {
  const { type, value, minPurchase, maxDiscount } = rule
  if (value <= 0 || minPurchase > sumLineSubtotals(items)) return 0
  const base = eligibleBase(rule, items)
  const amount = type === 'percentage' ? (base * value) / 100 : value
  return roundHalfAway(Math.min(amount, maxDiscount && maxDiscount > 0 ? maxDiscount : amount, base))
}

/** What a promotion that is worth this much takes off each line: nothing off those that it isn't for. */
export function promotionShares(rule: PromotionRule, items: PromotionItem[], value: number): number[] {
  const base = eligibleBase(rule, items)
  return items.map(item => (base > 0 ? (eligibleBase(rule, [item]) * value) / base : 0))
}

/**
 * What all discounts take off each line, before tax: a promotion those that it is for, the rest all alike. Insurers pay by
 * it, and goods come back by it.
 */
export function lineDiscounts(subtotals: number[], subtotal: number, rest: number, promoted: number[]): number[] {
  const ofAll = subtotal > 0 ? rest / subtotal : 0
  return subtotals.map((line, index) => line * ofAll + (promoted[index] ?? 0))
}

/*
 * Says in French why a typed promotion code gives nothing, going from unknown code to minimum
 * purchase to lines concerned.
 */
import { formatMoney } from '../common/format'
import { eligibleBase, type PromotionItem, type PromotionRule, sumLineSubtotals } from './PromotionRule'

/** Why the code does nothing for these lines; none when it does. */
export function validatePromoCode(rules: PromotionRule[], items: PromotionItem[], code: string): string | undefined {
  // Only the typed code is put in capitals, so a rule's own code must be stored that way.
  const rule = rules.find(rule => rule.code === code.trim().toUpperCase())
  if (!rule) return 'Code inconnu, ou promotion terminée'
  if (rule.minPurchase > sumLineSubtotals(items))
    return `Ce code demande au moins ${formatMoney(rule.minPurchase)} d’achat`
  if (eligibleBase(rule, items) > 0) return undefined
  return `Ce code concerne ${rule.appliesTo === 'product' ? 'un produit absent' : 'une catégorie absente'} du panier`
}

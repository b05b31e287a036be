/*
 * Adds the code in brackets after the name, unless it's empty.
 */
import type { PromotionRule } from './PromotionRule'

export const promotionLabel = ({ name, code }: PromotionRule) => (code ? `${name} (${code})` : name)

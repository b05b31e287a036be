import { amountFieldText, parseAmountText, readAmountField } from '../../common/fieldFormat'
import type { Promotion } from '../../data/db/tables'
import { differing, type Faults } from '../../ui/useForm'
import type { PromotionDraft } from '../host/PromotionRepository'

/** What the editor of a promotion holds: texts as they are typed. */
interface PromotionForm extends Pick<Promotion, 'name' | 'type' | 'appliesTo' | 'categoryId' | 'productId'> {
  code: string
  value: string
  minPurchase: string
  maxDiscount: string
  usageLimit: string
  startDate?: Date
  endDate?: Date
}

export const newPromotionForm: PromotionForm = {
  name: '',
  code: '',
  type: 'percentage',
  value: '',
  appliesTo: 'all',
  categoryId: null,
  productId: null,
  minPurchase: '0',
  maxDiscount: '',
  usageLimit: '',
}

export function openedPromotionForm(promotion: Promotion): PromotionForm {
  const { name, type, appliesTo, categoryId, productId, startDate, endDate } = promotion
  const text = (amount: number | null) => (amount === null ? '' : amountFieldText(amount))
  return {
    name,
    type,
    appliesTo,
    categoryId,
    productId,
    code: promotion.code ?? '',
    value: text(promotion.value),
    minPurchase: text(promotion.minPurchase),
    maxDiscount: text(promotion.maxDiscount),
    usageLimit: text(promotion.usageLimit),
    startDate: startDate ?? undefined,
    endDate: endDate ?? undefined,
  }
}

/** What was typed and can't be read must not be taken for nothing: that would be a promotion without a limit. */
export function promotionFaults(form: PromotionForm): Faults<PromotionForm> {
  const faults: Faults<PromotionForm> = {}
  if (!form.name.trim()) faults.name = 'Requis'
  if (!form.value.trim()) faults.value = 'Requis'
  for (const field of ['value', 'minPurchase', 'maxDiscount', 'usageLimit'] as const) {
    if (isUnreadable(form[field])) faults[field] = 'Nombre invalide'
  }
  return faults
}

const isUnreadable = (text: string) => text.trim() !== '' && parseAmountText(text) === null

/** A promotion is for one thing: everything, a category or a product. */
export function promotionDraft(form: PromotionForm): PromotionDraft {
  const { type, appliesTo, categoryId, productId, startDate, endDate } = form
  const limit = (text: string) => (text.trim() ? readAmountField(text) : null)
  return {
    name: form.name.trim(),
    code: form.code.trim().toUpperCase() || null,
    type,
    value: readAmountField(form.value),
    minPurchase: readAmountField(form.minPurchase),
    maxDiscount: limit(form.maxDiscount),
    usageLimit: limit(form.usageLimit),
    appliesTo,
    categoryId: appliesTo === 'category' ? categoryId : null,
    productId: appliesTo === 'product' ? productId : null,
    startDate: startDate ?? null,
    endDate: endDate ?? null,
  }
}

/** Only what the user has changed is written: the rest may have changed elsewhere meanwhile. */
export function promotionChanges(form: PromotionForm, edited: Promotion): Partial<PromotionDraft> {
  const opened = promotionDraft(openedPromotionForm(edited))
  return differing(promotionDraft(form), opened, ['type', 'value'], ['appliesTo', 'categoryId', 'productId'])
}

/*
 * Follows a promotion from typed texts to a draft, into a stored record and back into the form, to
 * see that an edit writes just what was changed, and that unreadable numbers are reported.
 */
import { expect, test } from 'vitest'
import {
  newPromotionForm,
  openedPromotionForm,
  promotionChanges,
  promotionDraft,
  promotionFaults,
} from './promotionForm'

test('an edited promotion loses only what was emptied', () => {
  const form = { ...newPromotionForm, name: ' Rentrée ', code: ' rentree10 ', value: '12,5', maxDiscount: '1 500' }
  // Category 3 is left over from an earlier choice; the draft drops it because the promotion is
  // for a product.
  const draft = promotionDraft({ ...form, appliesTo: 'product', productId: 7, categoryId: 3 })
  expect(draft).toMatchObject({ name: 'Rentrée', code: 'RENTREE10', value: 12.5, maxDiscount: 1500, usageLimit: null })
  expect(draft).toMatchObject({ appliesTo: 'product', productId: 7, categoryId: null })
  const stored = { ...draft, id: 1, usageCount: 0, isActive: true, promotionCreatedBy: 1 }
  const promotion = { ...stored, createdAt: new Date(), updatedAt: null }
  const reopened = openedPromotionForm(promotion)
  // Reopening must lose nothing, or an untouched field would be written as a change.
  expect(promotionDraft(reopened)).toEqual(draft)
  const changed = (edit: Partial<typeof reopened>) => promotionChanges({ ...reopened, ...edit }, promotion)
  expect(changed({})).toEqual({})
  // An emptied limit becomes null, not 0.
  expect(changed({ code: ' ', maxDiscount: '' })).toEqual({ code: null, maxDiscount: null })
  // Type and value are written together, since a number means nothing without its type.
  expect(changed({ value: '15' })).toEqual({ type: 'percentage', value: 15 })
  expect(changed({ appliesTo: 'all' })).toEqual({ appliesTo: 'all', categoryId: null, productId: null })
})

// Empty limits are no fault, and "0,0" passes because it can be read.
test.each([
  [{}, { name: 'Requis', value: 'Requis' }],
  [
    { name: 'x', value: '0,0', maxDiscount: '1,2,3', usageLimit: '.' },
    { maxDiscount: 'Nombre invalide', usageLimit: 'Nombre invalide' },
  ],
])('%j lacks %j', (form, faults) => expect(promotionFaults({ ...newPromotionForm, ...form })).toEqual(faults))

/*
 * Runs the promotion calls on a test database as user 1: first saving, partial changes and
 * clashing codes, then what the till gets and how the rest is counted. Promotions are referred to
 * by ids that follow the order of the `create` calls, so a call put in between shifts what the
 * later lines act on.
 */
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { testDatabase } from '../../data/db/testDatabase'
import { PromotionCalls } from './PromotionCalls'
import { type PromotionDraft, PromotionRepository } from './PromotionRepository'

/**
 * Ten percent off everything, without dates or limits, so that a test names only what matters to
 * it.
 */
const draft = (values: Partial<PromotionDraft> = {}): PromotionDraft => ({
  name: 'Rentrée',
  code: null,
  type: 'percentage',
  value: 10,
  minPurchase: 0,
  maxDiscount: null,
  appliesTo: 'all',
  categoryId: null,
  productId: null,
  startDate: null,
  endDate: null,
  usageLimit: null,
  ...values,
})
/**
 * Negative hours lie in the past.
 */
const hoursFromNow = (hours: number) => new Date(Date.now() + hours * 3600_000)

test('a promotion is kept as it was last saved, and its code is its own', () =>
  actingAs(1, () => {
    const db = testDatabase()
    const calls = new PromotionCalls(db)
    calls.create(draft({ code: 'A', maxDiscount: 500 }))
    calls.create(draft({ name: 'Noël', code: 'B', productId: 7, appliesTo: 'product' }))
    // A null clears a field, while one left out stays: promotion 1 loses its code and its cap but
    // keeps its value of 10.
    calls.update(1, { code: null, maxDiscount: null })
    // Saving a promotion with the code it already has is no clash.
    calls.update(2, { name: 'Rentrée', code: 'B' })
    calls.update(2, { value: 15 })
    expect(() => calls.create(draft({ value: -5 }))).toThrow('Montant invalide')
    expect(() => calls.create(draft({ code: 'B' }))).toThrow('Ce code est déjà celui de « Rentrée ».')
    expect(() => calls.update(1, { code: 'B' })).toThrow('Ce code est déjà celui de « Rentrée ».')
    expect(() => calls.update(3, draft())).toThrow("Cette promotion n'existe plus.")
    // Created moments apart, the two may share a creation time; the higher id then comes first.
    expect(calls.list().promotions.map(({ promotion }) => promotion)).toMatchObject([
      { id: 2, name: 'Rentrée', code: 'B', value: 15, productId: 7, promotionCreatedBy: 1, isActive: true },
      { id: 1, name: 'Rentrée', code: null, value: 10, maxDiscount: null },
    ])
  }))

test('the till gets what may be used now; the others are counted', () =>
  actingAs(1, () => {
    const db = testDatabase()
    const calls = new PromotionCalls(db)
    calls.create(draft({ name: 'toujours', startDate: hoursFromNow(-1), endDate: hoursFromNow(1) }))
    calls.create(draft({ name: 'plus tard', startDate: hoursFromNow(1) }))
    calls.create(draft({ name: 'passée', endDate: hoursFromNow(-1) }))
    calls.create(draft({ name: 'épuisée', usageLimit: 1 }))
    calls.create(draft({ name: 'arrêtée' }))
    calls.setActive(5, false)
    const promotions = new PromotionRepository(db)
    promotions.countUse(4, 1)
    expect(promotions.activePromotions().map(({ name }) => name)).toEqual(['toujours'])
    // Three are active though the till gets one: what starts later or is used up still counts, and
    // only what has ended or is switched off doesn't.
    expect(calls.list().stats).toEqual({ total: 5, active: 3, expired: 1, uses: 1 })
  }))

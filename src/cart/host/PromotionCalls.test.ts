import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { testDatabase } from '../../data/db/testDatabase'
import { PromotionCalls } from './PromotionCalls'
import { type PromotionDraft, PromotionRepository } from './PromotionRepository'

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
const hoursFromNow = (hours: number) => new Date(Date.now() + hours * 3600_000)

test('a promotion is kept as it was last saved, and its code is its own', () =>
  actingAs(1, () => {
    const db = testDatabase()
    const calls = new PromotionCalls(db)
    calls.save(draft({ code: 'A', maxDiscount: 500 }))
    calls.save(draft({ name: 'Noël', code: 'B', productId: 7, appliesTo: 'product' }))
    calls.save(draft(), 1)
    calls.save(draft({ code: 'B' }), 2)
    expect(() => calls.save(draft({ value: -5 }))).toThrow('Montant invalide')
    expect(() => calls.save(draft({ code: 'B' }))).toThrow('Ce code est déjà celui de « Rentrée ».')
    expect(() => calls.save(draft(), 3)).toThrow("Cette promotion n'existe plus.")
    expect(calls.list().promotions.map(({ promotion }) => promotion)).toMatchObject([
      { id: 2, code: 'B', promotionCreatedBy: 1, isActive: true },
      { id: 1, code: null, maxDiscount: null },
    ])
  }))

test('the till gets what may be used now; the others are counted', () =>
  actingAs(1, () => {
    const db = testDatabase()
    const calls = new PromotionCalls(db)
    calls.save(draft({ name: 'toujours', startDate: hoursFromNow(-1), endDate: hoursFromNow(1) }))
    calls.save(draft({ name: 'plus tard', startDate: hoursFromNow(1) }))
    calls.save(draft({ name: 'passée', endDate: hoursFromNow(-1) }))
    calls.save(draft({ name: 'épuisée', usageLimit: 1 }))
    calls.save(draft({ name: 'arrêtée' }))
    calls.setActive(5, false)
    const promotions = new PromotionRepository(db)
    promotions.countUse(4, 1)
    expect(promotions.activePromotions().map(({ name }) => name)).toEqual(['toujours'])
    expect(calls.list().stats).toEqual({ total: 5, active: 3, expired: 1, uses: 1 })
  }))

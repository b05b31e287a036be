/*
 * Checks how a cart is priced, how it goes into text and back, and what an insurer pays of it.
 * Three small builders start from plain defaults and let a test override what matters to it, so an
 * expected figure follows from those defaults and the values spelled out beside it. Tables run one
 * body over many carts, and the last one passes promotion, manual discount and insurance through
 * together.
 */
import { expect, test } from 'vitest'
import { insurerTotal } from '../customers/CoverageResult'
import type { PatientContract } from '../customers/PatientContract'
import {
  bestPromotion,
  type Cart,
  type CartLine,
  cartSubtotal,
  cartTaxTotal,
  cartTotal,
  emptyCart,
  lineTotalWithTax,
  manualDiscount,
  promotionDiscount,
} from './Cart'
import { cartJson, readCartJson } from './cartJson'
import { coverCart } from './coverCart'
import type { PromotionRule } from './PromotionRule'

/**
 * One untaxed piece at 1000, without a category: the expected figures build on these defaults.
 */
const line = (values: Partial<CartLine>): CartLine => ({
  productId: 1,
  productName: 'Sirop',
  quantity: 1,
  sentQuantity: 0,
  allowDecimals: false,
  unitPrice: 1000,
  taxRate: 0,
  priceTypeId: 1,
  priceTypeName: 'Détail',
  ...values,
})
const cart = (lines: Partial<CartLine>[], values: Partial<Cart> = {}): Cart => ({
  ...emptyCart('k'),
  items: lines.map(line),
  ...values,
})
/**
 * By default it takes 500 off the whole cart, needs no code and has neither a minimum nor a
 * maximum.
 */
const rule = (values: Partial<PromotionRule>): PromotionRule => ({
  id: 1,
  name: 'Rentrée',
  code: null,
  type: 'fixed',
  value: 500,
  minPurchase: 0,
  maxDiscount: null,
  appliesTo: 'all',
  categoryId: null,
  productId: null,
  ...values,
})

// The figures are subtotal, tax, manual discount, promotion and total. The order of multiplying
// shows in two rows: 1450 × (29 / 100) falls just under 420.5 in floating point and gives 420,
// while 1350 × 35 / 100 is exactly 472.5 and gives 473. An amount shrinks with its cart: 300 ×
// 1000 / 2000 = 150.
test.each<[string, Cart, number[]]>([
  ['nothing', cart([]), [0, 0, 0, 0, 0]],
  ['a tax that is rounded', cart([{ quantity: 3, unitPrice: 333.5, taxRate: 18 }]), [1001, 180, 0, 0, 1181]],
  ['taxes rounded by line', cart([5, 5].map(unitPrice => ({ unitPrice, taxRate: 10 }))), [10, 2, 0, 0, 12]],
  ['a percentage reckoned as 29 / 100', cart([{ unitPrice: 1450 }], { discountPercent: 29 }), [1450, 0, 420, 0, 1030]],
  ['more than all', cart([{ taxRate: 18 }], { discountPercent: 150 }), [1000, 180, 1180, 0, 0]],
  ['less than nothing', cart([{}], { discountAmount: -50 }), [1000, 0, 0, 0, 1000]],
  [
    'half of what an amount was taken off',
    cart([{}], { discountAmount: 300, discountedSubtotal: 2000 }),
    [1000, 0, 150, 0, 850],
  ],
  [
    'more than what an amount was taken off',
    cart([{}], { discountAmount: 300, discountedSubtotal: 500 }),
    [1000, 0, 300, 0, 700],
  ],
  [
    'a promotion that fills what is left',
    cart([{}], { discountAmount: 900, promotions: [rule({ value: 300 })] }),
    [1000, 0, 900, 100, 0],
  ],
  [
    'a promotion reckoned as 35 × …',
    cart([{ unitPrice: 1350 }], { promotions: [rule({ type: 'percentage', value: 35 })] }),
    [1350, 0, 0, 473, 877],
  ],
])('a cart with %s', (_, cart, figures) => {
  // Has to keep the order of the figures in the table.
  const worked = [cartSubtotal, cartTaxTotal, manualDiscount, promotionDiscount, cartTotal].map(figure => figure(cart))
  expect(worked).toEqual(figures)
})

test('a line costs its tax as well', () => {
  expect(lineTotalWithTax(line({ quantity: 2, taxRate: 18 }))).toBe(2360)
})

/**
 * The minimum is held against the whole cart of 1500, not the 1000 in category 3; the 10 % is then
 * reckoned on that 1000.
 */
const inCategory = rule({ type: 'percentage', value: 10, appliesTo: 'category', categoryId: 3, minPurchase: 1200 })
// Half of 1500 is 750, cut to 300 by the maximum. In the last row 500.4 is rounded to 500 before
// it is compared, and a later rule must be worth strictly more to win.
test.each<[string, PromotionRule[], number | undefined, string?]>([
  ['its category alone', [inCategory], 100],
  ['a minimum not reached', [rule({ minPurchase: 1501 })], undefined],
  ['a minimum just reached', [rule({ minPurchase: 1500 })], 500],
  ['no more than its products cost', [rule({ appliesTo: 'product', productId: 2, value: 2000 })], 500],
  ['no more than its maximum', [rule({ type: 'percentage', value: 50, maxDiscount: 300 })], 300],
  ['a code that wasn’t typed', [rule({ code: 'RENTREE' })], undefined],
  ['its code', [rule({ code: 'RENTREE' })], 500, 'RENTREE'],
  ['the first of equals', [rule({ id: 1, value: 500.4 }), rule({ id: 2 })], 500],
])('a promotion takes %s', (_, promotions, value, promoCode) => {
  const lines = [{ categoryId: 3 }, { productId: 2, unitPrice: 500 }]
  expect(bestPromotion(cart(lines, { promotions, promoCode }))).toEqual(value && { rule: promotions[0], value })
})

test('a promotion takes nothing off the duty fee and what a quote has promised, but off what was added to it', () => {
  const lines = [{ quoteItemId: 1 }, { productId: 2, unitPrice: 500 }, { productId: 3, sku: 'GARDE' }]
  const worth = (changes: Partial<PromotionRule>, promoCode?: string) =>
    promotionDiscount(cart(lines, { promotions: [rule({ type: 'percentage', value: 10, ...changes })], promoCode }))
  // Without a code, 10 % counts on the 500 alone; with one, the 1000 from the quote joins in. The
  // third line is left out both times.
  expect([worth({}), worth({ code: 'FETE' }, 'FETE')]).toEqual([50, 150])
})

test('a paused sale comes back as it was, but for what has to be asked again', () => {
  const kept: Partial<Cart> = {
    customerId: 4,
    customerName: 'Awa',
    discountAmount: 5,
    discountedSubtotal: 500,
    promoCode: 'RENTREE',
    prescription: {
      patientName: 'Awa',
      prescriberName: 'Dr Kouamé',
      prescriberInfo: null,
      prescribedOn: new Date(2026, 11, 24),
      exempted: true,
      exemptedQuantities: [[3, 1.5]],
      notes: null,
      renewals: 2,
      parentId: null,
    },
    coverage: { vouchers: new Map([[12, 'B-7']]), excluded: new Set([1]) },
  }
  const paused = cart([{ variantId: 9, quantity: 0.5 }], { ...kept, allergyOverrideKey: '4:x' })
  const { promotions, allergyOverrideKey, ...rest } = paused
  // toEqual passes over undefined properties, which readCartJson gives for optional fields that
  // the text lacks.
  expect(readCartJson(cartJson(paused))).toEqual(rest)
})

test('an older till’s paused sale is read, and what is none is not', () => {
  // The object is left open, so that the next line can add a prescription and close it.
  const old = '{"items":[{"productId":1,"productName":"Sirop","quantity":2.0,"unitPrice":500,"costPrice":1}]'
  const read = readCartJson(`${old},"prescription":{"prescribedOn":"?","exempted":true}}`)
  expect(read?.items).toEqual([{ ...line({ quantity: 2, unitPrice: 500 }) }])
  expect(read?.prescription).toMatchObject({ patientName: '', prescribedOn: null, renewals: 0 })
  for (const text of ['', '[]', '{"items":[{}]}', '{"coverage":{"vouchers":{"a":"1"}}}', '{"items":"x"}'])
    expect(readCartJson(text), text).toBeUndefined()
})

// The insurer pays 70 % of the insured line after discounts. The milk costs 9350, which gives
// 6545; the cream costs 9428 with tax, less 1199, which gives 5760. Shared over 9350 + 7990, the
// promotion takes about 646.5 off the milk, and 6092 remains to be paid.
test.each([
  ['the milk', 1, 1, 0, 6545],
  ['the cream on promotion', 2, 1, 0, 5760],
  ['the milk, with a promotion on everything but the duty fee', 1, undefined, 0, 6092],
  ['the milk, with a fifth off everything', 1, 1, 20, 5236],
])('an insurer pays its part of what %s costs', (_, insured, promotedCategory, discountPercent, paid) => {
  const promotion = promotedCategory
    ? rule({ value: 1199, appliesTo: 'category', categoryId: 1 })
    : rule({ value: 1199 })
  const lines = [
    { productId: 1, quantity: 2, unitPrice: 4675 },
    { productId: 2, categoryId: 1, unitPrice: 7990, taxRate: 18 },
    { productId: 3, sku: 'GARDE', unitPrice: 500 },
  ]
  // Leaves out the other one of products 1 and 2; coverCart itself leaves out the duty fee. The
  // key 7 is what selects the contract.
  const coverage = { vouchers: new Map([[7, '']]), excluded: new Set([3 - insured]) }
  const contract = {
    insurance: { id: 7, isActive: true, validUntil: null, rate: 70, saleCeiling: null },
    insurer: { isActive: true, scope: 'all', name: 'MUAG' },
    yearRemaining: null,
  } as PatientContract
  // Without a customer or patient id, coverCart would give no result at all.
  const sold = cart(lines, { promotions: [promotion], discountPercent, customerId: 1, coverage })
  expect(insurerTotal(coverCart(sold, [contract], () => undefined)!)).toBe(paid)
})

/*
 * Checks the way from typed shop details to stored ones, and the answers to a typed logo width.
 */
import { expect, test } from 'vitest'
import { readShopInfo } from '../settings/ShopInfo'
import { shopInfoForm, shopInfoOf, widthFault } from './shopInfoForm'

const form = shopInfoForm(readShopInfo('{"email":"a@b.test"}'))

// Each pair is what is typed and what is kept: 400 days come down to the limit of 365, while "abc"
// is no number and gives the usual 30.
test.each([
  ['quoteValidityDays', { 0: 1, 400: 365, abc: 30, ' 15 ': 15 }],
  ['repairWarrantyDays', { 0: 0, 1000: 730, '': 30 }],
  ['repairAbandonDays', { 0: 1, '': 90, '12,5': 90 }],
] as const)('%s keeps within its limits', (field, days) => {
  for (const [typed, kept] of Object.entries(days)) expect(shopInfoOf({ ...form, [field]: typed })[field]).toBe(kept)
})

test('what is emptied is none', () => {
  expect(shopInfoOf(form).email).toBe('a@b.test')
  expect(shopInfoOf({ ...form, email: '  ' })).toMatchObject({ email: null, ncc: null })
})

test.each([
  ['', undefined],
  ['300', undefined],
  ['3a', 'Nombre invalide'],
  ['49', 'Min 50px'],
  ['600', 'Max 576px'],
])('a width of "%s" is answered %s', (typed, fault) => expect(widthFault(typed)).toBe(fault))

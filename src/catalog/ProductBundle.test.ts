/*
 * Checks which searches find a product, which price applies and when a barcode counts.
 */
import { expect, test } from 'vitest'
import { matchesSearch, searchWords } from '../common/foldSearchText'
import { hasBarcode, priceFor, searchText } from './ProductBundle'
import { testBundle } from './testBundle'

// Each word must be found: "doli 1000" fails on its second. "40" stands inside the barcode but
// doesn't begin it, while "3400" does.
test.each([
  ['500 doli', true],
  ['500mg', true],
  ['paracetamol', true],
  ['3400', true],
  ['doli 40', false],
  ['art 050', true],
  ['   ', true],
  ['doli 1000', false],
])('a search for "%s": %s', (query, found) => {
  const codes = { sku: 'ART050', barcode: '3400930000001' }
  const bundle = testBundle({ ...codes, name: 'Doliprane 500 mg' }, { dci: 'Paracétamol' })
  expect(matchesSearch(searchText(bundle), searchWords(query))).toBe(found)
})

test('an article without the price asked for sells at its usual price', () => {
  const bundle = { ...testBundle({}), sellingPrice: 1300, prices: [{ priceTypeId: 2, price: 1100 }] }
  // Type 2 has its own price; type 3 has none and falls back to `sellingPrice`.
  expect([priceFor(bundle, 2), priceFor(bundle, 3)]).toEqual([1100, 1300])
})

test('a barcode of blanks is none', () => {
  expect(hasBarcode(testBundle({ barcode: '   ' }))).toBe(false)
})

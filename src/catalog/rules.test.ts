/*
 * Pins down small rules of the catalogue that other code builds on: folding and searching text,
 * the selling order, prices, stock levels, amounts as typed, colours and the shop's own barcodes.
 * Most are tables of an input and its result, in which the cases at a limit matter most.
 */
import { expect, test } from 'vitest'
import { amountFieldText, readAmountField } from './amountField'
import { hueForColorHex } from './categoryHue'
import { foldSearchText, searchWords } from './foldSearchText'
import { formatInternalBarcode, internalBarcodeNumber } from './internalBarcode'
import { hasBarcode, matchesSearch, priceFor, searchText } from './ProductBundle'
import { inSellingOrder, listedProduct, sellingList } from './sellingList'
import { slugify } from './slugify'
import { stockLevel } from './stockLevel'
import { testBundle } from './testBundle'

// Each accented capital or ligature becomes a single plain letter, so "Œ" gives "o" and not "oe".
// No text gives an empty one.
test.each([
  ['Éphédrine', 'ephedrine'],
  ['Œ', 'o'],
  ['ÀÂÄÁÃÅÇÉÈÊËÍÌÎÏÑÓÒÔÖÕÚÙÛÜÝŸŒÆ', 'aaaaaaceeeeiiiinooooouuuuyyoa'],
  [null, ''],
])('%s folds into "%s"', (text, folded) => {
  expect(foldSearchText(text)).toBe(folded)
})

test.each([
  ['Épicerie fine', 'epicerie-fine'],
  ['-- !? --', 'categorie'],
  ['a'.repeat(150), 'a'.repeat(100)],
])('%s gives the slug %s', (name, slug) => {
  expect(slugify(name)).toBe(slug)
})

// Every word must be found, in whatever order: "doli 1000" fails on its second word alone. "500mg"
// is found although the name has a space there, and blanks hold no word that could be missing.
test.each([
  ['500 doli', true],
  ['500mg', true],
  ['paracetamol', true],
  ['3400', true],
  ['   ', true],
  ['doli 1000', false],
])('a search for "%s": %s', (query, found) => {
  const bundle = testBundle({ name: 'Doliprane 500 mg', barcode: '3400930000001' }, { dci: 'Paracétamol' })
  expect(matchesSearch(searchText(bundle), searchWords(query))).toBe(found)
})

test('lists the names that begin with the search, then the featured, then by character code', () => {
  const products = [
    testBundle({ id: 1, name: 'zinc' }),
    testBundle({ id: 2, name: 'Éosine au zinc' }),
    testBundle({ id: 3, name: 'Crème au zinc', isFeatured: true }),
    testBundle({ id: 4, name: 'Aspirine', categoryId: 7 }),
  ]
  // Sorted beforehand, as the search keeps this order among products that match equally well.
  const listed = products.map(listedProduct).sort(inSellingOrder)
  const ids = (query: string, categoryId: number | null = null) =>
    sellingList(listed, query, categoryId).map(({ product }) => product.id)
  expect(ids('')).toEqual([3, 4, 1, 2])
  expect(ids(' Zinc ')).toEqual([1, 3, 2])
  expect(ids('', 7)).toEqual([4])
})

test('an article without the price asked for sells at its usual price', () => {
  // Price type 2 has an entry of its own; type 3 has none and falls back to 1300.
  const bundle = { ...testBundle({}), sellingPrice: 1300, prices: [{ priceTypeId: 2, price: 1100 }] }
  expect([priceFor(bundle, 2), priceFor(bundle, 3)]).toEqual([1100, 1300])
})

test('a barcode of blanks is none', () => {
  expect(hasBarcode(testBundle({ barcode: '   ' }))).toBe(false)
})

// The threshold itself still counts as low. Units that boxes can supply lift an empty product to
// "enough", and a negative stock is out like an empty one.
test.each([
  [{ stockQuantity: 5 }, 'low'],
  [{ stockQuantity: 10 }, 'low'],
  [{ stockQuantity: 10.5 }, 'enough'],
  [{ stockQuantity: 0 }, 'out'],
  [{ stockQuantity: 0, openableUnits: 30 }, 'enough'],
  [{ stockQuantity: -2, openableUnits: 0 }, 'out'],
])('a threshold of 10 and %o: %s', (figures, level) => {
  const bundle = { ...testBundle({}), lowStockThreshold: 10, ...figures }
  expect(stockLevel(bundle)).toBe(level)
  expect(stockLevel({ ...bundle, product: { ...bundle.product, trackStock: false } })).toBe('untracked')
})

// A comma before three digits groups thousands, so "1,250" is 1250, unless only a zero stands
// before it, as in "0,125". Text without a number gives 0.
test.each([
  ['83,5', 83.5],
  ['36,67', 36.67],
  ['1 250', 1250],
  ['1,250', 1250],
  ['1,250,000', 1250000],
  ['0,125', 0.125],
  ['', 0],
  ['abc', 0],
])('an amount typed as "%s" is %s', (text, amount) => {
  expect(readAmountField(text)).toBe(amount)
})

// The field shows hundredths: with three decimals the comma could be read as one that groups
// thousands.
test('an average cost keeps its francs when its field is read back', () => {
  expect(readAmountField(amountFieldText(36.666666))).toBe(36.67)
})

// Colours between the named hues go to a neighbour: the blue #3b82f6 to sky, the red #ef4444 to
// orange. A grey has no hue and gives slate.
test.each([
  ['#f97316', 'orange'],
  ['#f59e0b', 'amber'],
  ['#84cc16', 'lime'],
  ['#10b981', 'emerald'],
  ['#14b8a6', 'teal'],
  ['#06b6d4', 'cyan'],
  ['#0ea5e9', 'sky'],
  ['#6366f1', 'indigo'],
  ['#8b5cf6', 'violet'],
  ['#d946ef', 'fuchsia'],
  ['#ec4899', 'rose'],
  ['#64748b', 'slate'],
  ['#3b82f6', 'sky'],
  ['#ef4444', 'orange'],
  ['#808080', 'slate'],
  ['', 'slate'],
])('the colour %s is drawn in %s', (color, hue) => {
  expect(hueForColorHex(color)).toBe(hue)
})

// The last digit is the EAN-13 check digit: 2 + 4 + 3 × 2 makes 12, and 8 completes 20. With a 9
// there, the code isn't one of the shop's.
test('the shop has barcodes of its own', () => {
  expect(formatInternalBarcode(42)).toBe('2000000000428')
  expect(internalBarcodeNumber('2000000000428')).toBe(42)
  expect(internalBarcodeNumber('2000000000429')).toBeNull()
})

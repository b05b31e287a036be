/*
 * Checks how the texts of the product form become a draft, which faults block saving, and which
 * prices are called unusual. Most cases lay a few changes over a new form and pass the same
 * changes separately, because the code under test treats touched and untouched fields differently.
 */
import { expect, test } from 'vitest'
import { changedPhoto, formFaults, newForm, type ProductForm, productDraft, unusualPrices } from './productForm'

/**
 * The changes count both as the content of the form and as what the user touched.
 */
const draftOf = (changes: Partial<ProductForm>) => productDraft({ ...newForm(25), ...changes }, changes)

test('amounts and stock are handed over only when they have been typed', () => {
  expect(draftOf({ name: 'Zinc' })).toMatchObject({ costPrice: undefined, stockChange: undefined, prices: new Map() })
  // A count of 2,5 where 4 was shown gives a change of -1.5. The emptied threshold becomes 10, not
  // the 25 that the form began with.
  expect(
    draftOf({
      cost: '36,67',
      countedStock: { text: '2,5', shown: 4 },
      'price 1': '1 250',
      'price 3': '83,5',
      threshold: '',
    }),
  ).toMatchObject({
    costPrice: 36.67,
    stockChange: -1.5,
    prices: new Map([
      [1, 1250],
      [3, 83.5],
    ]),
    lowStockThreshold: 10,
  })
})

// Undefined leaves the saved reference price alone, while null removes it.
test('an emptied reference price is taken away, an untouched one stays', () => {
  const medicine = { isMedicine: true, dci: 'Zinc', reimbursable: true }
  expect(draftOf(medicine).medicine?.referencePrice).toBeUndefined()
  expect(draftOf({ ...medicine, referencePrice: '' }).medicine?.referencePrice).toBeNull()
})

test('a photo is handed over as its file, when it is another one', () => {
  expect(changedPhoto({ photo: 'data:image/jpeg;base64,/9j/' })).toEqual(new Uint8Array([0xff, 0xd8, 0xff]))
  expect([changedPhoto({ photo: null }), changedPhoto({})]).toEqual([null, undefined])
})

test.each<[Partial<ProductForm>, object]>([
  [{}, {}],
  [
    { name: ' ', isMedicine: true },
    { name: 'Le nom est requis', dci: 'La molécule est requise pour un médicament' },
  ],
  [{ 'price 1': ' ' }, { 'price 1': 'Prix requis' }],
  [{ 'price 1': '0', 'price 2': '' }, { 'price 1': 'Prix requis' }],
  [
    { cost: '12,3,4', 'price 2': '1.2.3' },
    { cost: 'Montant invalide', 'price 2': 'Montant invalide' },
  ],
  [{ countedStock: { text: '1,2,3', shown: 0 } }, { stock: 'Quantité invalide' }],
  [{ countedStock: { text: '', shown: 40 } }, { stock: 'Quantité invalide' }],
  [{ countedStock: { text: '', shown: 0 } }, {}],
])('%o has the faults %o', (changes, faults) => {
  // Each case starts from a valid product, so that only its own changes can cause faults. An
  // emptied count is a fault where 40 was shown, but not where 0 was.
  const filled = { name: 'Zinc', 'price 1': '500', ...changes }
  const priceTypes = [
    { id: 1, isDefault: true },
    { id: 2, isDefault: false },
  ]
  expect(formFaults({ ...newForm(10), ...filled }, filled, priceTypes)).toEqual(faults)
})

test('an article that was imported at 0 can be saved without a price', () => {
  // The price is in the form but not among the changes, which is what lets 0 pass.
  const form = { ...newForm(10), name: 'Zinc', 'price 1': '0' }
  expect(formFaults(form, { name: 'Zinc' }, [{ id: 1, isDefault: true }])).toEqual({})
})

test.each<[Partial<ProductForm>, RegExp[]]>([
  [{ 'price 1': '1150' }, [/^Prix Détail : 1.150 FCFA, au lieu de 11.500 FCFA$/]],
  [{ 'price 1': '115000', 'price 2': '8000' }, [/^Prix Détail : 115.000/, /^Prix Gros : 8.000 FCFA, moins .* \(8.105/]],
  [{ 'price 1': '12000', 'price 2': '' }, []],
  [{ cost: '11000' }, [/^Prix Gros : 9.000/]],
  [{ name: 'Zinc' }, []],
])('with %o, what looks mistyped is %o', (changes, unusual) => {
  // The purchase price of 8105 lies below both prices at first. Raising it to 11000 puts the
  // untouched 9000 under it, but not 11500, so one text is expected.
  const opened = { ...newForm(10), cost: '8105', 'price 1': '11500', 'price 2': '9000' }
  const priceTypes = [
    { id: 1, name: 'Détail' },
    { id: 2, name: 'Gros' },
  ]
  const texts = unusualPrices({ ...opened, ...changes }, changes, opened, priceTypes)
  expect(texts).toEqual(unusual.map(text => expect.stringMatching(text)))
})

/*
 * Pins down the texts under which medicines are compared: the tables run one normalizer each, and
 * the last test compares dosage and form together.
 */
import { expect, test } from 'vitest'
import { normalizeDosage, normalizeForm, normalizeMolecule, productEquivalenceEquals } from './medicineEquivalence'

// Separators, accents and order must not matter: the parts are sorted, so both spellings of
// codeine with paracetamol end in one key. Blank and null give an empty key.
test.each([
  ['Codéine et  Paracétamol', 'codeine+paracetamol'],
  ['paracétamol/codéine', 'codeine+paracetamol'],
  ['Zinc, Fer; Béta-carotène', 'beta-carotene+fer+zinc'],
  ['Acétylsalicylique', 'acetylsalicylique'],
  [' ', ''],
  [null, ''],
])('the molecule %j is %j', (dci, key) => expect(normalizeMolecule(dci)).toBe(key))

// Mass ends in mg: 250 µg is divided by 1000 to give 0.25. A text without a figure is kept, less
// its spaces.
test.each([
  ['1 g', '1000mg'],
  ['0,5 g', '500mg'],
  ['250 µg', '0.25mg'],
  ['50 mcg', '0.05mg'],
  ['500 mg / 5 ml', '500mg/5ml'],
  ['100 UI/ml', '100ui'],
  ['2,50 mg', '2.5mg'],
  ['Une dose', 'unedose'],
])('the dosage %j is %j', (dosage, key) => expect(normalizeDosage(dosage)).toBe(key))

test.each([
  ['Comprimés pelliculés', 'comprime'],
  ['Comprimé  effervescents', 'comprime effervescents'],
  ['Gélules', 'gelules'],
])('the form %j is %j', (form, key) => expect(normalizeForm(form)).toBe(key))

test('what isn’t known is never the same', () => {
  const tablet = { dosage: '500 mg', form: 'Comprimé' }
  expect(productEquivalenceEquals(tablet, { dosage: '0,5 g', form: 'Comprimé pelliculé' })).toBe(true)
  expect(productEquivalenceEquals(tablet, { dosage: '1 g', form: 'Comprimé' })).toBe(false)
  // Even compared with itself, a medicine lacking one of the two values must not match.
  for (const missing of [{ dosage: null }, { form: '' }]) {
    const medicine = { ...tablet, ...missing }
    expect(productEquivalenceEquals(medicine, medicine)).toBe(false)
  }
})

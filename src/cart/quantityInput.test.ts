/*
 * Turns each typed text into a quantity first, then checks the sentence shown and the refusal that
 * follow from it. An amount is divided by the unit price: 500 / 1200 rounds to 0.417.
 */
import { expect, test } from 'vitest'
import {
  currentQuantity,
  type QuantityInputMode,
  type QuantityQuestion,
  quantityFault,
  quantityResult,
} from './quantityInput'

const byWeight: QuantityQuestion = { productName: 'Gari', unitPrice: 1200, unitSymbol: 'kg', allowDecimals: true }
const byPiece: QuantityQuestion = { productName: 'Savon', unitPrice: 500, allowDecimals: false }

// The result is shown even when the maximum refuses it: 2.501 is above 2.5, yet its price of
// 3001.2 still appears, as 3 001.
test.each<[string, QuantityInputMode, QuantityQuestion, string, string | undefined]>([
  ['500', 'amount', byWeight, '500 FCFA → 0,417 kg', undefined],
  ['2,', 'quantity', byWeight, '2 kg × 1 200 FCFA = 2 400 FCFA', undefined],
  ['', 'amount', byWeight, 'Saisissez le montant demandé par le client', 'Saisissez un montant'],
  ['0', 'quantity', byPiece, 'Saisissez la quantité', 'Saisissez une quantité'],
  ['3', 'quantity', byPiece, '3 × 500 FCFA = 1 500 FCFA', undefined],
  ['2,501', 'quantity', { ...byWeight, maximum: 2.5 }, '2,501 kg × 1 200 FCFA = 3 001 FCFA', 'Maximum 2,5 kg'],
  ['2,5', 'quantity', { ...byWeight, maximum: 2.5 }, '2,5 kg × 1 200 FCFA = 3 000 FCFA', undefined],
])('%j typed as %s', (text, mode, question, result, fault) => {
  const quantity = currentQuantity(text, mode, question)
  // Narrow no-break spaces become plain ones, so the expected texts can be typed normally.
  expect(quantityResult(text, quantity, mode, question).replaceAll('\u202f', ' ')).toBe(result)
  expect(quantityFault(quantity, mode, question)).toBe(fault)
})

test('half a piece isn’t sold', () => {
  expect(quantityFault(0.5, 'quantity', byPiece)).toBe('Quantité entière uniquement pour cet article')
})

import { expect, test } from 'vitest'
import { amountFieldText, readAmountField } from './fieldFormat'

test.each([
  ['83,5', 83.5],
  ['36,67', 36.67],
  ['1 250', 1250],
  ['1,250', 1250],
  ['1,250,000', 1250000],
  ['1.500', 1500],
  ['83.5', 83.5],
  ['0,125', 0.125],
  ['', 0],
  ['abc', 0],
])('an amount typed as "%s" is %s', (text, amount) => {
  expect(readAmountField(text)).toBe(amount)
})

test('an average cost keeps its francs when its field is read back', () => {
  expect(readAmountField(amountFieldText(36.666666))).toBe(36.67)
})

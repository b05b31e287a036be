/*
 * Pins down how text typed in amount, quantity, date, month and time fields is read, and what
 * counts as unreadable.
 */
import { expect, test } from 'vitest'
import {
  amountFieldText,
  parseAmountText,
  parseDateText,
  parseMonthText,
  parseTimeText,
  readAmountField,
  wholeNumberText,
} from './fieldFormat'
import { formatDate } from './format'

// Exactly three digits after each separator make groups, so "1,250" is 1250; "0,125" starts with a
// zero and stays a decimal.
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

// Null, unlike 0, tells bad input from a typed zero. The last group of "5.000.00" has two digits,
// so its points stay and it is no number.
test('a slip of the finger is no amount', () => {
  expect(['5.000.00', '-45 000', ',', '', '0'].map(parseAmountText)).toEqual([null, null, null, null, 0])
})

test('pieces are read as they stand on an invoice, and never in parts', () => {
  const texts = ['12', '12,00', '1.000', '1 250', '2,5', '1.2.3', '']
  expect(texts.map(wholeNumberText)).toEqual(['12', '12', '1000', '1250', '', '', ''])
})

test('an average cost keeps its francs when its field is read back', () => {
  expect(readAmountField(amountFieldText(36.666666))).toBe(36.67)
})

// With 2030 as the latest year, 85 would be 2085 and becomes 1985, while 27 stays 2027. 30
// February rolls over to March and is refused.
test.each([
  ['300627', '30/06/2027'],
  [' 3.6.27 ', '03/06/2027'],
  ['30/06/2027', '30/06/2027'],
  ['1/2/85', '01/02/1985'],
  ['30022027', undefined],
  ['0/6/27', undefined],
  ['1/13/27', undefined],
  ['30/06', undefined],
])('a day typed as "%s" is %s', (text, date) => {
  const day = parseDateText(text, new Date(2030, 0, 1))
  expect(day && formatDate(day)).toBe(date)
})

// Without a separator the month needs two digits, so "0329" is read and "329" is not.
test.each([
  ['02/2028', '29/02/2028'],
  ['122027', '31/12/2027'],
  ['3/29', '31/03/2029'],
  ['0329', '31/03/2029'],
  ['329', undefined],
  ['13/2027', undefined],
  ['0/2027', undefined],
  ['12/1927', undefined],
])('a month typed as "%s" ends on %s', (text, date) => {
  const day = parseMonthText(text)
  expect(day && formatDate(day)).toBe(date)
})

test.each([
  ['20:30', [20, 30]],
  [' 8h05 ', [8, 5]],
  ['8 H', [8, 0]],
  ['2030', [20, 30]],
  ['20', [20, 0]],
  ['203', undefined],
  ['24:00', undefined],
  ['12:60', undefined],
  ['', undefined],
])('a time typed as "%s" is %s', (text, time) => {
  expect(parseTimeText(text)).toEqual(time)
})

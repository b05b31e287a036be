/*
 * Checks rounding, the formatting of money, quantities and dates, and the reading of typed
 * numbers. Most cases are rows of one table run by a single test; labels that depend on today have
 * tests of their own with a fixed day.
 */
import { describe, expect, test } from 'vitest'
import { formatAmountInput, parseQuantityText } from './fieldFormat'
import {
  formatAtMoment,
  formatCompactMoney,
  formatCount,
  formatDate,
  formatDateTime,
  formatMoney,
  formatQuantity,
  formatUnitPrice,
  ofName,
  relativeDateTimeLabel,
  relativeDayLabel,
} from './format'
import { roundHalfAway } from './roundHalfAway'

/** [function, argument, result], "_" standing for the narrow no-break space. */
const cases: [(value: never) => unknown, unknown, unknown][] = [
  [ofName, 'Émile', "d'Émile"],
  [ofName, 'Yves', "d'Yves"],
  [ofName, 'Yao', 'de Yao'],
  [roundHalfAway, 2.5, 3],
  [roundHalfAway, -2.5, -3],
  [roundHalfAway, 0.49, 0],
  [roundHalfAway, -0.4, 0],
  [formatMoney, 0, '0 FCFA'],
  [formatMoney, -0.4, '0 FCFA'],
  [formatMoney, 999.5, '1_000 FCFA'],
  [formatMoney, -1500, '-1_500 FCFA'],
  [formatMoney, -123456, '-123_456 FCFA'],
  [formatMoney, 2345678.5, '2_345_679 FCFA'],
  [formatUnitPrice, 12.5, '12,5 FCFA'],
  [formatUnitPrice, 1012.666, '1_012,67 FCFA'],
  [formatUnitPrice, 12500, '12_500 FCFA'],
  [formatCount, 999, '999'],
  [formatCount, 1000, '1_000'],
  [formatQuantity, 12345, '12345'],
  [formatQuantity, 4321.5, '4321,5'],
  [formatQuantity, -0.5, '-0,5'],
  [formatQuantity, 0.333333, '0,333'],
  [formatQuantity, 2.0000000001, '2'],
  [formatQuantity, 0.0004, '0'],
  [formatQuantity, -0.0004, '0'],
  [formatCompactMoney, 250, '250 FCFA'],
  [formatCompactMoney, 1250, '1.3K FCFA'],
  [formatCompactMoney, 6550, '6.6K FCFA'],
  [formatCompactMoney, -1500, '-1.5K FCFA'],
  [formatCompactMoney, 999999, '1000.0K FCFA'],
  [formatCompactMoney, 2000000, '2M FCFA'],
  [formatDate, new Date(2025, 2, 5, 9, 7), '05/03/2025'],
  [formatDateTime, new Date(2025, 2, 5, 9, 7), '05/03/2025 09:07'],
  [formatAmountInput, '', ''],
  [formatAmountInput, '1_5000', '15_000'],
  [formatAmountInput, '4\u00a0750 FCFA', '4_750'],
  [formatAmountInput, '007', '7'],
  [formatAmountInput, '12500,00', '12_500,00'],
  [formatAmountInput, '12.500', '12_500'],
  [formatAmountInput, '12.50', '12.50'],
  [formatAmountInput, '-45000', '-45_000'],
  [parseQuantityText, ' 1_234,5 ', 1234.5],
  [parseQuantityText, '4\u00a0750', 4750],
  [parseQuantityText, '', null],
  [parseQuantityText, '1,2,3', null],
  [parseQuantityText, 'Infinity', null],
]

// The functions take different arguments, so the table types their parameter as `never`, which
// lets them share a list but calls for a cast at the call.
test.each(cases)('%o of %j gives %j', (format, value, result) => {
  // Replaces the placeholder in argument and result alike; numbers, dates and null pass unchanged.
  const spaced = (text: unknown) => (typeof text === 'string' ? text.replaceAll('_', '\u202f') : text)
  // `toBe` tells -0 from 0, so rounding -0.4 must give a plain 0.
  expect(format(spaced(value) as never)).toBe(spaced(result))
})

describe('days told from today', () => {
  // Five past midnight, so that counting elapsed hours would fail: 23:59 the evening before is six
  // minutes ago and still "Hier".
  const today = new Date(2025, 2, 31, 0, 5)
  test.each([
    [0, "Aujourd'hui"],
    [1, 'Hier'],
    [6, 'Il y a 6 jours'],
    [7, 'Il y a 1 semaine'],
    [29, 'Il y a 4 semaines'],
    [30, '01/03/2025'],
  ])('%i days ago', (days, label) => {
    // Day 31 - 30 is 1 March, the first to show its date; 29 days are still four whole weeks.
    const late = new Date(2025, 2, 31 - days, 23, 59)
    expect(relativeDayLabel(late, today)).toBe(label)
  })

  test('with the time', () => {
    expect(formatAtMoment(new Date(2025, 2, 31, 9, 7), today)).toBe('à 09:07')
    expect(formatAtMoment(new Date(2025, 2, 30, 9, 7), today)).toBe('le 30/03/2025 à 09:07')
    expect(relativeDateTimeLabel(new Date(2025, 2, 30, 18, 5), today)).toBe('Hier à 18:05')
    // Three days ago would be "Il y a 3 jours", which gives way to the date once a time follows.
    expect(relativeDateTimeLabel(new Date(2025, 2, 28, 18, 5), today)).toBe('28/03/2025 à 18:05')
  })
})

/*
 * Checks that `balanced` sorts by date and puts a debit before a credit of the same moment.
 */
import { expect, test } from 'vitest'
import { balanced } from './AccountStatement'

test('a statement begins with the oldest, and with a purchase before what was paid of it', () => {
  const [first, second] = [new Date(2027, 0, 4), new Date(2027, 0, 5)]
  const line = { label: '', debit: 0, credit: 0, dueDate: null }
  // Given in reverse, so that only sorting yields 500, 500 + 1000, then 1500 - 300.
  const lines = balanced([
    { ...line, date: second, credit: 300 },
    { ...line, date: second, debit: 1000 },
    { ...line, date: first, debit: 500 },
  ])
  expect(lines.map(({ balance }) => balance)).toEqual([500, 1500, 1200])
})

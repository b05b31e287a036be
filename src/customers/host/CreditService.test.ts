/*
 * Checks the figures of a customer's situation at a fixed moment, with one sale for each side of
 * every limit: late, due right now, due later, without a date, too small to count, and cancelled.
 */
import { expect, test } from 'vitest'
import { CustomersTable, SalesTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { CreditService } from './CreditService'

test('a situation tells what is owed, and since when', () => {
  const db = testDatabase()
  const customerId = db.insert(CustomersTable, { code: 'C', name: 'Awa' })
  const now = new Date(2027, 0, 20, 12)
  const inHours = (hours: number) => new Date(now.getTime() + hours * 3_600_000)
  // Owed are 2000 + 500 + 100 + 40 + 7 = 2647, of which the first two are late. The sale due at
  // `now` itself is next, not late. Had the 0.5 or the cancelled sale counted, the longest delay
  // would be 99 hours, or 4 days, instead of 3.
  const sales = [
    { dueAmount: 2000, dueDate: inHours(-3 * 24) },
    { dueAmount: 500, dueDate: inHours(-20) },
    { dueAmount: 100, dueDate: now },
    { dueAmount: 40, dueDate: inHours(48) },
    { dueAmount: 7, dueDate: null },
    { dueAmount: 0.5, dueDate: inHours(-99) },
    { dueAmount: 9000, dueDate: inHours(-99), status: 'cancelled' as const },
  ]
  for (const [index, sale] of sales.entries())
    db.insert(SalesTable, {
      reference: `T${index}`,
      customerId,
      userId: 1,
      priceTypeId: 1,
      status: 'completed',
      ...sale,
    })
  expect(new CreditService(db).situation(customerId, now)).toMatchObject({
    customer: { name: 'Awa' },
    owed: 2647,
    overdueCount: 2,
    overdueAmount: 2500,
    maxDaysLate: 3,
    nextDueDate: now,
  })
  expect(() => new CreditService(db).situation(99)).toThrow('Client introuvable')
})

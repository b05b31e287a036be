/*
 * Checks the local date ranges of the named periods against fixed clocks, then the sale lists and
 * day totals against a test database. Dates are written with a time but no zone, so they are read
 * as local time. The sales are read through actingAs, because what is listed depends on who asks.
 */
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { addTestUser } from '../../auth/host/addTestUser'
import { readRightsFrom } from '../../auth/host/demandRight'
import { SalesTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { type SalesFilter, salesPeriodRange } from '../SalesFilter'
import { SalesHistory } from './SalesHistory'

// Each range ends at the midnight after its last day. The week begins on Monday, so here it equals
// today, and custom without dates of its own falls back to today as well.
test.each([
  ['today', '2026-12-21', '2026-12-22'],
  ['yesterday', '2026-12-20', '2026-12-21'],
  ['thisWeek', '2026-12-21', '2026-12-22'],
  ['thisMonth', '2026-12-01', '2026-12-22'],
  ['custom', '2026-12-21', '2026-12-22'],
] as const)('on a Monday, %s goes from %s to %s', (period, from, to) => {
  const range = { from: new Date(`${from}T00:00`), to: new Date(`${to}T00:00`) }
  expect(salesPeriodRange({ period }, new Date('2026-12-21T15:00'))).toEqual(range)
})

// A week counted from Sunday would start on the 27th instead of Monday the 21st.
test('on a Sunday the week began six days ago', () => {
  expect(salesPeriodRange({ period: 'thisWeek' }, new Date('2026-12-27T15:00')).from).toEqual(
    new Date('2026-12-21T00:00'),
  )
})

test('the sales of a period are listed by day, newest first; whoever may not see all sees their own', () => {
  const db = testDatabase()
  readRightsFrom(db)
  const cashier = addTestUser(db)
  // A lies one second before the period and B on its first instant; C and D share a time, so only
  // their ids can order them.
  const sales: [reference: string, createdAt: string, userId: number, status: 'completed' | 'cancelled'][] = [
    ['A', '2026-03-02T23:59:59', 1, 'completed'],
    ['B', '2026-03-03T00:00', 1, 'completed'],
    ['C', '2026-03-03T10:00', cashier, 'completed'],
    ['D', '2026-03-03T10:00', 1, 'completed'],
    ['E', '2026-03-04T09:00', cashier, 'completed'],
    ['F', '2026-03-04T09:01', 1, 'cancelled'],
  ]
  for (const [reference, createdAt, userId, status] of sales) {
    db.insert(SalesTable, { reference, userId, status, total: 100, priceTypeId: 1, createdAt: new Date(createdAt) })
  }
  const history = new SalesHistory(db)
  const filter: SalesFilter = { period: 'custom', from: new Date('2026-03-03T00:00'), to: new Date('2026-03-05T00:00') }
  const listed = (userId: number, filter: SalesFilter, from = 0) =>
    actingAs(userId, () => history.salesInRange(filter, from, 100).map(({ reference }) => reference))

  expect(listed(1, filter)).toEqual(['E', 'D', 'C', 'B'])
  // An offset of three skips E, D and C.
  expect(listed(1, filter, 3)).toEqual(['B'])
  expect(listed(1, { ...filter, userId: cashier })).toEqual(['E', 'C'])
  // The cashier's own id wins over the seller asked for.
  expect(listed(cashier, { ...filter, userId: 1 })).toEqual(['E', 'C'])
  // The period ends at midnight of 5 March, a day without sales, so it gets no group. The
  // cancelled F adds nothing to 4 March; B, C and D make 300.
  expect(actingAs(1, () => history.salesDays(filter))).toEqual([
    { day: new Date('2026-03-04T00:00'), count: 1, total: 100 },
    { day: new Date('2026-03-03T00:00'), count: 3, total: 300 },
  ])
})

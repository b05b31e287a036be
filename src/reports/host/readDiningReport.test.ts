/*
 * Checks how paid dining orders are summed by waiter, place and kind, and how their average
 * duration is written out. Each order gets a sale of its own through `sellAt`, as the amounts are
 * those of the sales.
 */
import { expect, test } from 'vitest'
import { addTestUser } from '../../auth/host/addTestUser'
import { DiningAreasTable, DiningOrdersTable, DiningTablesTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { averageDuration, formatAverageDuration } from '../DiningReport'
import { readDiningReport } from './readDiningReport'
import { sellAt } from './testSales'

test('paid orders, by waiter, by place and by kind', () => {
  const db = testDatabase()
  // A deleted waiter is still named in the report.
  const waiterId = addTestUser(db, { deletedAt: new Date() })
  const areaId = db.insert(DiningAreasTable, { name: 'Terrasse' })
  // Area 99 doesn't exist, so the second table is told without a place in front.
  const [table, roomless] = [areaId, 99].map(areaId => db.insert(DiningTablesTable, { areaId, name: '4' }))
  const pay = (price: number, closedAt: string, values: Partial<typeof DiningOrdersTable.$inferInsert>) => {
    const saleId = sellAt(db, closedAt, [{ product: 1, name: 'Plat', quantity: 1, price, cost: 0 }], {
      status: values.number === 0 ? 'cancelled' : 'completed',
    })
    // All orders open at 23:00 the evening before: the closing time puts them in the day.
    const order = { number: 1, status: 'paid' as const, saleId, openedAt: new Date('2026-05-13T23:00') }
    db.insert(DiningOrdersTable, { ...order, closedAt: new Date(closedAt), ...values })
  }
  pay(3000, '2026-05-14T00:00', { tableId: table, waiterId, covers: 2 })
  pay(500, '2026-05-14T01:30', { tableId: roomless, waiterId })
  pay(900, '2026-05-14T00:20', { orderType: 'takeaway' })
  // This and the next three stay out: a cancelled sale, a sale that doesn't exist, an order still
  // open, and one closed on the following day.
  pay(100, '2026-05-14T00:00', { number: 0 })
  pay(100, '2026-05-14T00:00', { saleId: 999 })
  pay(100, '2026-05-14T00:00', { status: 'open' })
  pay(100, '2026-05-15T00:00', {})

  const day = { from: new Date('2026-05-14T00:00'), to: new Date('2026-05-14T23:59:59') }
  const report = readDiningReport(db, day)
  const amounts = (rows: { label: string; amount: number }[]) => rows.map(({ label, amount }) => [label, amount])
  // Covers not given count as 0. The orders lasted 60, 150 and 80 minutes.
  expect(report.total).toEqual({ label: 'Total', orders: 3, covers: 2, amount: 4400, duration: (60 + 150 + 80) * 60 })
  expect(amounts(report.byWaiter)).toEqual([
    ['Awa', 3500],
    ['Sans serveur', 900],
  ])
  expect(amounts(report.byPlace)).toEqual([
    ['Terrasse · Table 4', 3000],
    ['À emporter', 900],
    ['Table 4', 500],
  ])
  expect(amounts(report.byType)).toEqual([
    ['Sur place', 3500],
    ['À emporter', 900],
  ])
  // 290 minutes over three orders make 96.67, and the fraction is dropped.
  expect(formatAverageDuration(averageDuration(report.total))).toBe('1h36')
})

// Nothing to average gives a dash, begun minutes don't count, and minutes after an hour have two
// digits.
test.each([
  [0, '—'],
  [59 * 60 + 59, '59 min'],
  [65 * 60, '1h05'],
])('%i seconds are told as %s', (seconds, text) => {
  expect(formatAverageDuration(seconds)).toBe(text)
})

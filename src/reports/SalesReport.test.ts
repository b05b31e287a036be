/*
 * Checks that both orders of the sales report put the largest first.
 */
import { expect, test } from 'vitest'
import { byProfit, byQuantity, type ReportLine } from './SalesReport'

test('articles are listed from what earns most, or sells most', () => {
  // The profits are 100, 600 and -100, so neither order matches the other or the order given here.
  const lines = [
    { label: 'Coton', quantity: 5, revenue: 900, cost: 800 },
    { label: 'Sirop', quantity: 1, revenue: 700, cost: 100 },
    { label: 'Gants', quantity: 9, revenue: 300, cost: 400 },
  ] as ReportLine[]
  const labels = (sorted: ReportLine[]) => sorted.map(({ label }) => label)
  expect(labels(byProfit(lines))).toEqual(['Sirop', 'Coton', 'Gants'])
  expect(labels(byQuantity(lines))).toEqual(['Gants', 'Coton', 'Sirop'])
})

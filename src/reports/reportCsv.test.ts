/*
 * Checks the exported report row by row, from its headings to the quoting of names. The helpers
 * fill in a whole report around the few values a test is about, and split the text into rows.
 */
import { expect, test } from 'vitest'
import { reportCsv } from './reportCsv'
import type { ReportLine, SalesReport } from './SalesReport'
import type { StockValue } from './StockValue'

/**
 * The half in revenue shows the rounding: 1000.5 less 875 is 125.5, written as 126, and the margin
 * of 12.54 % as 12,5.
 */
const line = (label: string, values: Partial<ReportLine> = {}): ReportLine => ({
  label,
  quantity: 1.5,
  revenue: 1000.5,
  cost: 875,
  revenueWithoutCost: 0,
  ...values,
})

const nothing: SalesReport = {
  salesCount: 0,
  totalSales: 0,
  taxCollected: 0,
  discountsGranted: 0,
  itemRevenue: 0,
  itemCost: 0,
  returnsCount: 0,
  returnedRevenue: 0,
  returnedCost: 0,
  returnedTax: 0,
  cancelledLater: { count: 0, total: 0, tax: 0 },
  earlierCancelled: { count: 0, total: 0, tax: 0 },
  linesWithoutCost: 0,
  revenueWithoutCost: 0,
  productsWithoutCost: [],
  paymentsByMethod: new Map(),
  paidLater: new Map(),
  paidToColleagues: new Map(),
  debtsCollected: new Map(),
  debtsReturned: 0,
  debtsReturnedLater: 0,
  refusedLater: 0,
  creditDue: 0,
  byProduct: [],
  byCategory: [],
  byDay: [],
}
const emptyStock: StockValue = {
  valueAtCost: 0,
  valueAtSalePrice: 0,
  productsInStock: 0,
  productsMissingCost: 0,
  negativeStockProducts: 0,
  byCategory: [],
  topProducts: [],
}

/**
 * Splits at the row ending only, so a carriage return inside a name doesn't cut its row.
 */
const written = (report: Partial<SalesReport>) =>
  reportCsv({ period: 'Hier (13/05/2026)', report: { ...nothing, ...report }, stock: emptyStock }).split('\r\n')

test('a period without sales has every heading, and nothing under it', () => {
  const rows = written({})
  expect(rows.slice(0, 6)).toEqual([
    '\ufeffRapport des ventes et du bénéfice',
    'Période;Hier (13/05/2026)',
    '',
    'RÉSUMÉ',
    'Nombre de ventes;0',
    "Chiffre d'affaires TTC;0",
  ])
  // Without revenue the margin is left blank, not written as 0.
  expect(rows).toContain('Marge (%);')
  // Compares everything to the end of the file, so an added row fails here. The time of the stock
  // is matched by its form, as it comes from the clock.
  expect(rows.slice(rows.indexOf('ENCAISSEMENTS'))).toEqual([
    'ENCAISSEMENTS',
    'Reste à encaisser (crédit);0',
    '',
    'ARTICLES;Quantité;CA HT;Coût;Bénéfice;Marge (%)',
    '',
    'CATÉGORIES;Quantité;CA HT;Coût;Bénéfice;Marge (%)',
    '',
    'JOURS;Ventes;CA TTC;CA HT;Bénéfice',
    '',
    expect.stringMatching(/^Stock à ce jour;\d\d\/\d\d\/\d{4} \d\d:\d\d$/),
    "VALEUR DU STOCK;Articles;Au prix d'achat;Au prix de vente",
    'Total;0;0;0',
  ])
  const cancelled = written({ earlierCancelled: { count: 2, total: 1180, tax: 180 } })
  expect(cancelled).toContain('Ventes antérieures annulées (2);1180')
  expect(cancelled).toContain('Ventes antérieures annulées, dont taxes;180')
  // Returns alone change the heading of the profit by day.
  expect(written({ returnedRevenue: 900 })).toContain('JOURS;Ventes;CA TTC;CA HT;Bénéfice avant retours')
})

test('names are quoted where they must be, and never run as formulas; figures stay figures', () => {
  const byProduct = [
    line('Sirop; "doux"'),
    line('=HYPERLINK("x")', { quantity: -2, revenue: -300, cost: -400 }),
    line('a\rb\r=c', { revenue: 0, cost: 10 }),
  ]
  const rows = written({ byProduct, paymentsByMethod: new Map([['+225', -0.5]]) })
  // Skips the heading and takes the three products, which come out in the order 126, 100, -10 of
  // their profits.
  const products = rows.slice(rows.findIndex(row => row.startsWith('ARTICLES')) + 1).slice(0, 3)
  expect(products).toEqual([
    '"Sirop; ""doux""";1,5;1001;875;126;12,5',
    `"'=HYPERLINK(""x"")";-2;-300;-400;100;`,
    "a\rb\r'=c;1,5;0;10;-10;",
  ])
  // The sign in the name gets an apostrophe, while the amount stays a number: -0.5 is rounded away
  // from zero to -1.
  expect(rows).toContain("'+225;-1")
})

/*
 * Writes the sales report and the stock value as one semicolon-separated text. The sections are
 * first gathered as rows of raw cells, with an empty row between them; amounts are rounded and
 * product, category and payment names guarded at this stage. Only at the end are cells quoted
 * where needed and joined, so a row added to the list needs no quoting of its own.
 */
import { formatDate, formatDateTime, formatQuantity } from '../common/format'
import { roundHalfAway } from '../common/roundHalfAway'
import { percentDigits } from './percentText'
import {
  byProfit,
  cancelledApart,
  collectedApart,
  marginPercent,
  netCost,
  netRevenue,
  netTrade,
  profitBeforeReturns,
  profitOf,
  type ReportLine,
  type SalesReport,
} from './SalesReport'
import type { StockValue } from './StockValue'

export interface ReportExport {
  /** The period, as it is told. */
  period: string
  /**
   * Covers the period, while the stock is that of the moment of export.
   */
  report: SalesReport
  stock: StockValue
}

/** The whole report for a spreadsheet. */
export function reportCsv({ period, report, stock }: ReportExport): string {
  const rows = [
    ['Rapport des ventes et du bénéfice'],
    ['Période', period],
    [],
    ['RÉSUMÉ'],
    ['Nombre de ventes', report.salesCount],
    ["Chiffre d'affaires TTC", amount(report.totalSales)],
    ['CA hors taxes (remises déduites)', amount(report.itemRevenue)],
    ['Retours', amount(report.returnedRevenue)],
    ['CA net', amount(netRevenue(report))],
    ["Coût d'achat des ventes", amount(netCost(report))],
    ['Bénéfice brut', amount(profitOf(netTrade(report)))],
    ['Marge (%)', margin(netTrade(report))],
    ['Remises', amount(report.discountsGranted)],
    ['Taxes collectées', amount(report.taxCollected)],
    ...(report.returnedTax > 0 ? [['Taxes rendues (retours)', amount(report.returnedTax)]] : []),
    ...cancelledApart(report).map(cancelled => [cancelled.label, amount(cancelled.amount)]),
    ["CA vendu sans prix d'achat", amount(report.revenueWithoutCost)],
    [],
    ['ENCAISSEMENTS'],
    ...[...report.paymentsByMethod].map(([method, paid]) => [text(method), amount(paid)]),
    ...collectedApart(report).map(paid => [text(paid.label), amount(paid.amount)]),
    ['Reste à encaisser (crédit)', amount(report.creditDue)],
    [],
    ['ARTICLES', 'Quantité', 'CA HT', 'Coût', 'Bénéfice', 'Marge (%)'],
    ...byProfit(report.byProduct).map(lineCells),
    [],
    ['CATÉGORIES', 'Quantité', 'CA HT', 'Coût', 'Bénéfice', 'Marge (%)'],
    ...byProfit(report.byCategory).map(lineCells),
    [],
    ['JOURS', 'Ventes', 'CA TTC', 'CA HT', report.returnedRevenue > 0 ? profitBeforeReturns : 'Bénéfice'],
    ...report.byDay.map(day => [
      formatDate(day.day),
      day.salesCount,
      amount(day.salesTotal),
      amount(day.revenue),
      amount(profitOf(day)),
    ]),
    [],
    // Whatever the period: nobody is to take it for the stock of its last day.
    ['Stock à ce jour', formatDateTime(new Date())],
    ['VALEUR DU STOCK', 'Articles', "Au prix d'achat", 'Au prix de vente'],
    ...stock.byCategory.map(value => [
      text(value.category),
      value.productCount,
      amount(value.valueAtCost),
      amount(value.valueAtSalePrice),
    ]),
    ['Total', stock.productsInStock, amount(stock.valueAtCost), amount(stock.valueAtSalePrice)],
  ]
  // The leading mark tells a spreadsheet that the text is UTF-8, without which accents may come
  // out wrong. Semicolons part the cells because the comma is the decimal sign, as in 12,5.
  return `\ufeff${rows.map(cells => cells.map(csvCell).join(';')).join('\r\n')}`
}

/**
 * The order must match the headings of both ARTICLES and CATÉGORIES. Profit is rounded after the
 * subtraction, so it can differ by one from the cells beside it: 100.4 less 50.6 is written as 50,
 * next to 100 and 51.
 */
const lineCells = (line: ReportLine) => [
  text(line.label),
  formatQuantity(line.quantity),
  amount(line.revenue),
  amount(line.cost),
  amount(profitOf(line)),
  margin(line),
]

/**
 * Gives whole numbers without a currency or grouping, so that a spreadsheet can add them up.
 */
const amount = roundHalfAway

/**
 * An empty cell stands for no margin, as with zero or negative revenue; a 0 would read as a real
 * result.
 */
function margin(trade: Parameters<typeof marginPercent>[0]): string {
  const percent = marginPercent(trade)
  return percent === undefined ? '' : percentDigits(percent)
}

/**
 * A name that somebody else wrote must not run as a formula: an apostrophe keeps it a text. To a spreadsheet a carriage
 * return begins a cell, too.
 */
const text = (name: string) => name.replace(/(?:^|\r)\s*(?=[=+\-@])/g, before => `${before}'`)

/**
 * Runs after the names are guarded, so the apostrophe ends up inside the quotes. A quote within
 * the cell is doubled: Sirop; "doux" becomes "Sirop; ""doux""".
 */
const csvCell = (cell: string | number) =>
  /[;"\n]/.test(String(cell)) ? `"${String(cell).replaceAll('"', '""')}"` : String(cell)

/*
 * Lays out the sales report as an A4 document for pdfmake. It goes from the shop and the period to
 * the key figures, the profit calculation, payments, products, categories and days, and ends with
 * the present stock. Small functions turn the report into rows of finished text, and one shared
 * table builder gives those rows their look and their page breaks. Sections that may be absent
 * come as lists spread into the content, so that an empty list leaves no trace.
 */
import type { Content, ContentTable, TableCell, TDocumentDefinitions } from 'pdfmake/interfaces'
import { formatDate, formatDateTime, formatMoney, formatQuantity } from '../common/format'
import { a4Page } from '../common/pdfPage'
import { pdfColors, thinlyRuled } from '../common/pdfPieces'
import { marginText } from './percentText'
import type { ReportExport } from './reportCsv'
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
import { potentialProfit, type StockValue } from './StockValue'

/**
 * Caps the product table at the first 40 that byProfit gives; the CSV export lists them all.
 */
export const mostProducts = 40
/**
 * Limits the names in the note on missing costs: of 10 products, the first 8 are named.
 */
const mostNamed = 8
/** A table of so many stays on one page. */
const fewRows = 12

/** The report on paper. */
export function reportDocument({
  shopName,
  period,
  report,
  stock,
}: ReportExport & { shopName: string }): TDocumentDefinitions {
  return {
    ...a4Page,
    defaultStyle: { fontSize: 9 },
    // No title without what it stands over.
    pageBreakBefore: (node, { getFollowingNodesOnPage }) =>
      node.headlineLevel === 1 && getFollowingNodesOnPage().length === 0,
    content: [
      head(shopName, period),
      figures(report),
      pdfSectionTitle('Calcul du bénéfice'),
      pdfTable(['', 'Montant'], profitRows(report)),
      ...withoutCostNote(report),
      pdfSectionTitle('Encaissements des ventes'),
      pdfTable(['Moyen de paiement', 'Montant'], paymentRows(report)),
      pdfSectionTitle('Bénéfice par article'),
      pdfTable(
        ['Article', 'Qté', 'CA HT', 'Coût', 'Bénéfice', 'Marge'],
        byProfit(report.byProduct)
          .slice(0, mostProducts)
          .map(line => [line.label, formatQuantity(line.quantity), ...tradeCells(line)]),
      ),
      pdfSectionTitle('Bénéfice par catégorie'),
      pdfTable(
        ['Catégorie', 'CA HT', 'Coût', 'Bénéfice', 'Marge'],
        byProfit(report.byCategory).map(line => [line.label, ...tradeCells(line)]),
      ),
      ...(report.byDay.length >= 2 ? [pdfSectionTitle('Par jour'), daysTable(report)] : []),
      pdfSectionTitle('Valeur du stock (à ce jour)'),
      pdfTable(['', 'Montant'], stockRows(stock)),
    ],
  }
}

/**
 * A table of a single row, used to set the shop on the left and the report's title, period and
 * time of printing on the right.
 */
const head = (shopName: string, period: string): Content => ({
  layout: {
    hLineWidth: (line, { table }) => (line === table.body.length ? 0.5 : 0),
    vLineWidth: () => 0,
    hLineColor: pdfColors.border,
    paddingLeft: () => 0,
    paddingRight: () => 0,
    paddingBottom: () => 10,
  },
  table: {
    widths: ['*', 'auto'],
    body: [
      [
        { text: shopName, bold: true, fontSize: 18 },
        {
          alignment: 'right',
          noWrap: true,
          stack: [
            { text: 'Rapport des ventes et du bénéfice', fontSize: 12 },
            { text: period, color: pdfColors.label, fontSize: 10 },
            { text: `Édité le ${formatDateTime(new Date())}`, color: pdfColors.label, fontSize: 8 },
          ],
        },
      ],
    ],
  },
})

/**
 * The last two boxes are fixed at 95 wide, and the two with amounts share what is left, as columns
 * without a width do.
 */
const figures = (report: SalesReport): Content => ({
  margin: [0, 12, 0, 0],
  columnGap: 8,
  columns: [
    pdfFigureBox("Chiffre d'affaires TTC", formatMoney(report.totalSales)),
    pdfFigureBox('Bénéfice brut', formatMoney(profitOf(netTrade(report)))),
    { ...pdfFigureBox('Marge', marginText(marginPercent(netTrade(report)), '-')), width: 95 },
    { ...pdfFigureBox('Ventes', String(report.salesCount)), width: 95 },
  ],
})

/**
 * A table of one cell, which gives the figure a ruled frame.
 */
const pdfFigureBox = (label: string, value: string): ContentTable => ({
  layout: thinlyRuled,
  table: {
    widths: ['*'],
    body: [
      [
        {
          stack: [
            { text: label, color: pdfColors.label, fontSize: 8 },
            { text: value, bold: true, fontSize: 12 },
          ],
          margin: 4,
        },
      ],
    ],
  },
})

/**
 * The headline level is what the page break rule of the document looks for. Without it a title
 * could be left alone at the foot of a page.
 */
const pdfSectionTitle = (text: string): Content => ({
  text,
  bold: true,
  fontSize: 14,
  margin: [0, 18, 0, 8],
  headlineLevel: 1,
})

/** The first column names, the others hold figures. */
function pdfTable(titles: string[], rows: string[][]): Content {
  // Figures stay on one line at the right. The first column is free to wrap, as it takes the
  // remaining width.
  const aligned = (text: string, column: number): TableCell =>
    column === 0 ? { text } : { text, alignment: 'right', noWrap: true }
  // Head cells go through the same alignment as the rows, so that titles stand over their figures.
  const headCells = titles.map((text, column) => ({
    ...(aligned(text, column) as object),
    bold: true,
    fillColor: pdfColors.stripe,
  }))
  // Up to 12 rows the table moves whole to the next page if it doesn't fit. From 13 on it may be
  // split: the head is repeated on the new page, the first row stays with the head, and no single
  // row is cut in two.
  return {
    layout: thinlyRuled,
    unbreakable: rows.length <= fewRows,
    table: {
      headerRows: 1,
      keepWithHeaderRows: 1,
      dontBreakRows: true,
      widths: titles.map((_, column) => (column === 0 ? '*' : 'auto')),
      body: [headCells as TableCell[], ...rows.map(row => row.map(aligned))],
    },
  }
}

/**
 * Fills the last four columns of both the product and the category table, so a change here needs
 * new titles in both.
 */
const tradeCells = (line: ReportLine) => [
  formatMoney(line.revenue),
  formatMoney(line.cost),
  formatMoney(profitOf(line)),
  marginText(marginPercent(line), '-'),
]

/**
 * Reads from top to bottom as a calculation. The signs stand in the labels and not in the amounts:
 * returns of 900 are written as 900 after "- Retours". Rows on returns and returned taxes appear
 * only when there is something to tell.
 */
function profitRows(report: SalesReport): string[][] {
  const { itemRevenue, returnsCount, returnedRevenue, returnedTax, discountsGranted, taxCollected } = report
  return [
    ['CA hors taxes (remises déduites)', formatMoney(itemRevenue)],
    ...(returnedRevenue > 0 ? [[`- Retours (${returnsCount})`, formatMoney(returnedRevenue)]] : []),
    ['= CA net', formatMoney(netRevenue(report))],
    ["- Coût d'achat des articles vendus", formatMoney(netCost(report))],
    ['= Bénéfice brut', formatMoney(profitOf(netTrade(report)))],
    ['Marge sur CA', marginText(marginPercent(netTrade(report)), '-')],
    ['Remises accordées', formatMoney(discountsGranted)],
    ['Taxes collectées', formatMoney(taxCollected)],
    ...(returnedTax > 0 ? [['Taxes rendues (retours)', formatMoney(returnedTax)]] : []),
    ...cancelledApart(report).map(({ label, amount }) => [label, formatMoney(amount)]),
  ]
}

/**
 * Comes back as a list to be spread into the content: empty when all lines have a cost, otherwise
 * a single paragraph. A missing cost makes the profit look too high, which is why the note follows
 * the calculation.
 */
function withoutCostNote({ linesWithoutCost, revenueWithoutCost, productsWithoutCost }: SalesReport): Content[] {
  if (linesWithoutCost === 0) return []
  const names = productsWithoutCost.slice(0, mostNamed).join(', ')
  const text = `Attention : ${linesWithoutCost} ligne(s) vendue(s) sans prix d'achat (${formatMoney(revenueWithoutCost)} de CA). Le bénéfice est surestimé d'autant. Articles : ${names}.`
  return [{ text, color: '#b45309', fontSize: 8, margin: [0, 6, 0, 0] }]
}

/**
 * What is still owed is listed only when above 0, unlike in the CSV export, where the row is
 * always there.
 */
const paymentRows = (report: SalesReport) => [
  ...[...report.paymentsByMethod].map(([method, amount]) => [method, formatMoney(amount)]),
  ...collectedApart(report).map(({ label, amount }) => [label, formatMoney(amount)]),
  ...(report.creditDue > 0 ? [['Reste à encaisser (crédit)', formatMoney(report.creditDue)]] : []),
]

/**
 * Used only from two days on, since a single day would repeat the totals. The profit by day is the
 * one before returns, so its title says so once the report has any.
 */
const daysTable = ({ byDay, returnedRevenue }: SalesReport) =>
  pdfTable(
    ['Jour', 'Ventes', 'CA TTC', returnedRevenue > 0 ? profitBeforeReturns : 'Bénéfice'],
    byDay.map(day => [
      formatDate(day.day),
      String(day.salesCount),
      formatMoney(day.salesTotal),
      formatMoney(profitOf(day)),
    ]),
  )

/**
 * These figures are those of the moment, whatever the period of the report, as the section title
 * tells the reader.
 */
const stockRows = (stock: StockValue) => [
  ["Au prix d'achat", formatMoney(stock.valueAtCost)],
  ['Au prix de vente', formatMoney(stock.valueAtSalePrice)],
  ['Bénéfice potentiel', formatMoney(potentialProfit(stock))],
  ['Articles en stock', String(stock.productsInStock)],
]

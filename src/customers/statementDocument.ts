/*
 * Lays out a customer's account statement as a pdfmake A4 document: a header with the shop, a
 * ruled box with the customer beside the situation, the table of entries, then the totals. Data
 * flows one way, from the statement into small builders that return content and change nothing.
 * The table's widths, its head and its rows are set in three places and have to agree.
 */
import type { Content, TableCell, TDocumentDefinitions } from 'pdfmake/interfaces'
import { formatDate, formatMoney } from '../common/format'
import { a4Page } from '../common/pdfPage'
import { aboveEnding, ending, given, keepEnding, labelRow, pdfColors, thinlyRuled } from '../common/pdfPieces'
import { type AccountStatement, isInFavour, type StatementLine, statementBalance } from './AccountStatement'

interface StatementData {
  statement: AccountStatement
  shop: { name: string; address: string | null; phone: string | null }
}

export function statementDocument({ statement, shop }: StatementData): TDocumentDefinitions {
  const { lines } = statement
  // Sums one side over the lines; without lines the start value gives a total of zero.
  const total = (side: 'debit' | 'credit') => formatMoney(lines.reduce((sum, line) => sum + line[side], 0))
  return {
    ...a4Page,
    defaultStyle: { fontSize: 10 },
    pageBreakBefore: keepEnding,
    content: [
      {
        columnGap: 16,
        columns: [
          [{ text: shop.name, bold: true, fontSize: 18 }, ...given(shop.address), ...given(shop.phone, 'Tél. ')],
          {
            width: 'auto',
            alignment: 'right',
            noWrap: true,
            stack: [{ text: 'RELEVÉ DE COMPTE', bold: true, fontSize: 14 }, `au ${formatDate(new Date())}`],
          },
        ],
      },
      {
        margin: [0, 16],
        layout: {
          hLineColor: pdfColors.rule,
          vLineColor: pdfColors.rule,
          paddingTop: () => 10,
          paddingBottom: () => 10,
        },
        table: {
          widths: ['*'],
          body: [[{ columns: [customerBlock(statement), situationBlock(statement)], columnGap: 24, margin: [6, 0] }]],
        },
      },
      aboveEnding({
        fontSize: 9,
        layout: thinlyRuled,
        table: { widths: [58, '*', 58, 76, 76, 76], body: [tableHead, ...lines.map(tableRow)] },
      }),
      ending([
        {
          text: `Total achats ${total('debit')}  ·  Total réglé ${total('credit')}`,
          alignment: 'right',
          color: pdfColors.label,
          fontSize: 9,
          margin: [0, 8, 0, 0],
        },
      ]),
    ],
  }
}

function customerBlock({ situation: { customer } }: AccountStatement): Content {
  const { name, code, phone, address } = customer
  return [{ text: name, bold: true, fontSize: 13 }, `Client ${code}`, ...given(phone, 'Tél. '), ...given(address)]
}

function situationBlock(statement: AccountStatement): Content {
  const { customer, overdueCount, overdueAmount, maxDaysLate, nextDueDate } = statement.situation
  const { creditLimit, paymentTermDays } = customer
  // The sign only chooses the label: the amount is shown without it, as 'Avoir' in the customer's
  // favour and as 'Solde dû' otherwise.
  const balance = statementBalance(statement)
  const rows: [label: string, value: string, bold?: boolean][] = [
    [isInFavour(balance) ? 'Avoir' : 'Solde dû', formatMoney(Math.abs(balance)), true],
  ]
  // Overdue debt comes first: the next due date shows only when nothing is overdue, and with
  // neither there is no such row.
  if (overdueCount > 0) rows.push(['Dont échu', `${formatMoney(overdueAmount)} (${maxDaysLate} j de retard)`])
  else if (nextDueDate) rows.push(['Prochaine échéance', formatDate(nextDueDate)])
  // Null means no ceiling, while 0 is printed as an amount.
  rows.push(['Plafond de crédit', creditLimit === null ? 'Sans plafond' : formatMoney(creditLimit)])
  // A customer without a term of their own is shown 30 days.
  rows.push(['Délai de paiement', `${paymentTermDays ?? 30} jours`])
  return rows.map(([label, value, bold]) => labelRow(label, value, { bold }))
}

/**
 * Six titles for six widths, in the order of the cells in tableRow. Columns from index 3 on hold
 * amounts and align right, as their cells do.
 */
const tableHead: TableCell[] = ['Date', 'Opération', 'Échéance', 'Débit', 'Crédit', 'Solde'].map((text, column) => ({
  text,
  bold: true,
  fillColor: pdfColors.stripe,
  alignment: column > 2 ? 'right' : 'left',
}))

function tableRow({ date, label, dueDate, debit, credit, balance }: StatementLine): TableCell[] {
  const amount = (text: string): TableCell => ({ text, alignment: 'right', noWrap: true })
  // A missing date or amount still yields a cell, as pdfmake needs one per column. The balance is
  // printed even at zero.
  return [
    formatDate(date),
    label,
    dueDate ? formatDate(dueDate) : '',
    amount(debit > 0 ? formatMoney(debit) : ''),
    amount(credit > 0 ? formatMoney(credit) : ''),
    amount(formatMoney(balance)),
  ]
}

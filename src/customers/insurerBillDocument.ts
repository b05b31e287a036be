/*
 * Lays out an insurer's bill as an A4 pdfmake document: shop and bill header, a table with one row
 * for each covered sale, then the total in figures and words with room for signatures. The
 * `columns` list drives the widths, the titles and the alignment, and lineRow fills its cells by
 * position, so the two must change together. Dates, addresses and payment details that are missing
 * leave out their line.
 */
import type { TableCell, TDocumentDefinitions } from 'pdfmake/interfaces'
import { amountInWords } from '../common/amountInWords'
import { formatDate, formatMoney, formatQuantity } from '../common/format'
import {
  aboveEnding,
  breakable,
  ending,
  given,
  keepEnding,
  layOutWords,
  pdfColors,
  thinlyFramedCells,
} from '../common/pdfPieces'
import { billedFor, type CoverageRow, type InsurerBillDetails } from './InsurerBill'

interface InsurerBillData {
  bill: InsurerBillDetails
  shop: { name: string; address: string | null; phone: string | null; paymentDetails: string | null }
}

const margin = 28

/** The paper that goes to the insurer: what was billed, whatever was paid or refused since. */
export function insurerBillDocument({ bill: details, shop }: InsurerBillData): TDocumentDefinitions {
  // The total comes ready from the bill's summary and is not added up from the rows here.
  const { bill, insurer, coverages, billedAmount } = details
  const { number, periodFrom, periodTo, sentAt, dueDate } = bill
  return {
    pageSize: 'A4',
    pageMargins: margin,
    defaultStyle: { fontSize: 10 },
    // pdfmake calls this for each page, once it knows how many there are. The side margins are
    // repeated because the footer does not take them from pageMargins.
    footer: (page, pages) => ({
      columns: [`${number} · ${insurer.name}`, { text: `Page ${page}/${pages}`, width: 'auto' }],
      fontSize: 8,
      color: pdfColors.label,
      margin: [margin, 8, margin, 0],
    }),
    pageBreakBefore: keepEnding,
    content: [
      {
        columnGap: 16,
        columns: [
          [{ text: shop.name, bold: true, fontSize: 16 }, ...given(shop.address), ...given(shop.phone, 'Tél. ')],
          {
            width: 'auto',
            alignment: 'right',
            noWrap: true,
            stack: [
              { text: 'BORDEREAU DE TIERS PAYANT', bold: true, fontSize: 14, color: pdfColors.accent },
              `N° ${number}`,
              `Ventes du ${formatDate(periodFrom)} au ${formatDate(periodTo)}`,
              ...(sentAt ? [`Envoyé le ${formatDate(sentAt)}`] : []),
            ],
          },
        ],
      },
      { text: `À l'attention de ${insurer.name}`, bold: true, fontSize: 11, margin: [0, 12, 0, 0] },
      ...given(insurer.address).map(text => ({ text, fontSize: 9 })),
      aboveEnding({
        margin: [0, 10],
        fontSize: 8.5,
        layout: thinlyFramedCells(4),
        table: {
          widths: columns.map(({ width }) => width),
          body: [titles, ...coverages.map(lineRow)],
        },
      }),
      ending([
        { text: `Total à régler : ${formatMoney(billedAmount)}`, bold: true, fontSize: 13, alignment: 'right' },
        {
          text: `Arrêté le présent bordereau à la somme de : ${amountInWords(billedAmount)}.`,
          bold: true,
          margin: [0, 6, 0, 0],
        },
        ...given(dueDate && `Règlement attendu avant le ${formatDate(dueDate)}.`).map(smallLine),
        ...given(shop.paymentDetails).map(smallLine),
        {
          columns: ['Cachet et signature du pharmacien', { text: "Reçu par l'organisme, le", alignment: 'right' }],
          margin: [0, 24, 0, 0],
        },
      ]),
    ],
  }
}

/**
 * The cast keeps the margin a tuple of four: inferred as number[], it would not fit pdfmake's
 * type.
 */
const smallLine = (text: string) => ({ text, fontSize: 9, margin: [0, 4, 0, 0] as [number, number, number, number] })

/** Padding and lines come on top of these widths. What has none of its own stays on one line. */
const columns: { title: string; width: number | string; isFigure?: boolean }[] = [
  { title: 'N°', width: 'auto' },
  { title: 'Date', width: 'auto' },
  { title: 'Ticket', width: 'auto' },
  { title: 'Patient', width: '*' },
  { title: 'Matricule', width: 40 },
  { title: 'Assuré principal', width: 46 },
  { title: 'N° de bon', width: 32 },
  { title: 'Base', width: 'auto', isFigure: true },
  { title: 'Taux', width: 'auto', isFigure: true },
  { title: 'Part assureur', width: 'auto', isFigure: true },
]

const alignmentOf = (column: number) => (columns[column]!.isFigure ? 'right' : 'left')

/**
 * Built while the module loads, so `columns` and `alignmentOf` have to stand above it. smallLine
 * and lineRow are reached only when a bill is drawn, and may come after the function that uses
 * them.
 */
const titles = columns.map(
  ({ title }, column): TableCell => ({
    text: title,
    bold: true,
    color: 'white',
    fillColor: pdfColors.accent,
    alignment: alignmentOf(column),
  }),
)

/** Beside large amounts a long name has no room on one line: it gives way, before the amounts leave the page. */
const breakLongNames = (text: string) => layOutWords(text, /([^\s-]{11,})/, breakable)

function lineRow({ coverage, base, sale }: CoverageRow, index: number): TableCell[] {
  const { patientName, memberNumber, holderName, voucherNumber, rate } = coverage
  // One text for each entry of `columns`, in the same order. A missing number becomes an empty
  // cell instead of being dropped, since a shorter row would shift the amounts under the wrong
  // titles.
  const texts = [
    String(index + 1),
    formatDate(sale.createdAt),
    sale.reference,
    breakLongNames(patientName),
    memberNumber ?? '',
    holderName ?? '',
    voucherNumber ?? '',
    formatMoney(base),
    `${formatQuantity(rate)} %`,
    formatMoney(billedFor(coverage)),
  ]
  // Only columns of automatic width refuse to wrap. The patient's name and the columns of fixed
  // width may run over several lines, which leaves the amounts whole. The last cell, the insurer's
  // share, is bold.
  return texts.map((text, column) => ({
    text,
    alignment: alignmentOf(column),
    noWrap: columns[column]!.width === 'auto',
    bold: column === texts.length - 1,
  }))
}

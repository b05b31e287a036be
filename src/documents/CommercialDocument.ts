/*
 * Turns an invoice, quote or proforma into the layout that pdfmake prints on A4.
 * commercialDocument puts the blocks in order, from the shop and the client through the lines to
 * the totals and closing sentence, and small helpers build each one. Amounts are taken from the
 * document, except each line's subtotal and the tax per rate, which are worked out from the lines.
 * Optional parts spread an empty list when there is nothing to show.
 */
import type { Column, Content, TDocumentDefinitions } from 'pdfmake/interfaces'
import { lineSubtotal, lineTax, type Priced } from '../cart/Cart'
import { amountInWords } from '../common/amountInWords'
import { formatDate, formatMoney, formatQuantity, formatUnitPrice } from '../common/format'
import { boxAtRight, ending, given, keepEnding, labelRow, linesTable, pdfColors, shopBlock } from '../common/pdfPieces'
import { roundHalfAway } from '../common/roundHalfAway'
import type { DocumentHeader } from '../settings/host/ShopIdentity'

/**
 * The closing sentences are written out in full because French agrees them with the noun: "Arrêtée
 * la" but "Arrêté le".
 */
const DocumentKind = {
  invoice: { title: 'FACTURE', closing: 'Arrêtée la présente facture à la somme de' },
  quote: { title: 'DEVIS', closing: 'Arrêté le présent devis à la somme de' },
  proforma: { title: 'FACTURE PROFORMA', closing: 'Arrêtée la présente facture proforma à la somme de' },
}
type DocumentKind = keyof typeof DocumentKind

export interface CommercialDocumentLine extends Priced {
  description: string
}

/** An invoice or a quote. Its figures are printed as they are: the record that they come from counts. */
export interface CommercialDocument {
  /**
   * Chooses the wording and also how tax is rounded: only 'invoice' rounds by line, so a proforma
   * counts as a quote does.
   */
  kind: DocumentKind
  number: string
  date: Date
  clientName: string
  clientAddress?: string | null
  clientPhone?: string | null
  clientTaxId?: string | null
  lines: CommercialDocumentLine[]
  subtotal: number
  discount: number
  /**
   * Not printed itself: it only decides whether "Exonéré" appears. The tax rows come from the
   * lines.
   */
  taxAmount: number
  total: number
  dueDate?: Date | null
  validUntil?: Date | null
  paidAmount?: number
  /** Such as the parts that insurers pay. */
  deductions?: { label: string; amount: number }[]
  /**
   * Printed as given, not worked out from the total, payments and deductions. At 0 or absent, its
   * row is left out.
   */
  remainingAmount?: number
  ticketReference?: string
  notes?: string | null
  /** It no longer asks for money. */
  isCancelled?: boolean
}

/**
 * In points. The footer's height is added to the bottom margin, or the content would run into it.
 */
const [sideMargin, edgeMargin, footerHeight] = [36, 32, 34]
/**
 * 595.28 points is the width of A4, which leaves 523.28 between the margins.
 */
const contentWidth = 595.28 - 2 * sideMargin

export function commercialDocument(data: {
  document: CommercialDocument
  header: DocumentHeader
}): TDocumentDefinitions {
  const { document, header } = data
  // A cancelled document gets the red mark on top and loses its payment terms, but keeps its
  // figures.
  const { isCancelled } = document
  const { paymentDetails, invoiceFooter, email } = header.shopInfo
  return {
    pageSize: 'A4',
    pageMargins: [sideMargin, edgeMargin, sideMargin, edgeMargin + footerHeight],
    // A function, as the number of pages is known only once pdfmake has laid out the content.
    footer: (page, pages) => pageFooter(document.number, header, `${page}/${pages}`),
    pageBreakBefore: keepEnding,
    content: [
      ...(isCancelled ? [cancelledMark] : []),
      { columns: [shopBlock(header, email), documentBlock(document)], columnGap: 16 },
      above(18, boxAtRight(250, 10, clientLines(document))),
      above(18, linesOf(document)),
      ending([
        above(12, { columns: [notesBlock(document), totalsBlock(document)], columnGap: 16 }),
        above(14, { text: closingSentence(document), fontSize: 10, bold: true }),
        ...(isCancelled ? [] : paymentTerms(paymentDetails, invoiceFooter)),
        ...(document.kind === 'invoice' ? [] : [above(24, boxAtRight(230, 8, [approval], 70))]),
      ]),
    ],
  }
}

const cancelledMark: Content = { text: 'ANNULÉE', fontSize: 20, bold: true, color: '#c62828', margin: [0, 0, 0, 12] }

const paymentTerms = (paymentDetails: string | null, invoiceFooter: string | null): Content[] => [
  ...given(paymentDetails).map(text => above(12, { stack: [caption('Règlement'), { text, fontSize: 9 }] })),
  ...given(invoiceFooter).map(text => above(8, { text, fontSize: 9 })),
]

const above = (gap: number, content: Content): Content => ({ stack: [content], margin: [0, gap, 0, 0] })
const caption = (text: string): Content => ({ text, fontSize: 8, color: pdfColors.label })
const approval: Content = { text: 'Bon pour accord\nDate et signature du client', fontSize: 9, color: pdfColors.label }

function pageFooter(number: string, { name, shopInfo }: DocumentHeader, page: string): Content {
  const { ncc, rccm, taxRegime } = shopInfo
  // The shop's name is printed here only beside at least one legal mention; without any, the page
  // number stands alone.
  const legal = [...given(ncc, 'NCC : '), ...given(rccm, 'RCCM : '), ...given(taxRegime, 'Régime : ')]
  const rule = {
    type: 'line',
    x1: 0,
    y1: 0,
    x2: contentWidth,
    y2: 0,
    lineWidth: 0.5,
    lineColor: pdfColors.rule,
  } as const
  return {
    fontSize: 8,
    color: pdfColors.label,
    margin: [sideMargin, 0],
    stack: [
      { canvas: [rule], margin: [0, 0, 0, 4] },
      ...(legal.length > 0 ? [{ text: [name, ...legal].join('  ·  '), alignment: 'center' } as const] : []),
      { text: `${number}  ·  page ${page}`, alignment: 'right' },
    ],
  }
}

function documentBlock(document: CommercialDocument): Column {
  const { kind, number, date, validUntil, dueDate, ticketReference } = document
  // "FACTURE PROFORMA" has 16 characters and gets size 15 to suit the column of 210 points;
  // "FACTURE" and "DEVIS" get 20.
  const { title } = DocumentKind[kind]
  return {
    width: 210,
    stack: [
      {
        text: title,
        fontSize: title.length > 10 ? 15 : 20,
        bold: true,
        color: pdfColors.accent,
        alignment: 'right',
        margin: [0, 0, 0, 4],
      },
      labelRow('N°', number, { bold: true }),
      labelRow('Date', formatDate(date)),
      ...(validUntil ? [labelRow("Valable jusqu'au", formatDate(validUntil))] : []),
      ...(dueDate ? [labelRow('Échéance', formatDate(dueDate))] : []),
      ...given(ticketReference).map(reference => labelRow('Ticket', reference)),
    ],
  }
}

function clientLines({ clientName, clientAddress, clientPhone, clientTaxId }: CommercialDocument): Content[] {
  return [
    caption('CLIENT'),
    { text: clientName, bold: true },
    ...given(clientAddress),
    ...given(clientPhone, 'Tél. '),
    ...given(clientTaxId, 'NCC : '),
  ]
}

const columns = [
  { title: 'Désignation', weight: 4 },
  { title: 'Qté', weight: 0.8 },
  { title: 'PU HT', weight: 1.5 },
  { title: 'TVA', weight: 0.8 },
  { title: 'Montant HT', weight: 1.6 },
]

/**
 * The cells follow the order of columns above: whoever moves or adds one there must do the same
 * here.
 */
function linesOf({ lines }: CommercialDocument): Content {
  const row = (line: CommercialDocumentLine) => [
    line.description,
    formatQuantity(line.quantity),
    formatUnitPrice(line.unitPrice),
    line.taxRate > 0 ? percent(line.taxRate) : '-',
    formatMoney(lineSubtotal(line)),
  ]
  return linesTable(columns, contentWidth, lines.map(row))
}

/** 18 gives "18 %", 5.5 gives "5,5 %". */
function percent(rate: number): string {
  // Rounds to one decimal: 19.25 becomes 192.5, then 193, and gives "19,3 %".
  return `${formatQuantity(roundHalfAway(rate * 10) / 10)} %`
}

/**
 * Takes the width that the totals leave. Without notes the empty column remains, and keeps the
 * totals at the right.
 */
const notesBlock = ({ notes }: CommercialDocument): Column => ({
  width: '*',
  stack: given(notes).flatMap(text => [caption('Notes'), { text, fontSize: 9 }]),
})

/**
 * From the total before tax down to what remains to be paid. Discount and deductions are given as
 * positive numbers and get their minus sign here.
 */
function totalsBlock(document: CommercialDocument): Column {
  const { subtotal, discount, taxAmount, total, deductions = [], paidAmount = 0, remainingAmount = 0 } = document
  return {
    width: 230,
    stack: [
      labelRow('Total HT', formatMoney(subtotal)),
      ...(discount > 0 ? [labelRow('Remise', `-${formatMoney(discount)}`)] : []),
      ...[...taxByRate(document)].map(([rate, tax]) => labelRow(`TVA ${percent(rate)}`, formatMoney(tax))),
      ...(taxAmount <= 0 ? [labelRow('TVA', 'Exonéré')] : []),
      totalBand(total),
      ...deductions.map(({ label, amount }) => labelRow(label, `-${formatMoney(amount)}`)),
      ...(paidAmount > 0 ? [labelRow('Déjà payé', formatMoney(paidAmount))] : []),
      ...(remainingAmount > 0 ? [labelRow('Reste à payer', formatMoney(remainingAmount), { bold: true })] : []),
    ],
  }
}

/** In whole francs. A sale rounds the tax of each line, a quote that of all: what stands above a total adds up to it. */
export function taxByRate({ kind, lines }: Pick<CommercialDocument, 'kind' | 'lines'>): Map<number, number> {
  // A Map keeps the order of insertion, so rates are printed in the order in which the lines first
  // bring them.
  const taxes = new Map<number, number>()
  for (const line of lines.filter(({ taxRate }) => taxRate > 0)) {
    // Two lines of 103 at 18 % carry 18.54 each: an invoice adds 19 + 19 = 38, a quote keeps 37.08
    // for the rounding below.
    const tax = kind === 'invoice' ? lineTax(line) : (lineSubtotal(line) * line.taxRate) / 100
    taxes.set(line.taxRate, (taxes.get(line.taxRate) ?? 0) + tax)
  }
  // exact is the running sum of the taxes, shown what the rows so far add up to in whole francs.
  let [exact, shown] = [0, 0]
  for (const [rate, tax] of taxes) {
    exact += tax
    // Each rate gets the rounded running sum less what is already shown, so the rows add up to the
    // rounded whole. Sums of 37.08 and 11.44 give 37, then 49 - 37 = 12, though 11.44 alone would
    // round to 11. Whole amounts, as on an invoice, pass unchanged. Setting an existing key does
    // not disturb the loop over the Map.
    taxes.set(rate, roundHalfAway(exact) - shown)
    shown = roundHalfAway(exact)
  }
  return taxes
}

const totalBand = (total: number): Content => ({
  margin: [0, 4, 0, 0],
  layout: {
    // Without these zeros pdfmake would draw its default borders: the table of one cell serves
    // only for its grey background.
    hLineWidth: () => 0,
    vLineWidth: () => 0,
    paddingLeft: () => 6,
    paddingRight: () => 6,
    paddingTop: () => 2,
    paddingBottom: () => 2,
    fillColor: () => '#eeeeee',
  },
  table: { widths: ['*'], body: [[labelRow('Total TTC', formatMoney(total), { bold: true, fontSize: 12 })]] },
})

/**
 * Spells out the full total with tax, before deductions and payments, not what remains to be paid.
 */
function closingSentence({ kind, total }: CommercialDocument): string {
  return `${DocumentKind[kind].closing} : ${amountInWords(total)}.`
}

/*
 * Builds the pdfmake pieces of a printed register on landscape A4. The page frame takes finished
 * content, into which the document header and the table are meant to fit; the period label is
 * plain text. Frame and table share the margin, from which the table works out its column widths.
 */
import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces'
import { startOfDay } from '../common/days'
import { formatDate, formatDateTime } from '../common/format'
import { aboveEnding, given, pdfColors, thinlyFramedCells } from '../common/pdfPieces'
import type { DocumentHeader } from '../settings/host/ShopIdentity'
import type { Period } from './Period'

const margin = 28
/** Of A4 on its side, between the margins. */
const contentWidth = 841.89 - 2 * margin

/** The frame of the registers that the law asks for: each page is dated and numbered. */
export function registerPage(title: string, content: Content[]): TDocumentDefinitions {
  // Taken once, outside the footer function that runs for each page, so all pages bear the same
  // time.
  const printedAt = formatDateTime(new Date())
  return {
    pageSize: 'A4',
    pageOrientation: 'landscape',
    pageMargins: margin,
    footer: (page, pages) => ({
      columns: [`${title} · édité le ${printedAt}`, { text: `Page ${page}/${pages}`, width: 'auto' }],
      fontSize: 8,
      color: '#757575',
      margin: [margin, 8, margin, 0],
    }),
    content,
  }
}

export function registerDocumentHeader(shop: DocumentHeader, title: string, lines: string[]): Content {
  const { name, address, phone } = shop
  return {
    columns: [
      { stack: [{ text: name, bold: true, fontSize: 16 }, ...given(address), ...given(phone, 'Tél. ')] },
      { stack: [{ text: title, bold: true, fontSize: 14, color: pdfColors.accent }, ...lines], alignment: 'right' },
    ],
  }
}

interface RegisterColumn {
  title: string
  /** In points; without one it shares what the others leave, by its weight. */
  width?: number
  /**
   * Counts only where width is absent. A column needs one of the two: with neither, its width
   * falls below zero once the padding is taken off.
   */
  weight?: number
  isBold?: boolean
  /** Stands at the right. */
  isQuantity?: boolean
}

const padding = 4
const line = 0.5

/** The titles are repeated on every page. */
export function registerTable(columns: RegisterColumn[], rows: string[][]): Content {
  const sum = (of: 'width' | 'weight') => columns.reduce((sum, column) => sum + (column[of] ?? 0), 0)
  // Points per unit of weight, after the fixed widths and the frame lines, one more than there are
  // columns. Three columns, one 100 wide and two weighing 1 and 3: (785.89 - 2 - 100) / 4, about
  // 171 points.
  const forWeights = (contentWidth - (columns.length + 1) * line - sum('width')) / sum('weight')
  const cell = (text: string, place: number) => {
    // A row may not have more cells than there are columns, or this throws.
    const { isBold, isQuantity } = columns[place]!
    return { text, bold: isBold, alignment: isQuantity ? 'right' : 'left' } as const
  }
  const head = columns.map(({ title }, place) => ({
    ...cell(title, place),
    bold: true,
    color: '#ffffff',
    fillColor: pdfColors.accent,
  }))
  // pdfmake adds the padding to a column's width, so both sides are taken off beforehand.
  return aboveEnding({
    table: {
      widths: columns.map(({ width, weight = 0 }) => (width ?? weight * forWeights) - 2 * padding),
      body: [head, ...rows.map(row => row.map(cell))],
    },
    layout: thinlyFramedCells(padding),
    fontSize: 8.5,
  })
}

export function registerPeriodLabel({ from, to }: Period): string {
  // The end is exclusive: a period up to 1 April is labelled as ending on 31 March.
  const lastDay = to && formatDate(startOfDay(to, -1))
  if (from) return lastDay ? `Du ${formatDate(from)} au ${lastDay}` : `Depuis le ${formatDate(from)}`
  return lastDay ? `Jusqu'au ${lastDay}` : 'Toutes les dates'
}

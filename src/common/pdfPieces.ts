import type {
  Column,
  Content,
  ContentTable,
  CustomTableLayout,
  PageBreak,
  TableCell,
  TDocumentDefinitions,
} from 'pdfmake/interfaces'
import type { DocumentHeader } from '../settings/host/ShopIdentity'

/** What the shop's A4 documents have in common. */
export const pdfColors = { accent: '#00794c', label: '#616161', border: '#bdbdbd', rule: '#e0e0e0', stripe: '#f5f5f5' }

/** Logo, name and address, at the top left. */
export function shopBlock({ name, address, phone, logo }: DocumentHeader, email?: string | null): Column {
  const texts: Column = {
    stack: [{ text: name, fontSize: 16, bold: true }, ...given(address), ...given(phone, 'Tél. '), ...given(email)],
    width: '*',
  }
  return { columns: logo ? [{ image: dataAddress(logo), fit: [90, 56], width: 100 }, texts] : [texts], width: '*' }
}

/** The lines that there is something to say on. */
export const given = (text: string | null | undefined, before = ''): string[] => (text?.trim() ? [before + text] : [])

function dataAddress(picture: Uint8Array): string {
  const type = picture[0] === 0x89 ? 'png' : 'jpeg'
  return `data:image/${type};base64,${btoa(picture.reduce((text, byte) => text + String.fromCharCode(byte), ''))}`
}

/** A label at the left, its value at the right. A long label gives way: an amount is never cut in two. */
export function labelRow(label: string, value: string, { bold = false, fontSize = 10 } = {}): Content {
  return {
    columns: [
      { text: label, color: pdfColors.label, width: '*' },
      { text: value, bold, noWrap: true, width: 'auto' },
    ],
    columnGap: 12,
    fontSize,
    margin: [0, 2],
  }
}

/** Those words that the pattern, a group, finds are laid out in their own way. */
export const layOutWords = (text: string, words: RegExp, layOut: (word: string) => Content): Content[] =>
  text.split(words).map((part, index) => (index % 2 === 0 ? part : layOut(part)))

/** For a long word, which would push the columns beside it off the page: it may break anywhere. */
export const breakable = (text: string) => ({ text, wordBreak: 'break-all' }) as Content

export interface PdfColumn {
  title: string
  /** Its share of the width. */
  weight: number
}

const [broughtAlong, endingLevel] = [8, 9]

/** Totals and signatures stay together. The table above them is `aboveEnding`, the document has `keepEnding`. */
export const ending = (content: Content[]): Content => ({
  headlineLevel: endingLevel,
  unbreakable: true,
  stack: content,
})

/** A table whose first row names the columns: it never stands alone either. */
export function aboveEnding(content: ContentTable): ContentTable {
  const { body } = content.table
  const table = { ...content.table, headerRows: 1, keepWithHeaderRows: 1, dontBreakRows: true }
  if (body.length <= 2) return { ...content, table, headlineLevel: broughtAlong }
  return { ...content, table: { ...table, body: [...body.slice(0, -1), rowBroughtAlong(body.at(-1)!)] } }
}

/** Its cells share one page break: where the first goes, all go. */
function rowBroughtAlong(row: TableCell[]): TableCell[] {
  let pageBreak: PageBreak | undefined
  const shared = { enumerable: true, get: () => pageBreak, set: (value: PageBreak) => (pageBreak = value) }
  return row.map((cell, column) => {
    const content = typeof cell === 'string' ? { text: cell } : { ...(cell as object) }
    const marked = column === 0 ? { ...content, headlineLevel: broughtAlong } : content
    return Object.defineProperty(marked, 'pageBreak', shared) as TableCell
  })
}

/** An ending that has no room on the page takes the last row along: it never stands on a page of its own. */
export const keepEnding: TDocumentDefinitions['pageBreakBefore'] = ({ headlineLevel }, { getNodesOnNextPage }) =>
  headlineLevel === broughtAlong && getNodesOnNextPage().some(node => node.headlineLevel === endingLevel)

/** Lines of goods: the first column names them, the others hold figures. The titles are repeated on every page. */
export function linesTable(columns: PdfColumn[], width: number, rows: string[][]): Content {
  const weight = columns.reduce((sum, column) => sum + column.weight, 0)
  const aligned = (text: string, column: number) =>
    column === 0 ? { text } : ({ text, alignment: 'right', verticalAlignment: 'middle' } as const)
  const titles = columns.map(
    ({ title }, column): TableCell => ({ ...aligned(title, column), bold: true, color: 'white' }),
  )
  return aboveEnding({
    table: {
      widths: columns.map(column => (width * column.weight) / weight - 2 * cellPadding),
      body: [titles, ...rows.map(row => row.map(aligned))],
    },
    layout: stripes,
    fontSize: 9,
  })
}

const cellPadding = 5

const stripes: CustomTableLayout = {
  hLineWidth: () => 0,
  vLineWidth: () => 0,
  paddingLeft: () => cellPadding,
  paddingRight: () => cellPadding,
  paddingTop: () => cellPadding,
  paddingBottom: () => cellPadding,
  fillColor: row => (row === 0 ? pdfColors.accent : row % 2 === 0 ? pdfColors.stripe : null),
}

/** A frame of this width at the right end of the page. */
export const boxAtRight = (width: number, padding: number, content: Content[], height?: number): Content => ({
  columns: [{ text: '', width: '*' }, box(width, padding, content, height)],
})

/** A frame of this width around what stands in it. */
export function box(width: number, padding: number, content: Content[], height?: number): Column {
  const borders = 2 * padding + 2
  return {
    width,
    table: {
      dontBreakRows: true,
      widths: [width - borders],
      heights: height && height - borders,
      body: [[{ stack: content }]],
    },
    layout: framedCells(padding),
  }
}

const framedCells = (padding: number): CustomTableLayout => ({
  hLineColor: () => pdfColors.border,
  vLineColor: () => pdfColors.border,
  paddingLeft: () => padding,
  paddingRight: () => padding,
  paddingTop: () => padding,
  paddingBottom: () => padding,
})

const thinLines = { hLineWidth: () => 0.5, vLineWidth: () => 0.5 }

/** For tables of many lines. */
export const thinlyFramedCells = (padding: number): CustomTableLayout => ({ ...framedCells(padding), ...thinLines })

export const thinlyRuled: CustomTableLayout = { ...thinLines, hLineColor: pdfColors.rule, vLineColor: pdfColors.rule }

import type { Column, Content, CustomTableLayout, TableCell } from 'pdfmake/interfaces'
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

export interface PdfColumn {
  title: string
  /** Its share of the width. */
  weight: number
}

/** Lines of goods: the first column names them, the others hold figures. The titles are repeated on every page. */
export function linesTable(columns: PdfColumn[], width: number, rows: string[][]): Content {
  const weight = columns.reduce((sum, column) => sum + column.weight, 0)
  const aligned = (text: string, column: number) =>
    column === 0 ? { text } : ({ text, alignment: 'right', verticalAlignment: 'middle' } as const)
  const titles = columns.map(
    ({ title }, column): TableCell => ({ ...aligned(title, column), bold: true, color: 'white' }),
  )
  return {
    table: {
      headerRows: 1,
      dontBreakRows: true,
      widths: columns.map(column => (width * column.weight) / weight - 2 * cellPadding),
      body: [titles, ...rows.map(row => row.map(aligned))],
    },
    layout: stripes,
    fontSize: 9,
  }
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
    table: { widths: [width - borders], heights: height && height - borders, body: [[{ stack: content }]] },
    layout: framedCells(padding),
  }
}

export const framedCells = (padding: number): CustomTableLayout => ({
  hLineColor: () => pdfColors.border,
  vLineColor: () => pdfColors.border,
  paddingLeft: () => padding,
  paddingRight: () => padding,
  paddingTop: () => padding,
  paddingBottom: () => padding,
})

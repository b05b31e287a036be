/*
 * Lays out product labels on A4 sheets as a pdfmake document. Each item is repeated by its count
 * and drawn into a table cell; the cells are then cut into pages and each page into rows, by the
 * same function. Each page is a table of its own whose cells have a fixed size, and the parts of a
 * label are placed by coordinates within its cell.
 */
import type { CanvasRect, Content, CustomTableLayout, TableCell, TDocumentDefinitions } from 'pdfmake/interfaces'
import { isEncodableEan8, isValidEan13 } from '../catalog/internalBarcode'
import { formatUnitPrice } from '../common/format'
import { type BarcodeKind, pdfBarcode } from '../common/pdfBarcode'
import { expandLabelItems, LabelFormat, type LabelItem, type SheetFormat } from './LabelFormat'

/** A code that no scanner would take for one of the trade is still one of the shop. */
export function barcodeForLabel(code: string): BarcodeKind {
  if (isValidEan13(code)) return 'ean13'
  return isEncodableEan8(code) ? 'ean8' : 'code128'
}

export interface LabelSheet {
  items: LabelItem[]
  format: SheetFormat
  shopName: string | null
}

/**
 * In points, the unit pdfmake counts in.
 */
const [pageWidth, pageHeight, sideMargin, edgeMargin] = [595.28, 841.89, 19.84, 28.35]

export function labelSheetDocument({ items, format, shopName }: LabelSheet): TDocumentDefinitions {
  const { columns, rows } = LabelFormat[format]
  const size = { width: (pageWidth - 2 * sideMargin) / columns, height: (pageHeight - 2 * edgeMargin) / rows }
  const cells = expandLabelItems(items).map(item => buildLabelCell(item, size, format === 'a4x40', shopName))
  const pages = inPortions(cells, columns * rows)
  // The margins above and below are a point smaller than those the row height was worked out with.
  // This leaves 2 points to spare, so rounding can't push the last row to another page.
  return {
    pageSize: 'A4',
    pageMargins: [sideMargin, edgeMargin - 1],
    content: pages.map((page, index) => ({
      table: { widths: Array(columns).fill(size.width), heights: size.height, body: inPortions(page, columns) },
      layout: noLines,
      pageBreak: index > 0 ? 'before' : undefined,
    })),
  }
}

/** The last one is filled up. */
function inPortions(cells: TableCell[], length: number): TableCell[][] {
  // With a length of 24, 25 cells give two portions, the second with 23 empty cells; no cells give
  // no portion. Filling up matters because pdfmake wants as many cells in a row as there are
  // widths.
  return Array.from({ length: Math.ceil(cells.length / length) }, (_, index) => {
    const portion = cells.slice(index * length, (index + 1) * length)
    return [...portion, ...Array<TableCell>(length - portion.length).fill('')]
  })
}

/**
 * The usual layout of pdfmake pads cells and draws lines, which would add to the sizes worked out
 * above.
 */
const none = () => 0
const noLines: CustomTableLayout = {
  hLineWidth: none,
  vLineWidth: none,
  paddingLeft: none,
  paddingRight: none,
  paddingTop: none,
  paddingBottom: none,
}

const usualText = { shop: 6, name: 8, code: 7, price: 12, paddingX: 6, paddingY: 5 }
/**
 * Small labels leave out the shop, and its size of 0 keeps it from taking height above the name.
 */
const smallText = { shop: 0, name: 6.5, code: 6, price: 9, paddingX: 4, paddingY: 3 }
/** Around each label, and between its parts. */
const gap = 2
const lineHeight = 1.22

/** Everything has its place, so that the bars of all labels stand alike, whatever their names. */
function buildLabelCell(
  { name, code, price }: LabelItem,
  size: Size,
  isSmall: boolean,
  shopName: string | null,
): TableCell {
  const sizes = isSmall ? smallText : usualText
  const width = size.width - 2 * (gap + sizes.paddingX)
  const at = (y: number, fontSize: number, text: string, style: object): Content => ({
    columns: [{ text, fontSize, alignment: 'center', width, ...style }],
    relativePosition: { x: gap + sizes.paddingX, y },
  })
  const top = gap + sizes.paddingY
  const nameTop = top + (shopName ? sizes.shop * lineHeight : 0)
  // Two lines are kept for the name even if it needs one, or the bars would start higher on some
  // labels.
  const barsTop = nameTop + 2 * sizes.name * lineHeight + gap
  const bottom = size.height - gap - sizes.paddingY
  // Without a price, the bars take its room.
  const barsBottom = price === undefined ? bottom : bottom - sizes.price * lineHeight - gap
  const bars = { width, height: barsBottom - barsTop, fontSize: sizes.code }
  return [
    ...(shopName && !isSmall
      ? [at(top, sizes.shop, firstLines(shopName, 1, width, sizes.shop), { color: '#616161' })]
      : []),
    at(nameTop, sizes.name, firstLines(name, 2, width, sizes.name), { bold: true }),
    { ...pdfBarcode(barcodeForLabel(code), code, bars), relativePosition: { x: gap + sizes.paddingX, y: barsTop } },
    ...(price === undefined ? [] : [at(barsBottom + gap, sizes.price, formatUnitPrice(price), { bold: true })]),
    { canvas: [border(size)] },
  ]
}

interface Size {
  width: number
  height: number
}

const border = ({ width, height }: Size): CanvasRect => ({
  type: 'rect',
  x: gap,
  y: gap,
  w: width - 2 * gap,
  h: height - 2 * gap,
  r: 3,
  lineWidth: 0.3,
  lineColor: '#e0e0e0',
})

/** Cuts a text that would take more lines: capitals are about two thirds as wide as high, other signs half. */
function firstLines(text: string, lines: number, width: number, fontSize: number): string {
  // Each line after the first costs a tenth of a line, for what wrapping wastes. At width 80 and
  // size 8, two lines have room for 1.9 × 10 = 19: 27 capitals take 18.36 and the 28th is too
  // much, so 26 stay and the ellipsis takes the place of one more.
  let room = (lines - 0.1 * (lines - 1)) * (width / fontSize)
  const fitting = [...text].findIndex(sign => {
    room -= /[A-Z\dÀ-ÝWm%]/.test(sign) ? 0.68 : 0.54
    return room < 0
  })
  return fitting < 0 ? text : `${text.slice(0, fitting - 1).trimEnd()}…`
}

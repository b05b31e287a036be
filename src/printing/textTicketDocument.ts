/*
 * Lays a ticket out for pdfmake as one narrow page that grows with its content: each ticket line
 * becomes one content block, chosen by its kind.
 */
import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces'
import { pdfBarcode } from '../common/pdfBarcode'
import type { TicketLine } from './TicketLine'

const [paperWidth, margin] = [226.77, 11.34]
/**
 * 17 characters: a value up to this long stays on one line, a longer one may wrap.
 */
const longestAmount = '-987 654 321 FCFA'.length

export function textTicketDocument(lines: TicketLine[]): TDocumentDefinitions {
  return {
    pageSize: { width: paperWidth, height: 'auto' },
    pageMargins: margin,
    defaultStyle: { fontSize: 9 },
    content: lines.map(ticketLineContent),
  }
}

function ticketLineContent(line: TicketLine): Content {
  switch (line.kind) {
    case 'text': {
      const { text, bold, centered, large, small } = line
      const fontSize = large ? 14 : small ? 7.5 : 9
      return { text, fontSize, bold: bold || large, alignment: centered ? 'center' : 'left', margin: [0, 1] }
    }
    case 'labelValue':
      return {
        columns: [
          { text: line.label, width: '*' },
          // An amount is never cut in two.
          { text: line.value, width: 'auto', noWrap: line.value.length <= longestAmount },
        ],
        columnGap: 6,
        bold: line.bold,
        margin: [0, 1],
      }
    case 'barcode': {
      // 226.77 - 2 × 11.34 - 40 = 164.09: the 40 is the side margin of 20, left and right.
      const width = paperWidth - 2 * margin - 40
      return { ...pdfBarcode('code128', line.data, { width, height: 46, fontSize: 8 }), margin: [20, 4] }
    }
    case 'rule': {
      const width = paperWidth - 2 * margin
      return { canvas: [{ type: 'rect', x: 0, y: 0, w: width, h: 0.6, color: '#757575' }], margin: [0, 4] }
    }
    case 'feed':
      // The margin of 6 makes the gap; the tiny font keeps the empty text from adding a line's
      // height.
      return { text: '', margin: [0, 0, 0, 6], fontSize: 0.1 }
  }
}

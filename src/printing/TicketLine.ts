import type { Content, TDocumentDefinitions } from 'pdfmake/interfaces'
import { pdfBarcode } from '../common/pdfBarcode'
import type { PrinterPaperSize } from './PrinterConfig'
import { ReceiptWriter } from './ReceiptWriter'

/** One line of a ticket that prints alike on a receipt printer and, for a shop without one, on a page as narrow. */
export type TicketLine =
  | { kind: 'text'; text: string; bold?: boolean; centered?: boolean; large?: boolean; small?: boolean }
  | { kind: 'labelValue'; label: string; value: string; bold?: boolean }
  | { kind: 'barcode'; data: string }
  | { kind: 'rule' }
  | { kind: 'feed' }

export function textTicket(lines: TicketLine[], paper: PrinterPaperSize): Uint8Array {
  const writer = new ReceiptWriter(paper)
  for (const line of lines) writeTicketLine(writer, line)
  writer.feed(2)
  writer.cut()
  return writer.ticket()
}

function writeTicketLine(writer: ReceiptWriter, line: TicketLine): void {
  if (line.kind === 'text') {
    const { text, bold, centered, large, small } = line
    const size = large ? 2 : 1
    writer.writeLine(text, {
      bold: bold || large,
      align: centered ? 'center' : 'left',
      height: size,
      width: size,
      font: small ? 'B' : 'A',
    })
  } else if (line.kind === 'labelValue') writer.writeRow(line.label, line.value, { bold: line.bold })
  else if (line.kind === 'barcode') writer.writeBarcode('code128', line.data, 70)
  else if (line.kind === 'rule') writer.writeRule()
  else writer.feed(2)
}

const [paperWidth, margin] = [226.77, 11.34]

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
          { text: line.value, width: 'auto' },
        ],
        columnGap: 6,
        bold: line.bold,
        margin: [0, 1],
      }
    case 'barcode': {
      const width = paperWidth - 2 * margin - 40
      return { ...pdfBarcode('code128', line.data, { width, height: 46, fontSize: 8 }), margin: [20, 4] }
    }
    case 'rule': {
      const width = paperWidth - 2 * margin
      return { canvas: [{ type: 'rect', x: 0, y: 0, w: width, h: 0.6, color: '#757575' }], margin: [0, 4] }
    }
    case 'feed':
      return { text: '', margin: [0, 0, 0, 6], fontSize: 0.1 }
  }
}

/*
 * Turns a list of ticket lines into the bytes of one finished ticket. A single writer takes them
 * in order, because it sends only the style changes from one line to the next; the closing feed
 * and cut must come before its bytes are collected. A barcode that the writer refuses throws, and
 * then there is no ticket at all.
 */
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
    // Doubling the width halves the columns: a large text in font A breaks after 16 signs on 58 mm
    // paper, not 32.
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

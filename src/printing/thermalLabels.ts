/*
 * Writes a run of labels to one receipt ticket, each closed by a rule, and cuts once after the
 * last: name, barcode, then the price if there is one.
 */
import { expandLabelItems, type LabelItem } from './LabelFormat'
import type { PrinterPaperSize } from './PrinterConfig'
import { formatFcfa } from './printerText'
import { ReceiptWriter } from './ReceiptWriter'

/** One below the other, cut off together. */
export function thermalLabels(items: LabelItem[], paper: PrinterPaperSize): Uint8Array {
  const writer = new ReceiptWriter(paper)
  for (const { name, code, price } of expandLabelItems(items)) {
    writer.writeLine(name, { bold: true, align: 'center' })
    writer.writeBarcode(/^\d{13}$/.test(code) ? 'ean13' : 'code128', code, 80)
    // A price of 0 is printed too; only a missing one is left out.
    if (price !== undefined) writer.writeLine(formatFcfa(price), { bold: true, align: 'center', width: 2, height: 2 })
    writer.writeRule()
  }
  writer.feed(2)
  writer.cut()
  return writer.ticket()
}

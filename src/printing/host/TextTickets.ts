import type { PrinterConfig } from '../PrinterConfig'
import type { PrintResult } from '../PrinterLink'
import { type TicketLine, textTicket } from '../TicketLine'
import type { PdfDocument, PdfDocuments } from './PdfDocuments'
import type { PrinterService } from './PrinterService'

/** What became of a ticket: how it printed, or a page as narrow for the browser to print. */
export type TextTicketOutcome = { result: PrintResult } | { document: PdfDocument }

export class TextTickets {
  constructor(
    private readonly printers: PrinterService,
    private readonly documents: PdfDocuments,
  ) {}

  /** On the receipt printer unless another is given. A shop without printers gets the page. */
  async print(
    lines: TicketLine[],
    name: string,
    printer: PrinterConfig | undefined = this.printers.defaultReceiptPrinter(),
  ): Promise<TextTicketOutcome> {
    if (!printer) return { document: await this.documents.draw('textTicket', lines, name) }
    return { result: await this.printers.print(printer, textTicket(lines, printer.paperSize), `${name} imprimé`) }
  }
}

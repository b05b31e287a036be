import type { PrinterConfig } from '../PrinterConfig'
import type { PrinterLinkState } from '../PrinterLink'
import type { ReceiptPrintStatus } from '../ReceiptPrintStatus'
import type { PrinterService } from './PrinterService'
import type { ReceiptPrintJobs } from './ReceiptPrintJobs'

/** What the pages ask of the printers. */
export class PrinterCalls {
  constructor(
    private readonly printers: PrinterService,
    private readonly receipts: ReceiptPrintJobs,
  ) {}

  list(): PrinterConfig[] {
    return this.printers.loadPrinters()
  }

  linkState(): PrinterLinkState {
    return this.printers.link.linkState
  }

  reconnectNow(): Promise<boolean> {
    return this.printers.reconnector.reconnectNow()
  }

  /** How the ticket of a sale made since the host has started is doing. */
  receiptStatus(saleId: number): ReceiptPrintStatus | undefined {
    return this.receipts.statusOf(saleId)
  }

  printReceiptAgain(saleId: number): Promise<void> {
    return this.receipts.printAgain(saleId)
  }
}

import { changed } from '../../link/host/events'
import type { PrinterConfig } from '../PrinterConfig'
import type { ReceiptData } from '../ReceiptData'
import type { ReceiptPrintStatus } from '../ReceiptPrintStatus'
import type { PrinterService } from './PrinterService'

interface ReceiptPrintJob {
  printer?: PrinterConfig
  data?: ReceiptData
  status: ReceiptPrintStatus
}

/** Nobody looks back further than this for a ticket that didn't print. */
const keptJobs = 100

/** The tickets of the sales just made, followed by the id of their sale. */
export class ReceiptPrintJobs {
  private readonly jobs = new Map<number, ReceiptPrintJob>()

  constructor(private readonly printers: PrinterService) {}

  /** After the sale is written. Without data nothing is printed, but money in cash still opens the drawer. */
  async printWithDrawer(saleId: number, data: ReceiptData | undefined, drawerWanted: boolean): Promise<void> {
    const printer = this.printers.defaultReceiptPrinter()
    const job: ReceiptPrintJob = { printer, data, status: { outcome: data ? 'noPrinter' : 'disabled' } }
    this.jobs.set(saleId, job)
    for (const id of this.jobs.keys()) if (this.jobs.size > keptJobs) this.jobs.delete(id)

    const isPrinted = await this.print(saleId, job, { withDrawer: drawerWanted && printer?.openDrawer })
    if (!isPrinted && drawerWanted && printer?.openDrawer) await this.printers.openCashDrawer(printer)
  }

  statusOf(saleId: number): ReceiptPrintStatus | undefined {
    return this.jobs.get(saleId)?.status
  }

  /** Over a fresh link and on the printer as it is set up now: the old one may be why it failed. */
  async printAgain(saleId: number): Promise<void> {
    const job = this.jobs.get(saleId)
    if (!job || job.status.outcome === 'printing') return
    job.printer = this.printers.defaultReceiptPrinter() ?? job.printer
    await this.print(saleId, job, { resetLink: true })
  }

  private async print(
    saleId: number,
    job: ReceiptPrintJob,
    how: { withDrawer?: boolean; resetLink?: boolean },
  ): Promise<boolean> {
    const { printer, data } = job
    if (!printer || !data) return false
    const follow = (status: ReceiptPrintStatus) => {
      job.status = status
      changed('receipts', [saleId])
    }
    follow({ outcome: 'printing' })
    const { success, message } = await this.printers.printReceiptOn(printer, data, how)
    follow(success ? { outcome: 'printed' } : { outcome: 'failed', message })
    return success
  }
}

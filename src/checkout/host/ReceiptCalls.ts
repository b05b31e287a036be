import type { AppDatabase } from '../../data/db/AppDatabase'
import { Refused } from '../../link/Refused'
import type { PrinterService } from '../../printing/host/PrinterService'
import type { PrintResult } from '../../printing/PrinterLink'
import { receiptOfSale } from '../receiptOfSale'
import { SaleRepository } from './SaleRepository'

export class ReceiptCalls {
  private readonly sales: SaleRepository

  constructor(
    db: AppDatabase,
    private readonly printers: PrinterService,
  ) {
    this.sales = new SaleRepository(db)
  }

  async reprint(saleId: number, printerId: string, isDuplicate: boolean): Promise<PrintResult> {
    const details = this.sales.findSale(saleId)
    const printer = this.printers.loadPrinters().find(({ id }) => id === printerId)
    if (!details || !printer) throw new Refused('Cette imprimante n’est plus configurée.')
    return this.printers.printReceiptOn(printer, receiptOfSale(details, isDuplicate))
  }
}

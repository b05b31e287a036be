/*
 * Prints the ticket of a stored sale again on the printer that the page names. The sale is read
 * from the database, turned into receipt data and completed with its change voucher.
 */
import type { AppDatabase } from '../../data/db/AppDatabase'
import { Refused } from '../../link/Refused'
import type { PrinterService } from '../../printing/host/PrinterService'
import type { PrintResult } from '../../printing/PrinterLink'
import type { ChangeVouchers } from '../../vouchers/host/ChangeVouchers'
import { receiptOfSale } from '../receiptOfSale'
import { voucherOnTicket } from '../voucherOnTicket'
import { SaleRepository } from './SaleRepository'

export class ReceiptCalls {
  private readonly sales: SaleRepository

  constructor(
    db: AppDatabase,
    private readonly printers: PrinterService,
    private readonly vouchers: ChangeVouchers,
  ) {
    this.sales = new SaleRepository(db)
  }

  /**
   * Sale and printer are both looked up by id at each call, and if either is missing the call is
   * refused before anything prints.
   */
  async reprint(saleId: number, printerId: string, isDuplicate: boolean): Promise<PrintResult> {
    const details = this.sales.findSale(saleId)
    const printer = this.printers.loadPrinters().find(({ id }) => id === printerId)
    if (!details || !printer) throw new Refused('Cette imprimante n’est plus configurée.')
    const voucher = voucherOnTicket(this.vouchers.voucherForSale(saleId))
    // The voucher's fields are spread last, so they would win over receipt fields of the same
    // name.
    return this.printers.printReceiptOn(printer, { ...receiptOfSale(details, isDuplicate), ...voucher })
  }
}

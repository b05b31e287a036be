/*
 * Takes part in a sale after it has been written: gathers who paid how, builds the receipt inside
 * the transaction and leaves the printing until after the commit.
 */
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { Sale } from '../../data/db/tables'
import type { ReceiptPrintJobs } from '../../printing/host/ReceiptPrintJobs'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import type { ChangeVouchers } from '../../vouchers/host/ChangeVouchers'
import { buildReceipt } from '../buildReceipt'
import type { SaleInHand, SaleStep } from '../SaleStep'
import { voucherOnTicket } from '../voucherOnTicket'

/** Once the sale is written, prints its ticket and opens the drawer for cash. */
export class ReceiptStep implements SaleStep {
  private readonly settings: SettingsRepository

  constructor(
    private readonly db: AppDatabase,
    private readonly receipts: ReceiptPrintJobs,
    private readonly vouchers: ChangeVouchers,
  ) {
    this.settings = new SettingsRepository(db)
  }

  record(sale: SaleInHand, recorded: Sale): undefined {
    // Methods entered with 0 don't count as used; without a tender the set is empty.
    const paid = new Set(sale.tender?.payments.flatMap(payment => (payment.amount > 0 ? payment.paymentMethodId : [])))
    const paidBy = sale.methods.filter(({ id }) => paid.has(id))
    const voucher = sale.tender?.changeVoucher ? this.vouchers.voucherForSale(recorded.id) : undefined
    // With automatic printing off there is no receipt, yet the job is still started, since the
    // drawer may have to open.
    const receipt = this.settings.autoPrintReceiptEnabled()
      ? { ...buildReceipt(sale, recorded, paidBy), ...voucherOnTicket(voucher) }
      : undefined
    // Change alone is enough, even when no cash came in: it has to be taken from the drawer.
    const cashInvolved = recorded.changeAmount > 0 || paidBy.some(({ isCash }) => isCash)
    // Waiting for the commit keeps a sale that is rolled back from printing a ticket. A printing
    // error is only logged, as the sale is already stored.
    this.db.afterCommit(() => {
      // The page doesn't wait until the ticket is drawn.
      setImmediate(() => this.receipts.printWithDrawer(recorded.id, receipt, cashInvolved).catch(console.error))
    })
  }
}

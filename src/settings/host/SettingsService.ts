/*
 * Stores the choices of the settings screens, and carries out what two of them entail elsewhere in
 * the database. Reads and plain changes go through one SettingsRepository on the same database.
 * The voucher and restaurant switches store their flag first and then make further writes; no
 * transaction is opened here, so a caller who wants all or nothing has to open one.
 */
import { eq } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PaymentMethodsTable } from '../../data/db/tables'
import { ensureDefaultDiningRoom } from './ensureDefaultDiningRoom'
import { SettingsRepository } from './SettingsRepository'

interface SalesSettings {
  autoPrintReceipt: boolean
  receiptPrefix: string
  /** Proposed for a new product; each product then has its own. */
  lowStockThreshold: number
}

/** What the settings screens read and change. */
export class SettingsService {
  private readonly settings: SettingsRepository

  constructor(private readonly db: AppDatabase) {
    this.settings = new SettingsRepository(db)
  }

  salesSettings(): SalesSettings {
    return {
      autoPrintReceipt: this.settings.autoPrintReceiptEnabled(),
      receiptPrefix: this.settings.receiptPrefix(),
      lowStockThreshold: this.settings.readLowStockThreshold(),
    }
  }

  setAutoPrintReceipt(enabled: boolean): void {
    this.settings.setBool('auto_print_receipt', enabled, 'pos')
  }

  setReceiptPrefix(prefix: string): void {
    this.settings.set('receipt_prefix', prefix, { group: 'pos' })
  }

  setLowStockThreshold(threshold: number): void {
    // Kept as text, which the repository reads back only as a whole number: 25 becomes '25' and
    // then 25 again.
    this.settings.set('low_stock_threshold', String(threshold), { group: 'stock', type: 'number' })
  }

  /** Switched off, vouchers are no longer taken in payment; switched on again, the owner decides anew. */
  setVoucherModuleEnabled(enabled: boolean): void {
    this.settings.setBool('olvex_monnaie_module', enabled, 'monnaie')
    if (enabled) return
    const isVoucher = eq(PaymentMethodsTable.slug, 'olvex-monnaie')
    this.db.update(PaymentMethodsTable, { isActive: false, updatedAt: new Date() }, isVoucher)
  }

  setRestaurantMode(enabled: boolean): void {
    this.settings.setBool('restaurant_mode', enabled, 'restaurant')
    // Switching off leaves rooms and tables in place.
    if (enabled) ensureDefaultDiningRoom(this.db)
  }
}

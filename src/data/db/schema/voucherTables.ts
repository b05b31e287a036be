import { sql } from 'drizzle-orm'
import { unique } from 'drizzle-orm/sqlite-core'
import type { AppDatabaseBase } from '../AppDatabaseBase'
import { id, table, text, wholeNumber } from '../columns'
import { createTableText } from '../createTableText'

/** Moments in these two tables are seconds since the epoch, as the change-voucher service signs them. */
export const MonnaieVouchersTable = table(
  'olvex_monnaie_vouchers',
  {
    id: id(),
    saleId: wholeNumber().notNull(),
    kid: wholeNumber().notNull(),
    code: text().notNull(),
    amount: wholeNumber().notNull(),
    issuedAt: wholeNumber().notNull(),
    token: text().notNull(),
    saleNumber: text(),
    saleTotal: wholeNumber(),
    cashReceived: wholeNumber(),
    reportedAt: wholeNumber(),
  },
  voucher => [unique().on(voucher.kid, voucher.code)],
)

export const MonnaiePaymentsTable = table(
  'olvex_monnaie_payments',
  {
    id: id(),
    saleId: wholeNumber(),
    kid: wholeNumber().notNull(),
    code: text().notNull(),
    amount: wholeNumber().notNull(),
    requestedAt: wholeNumber().notNull(),
    confirmedAt: wholeNumber().notNull(),
    confirmedVia: text<'online' | 'code'>().notNull(),
    saleNumber: text(),
    reportedAt: wholeNumber(),
  },
  payment => [unique().on(payment.kid, payment.code)],
)

/** For the voucher store, before each use of its tables: a shop without change vouchers has neither. Costs nothing when repeated. */
export function createVoucherTables(db: AppDatabaseBase): void {
  db.run(sql.raw(createTableText(MonnaieVouchersTable)))
  db.run(sql`CREATE INDEX IF NOT EXISTS idx_ovm_vouchers_sale ON olvex_monnaie_vouchers (sale_id)`)
  db.run(sql.raw(createTableText(MonnaiePaymentsTable)))
}

import { eq, type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { MonnaieVouchersTable } from '../../data/db/schema/voucherTables'
import { SalesTable } from '../../data/db/tables'

/** Change that stayed in the drawer. A shop that never gave any as vouchers has no table of them. */
export function voucherSumForSales(db: AppDatabase, isSold: SQL | undefined): number {
  const hasVouchers = db.get(sql`select 1 from sqlite_master where name = 'olvex_monnaie_vouchers'`)
  if (!hasVouchers) return 0
  const { total } = db.get<{ total: number }>(sql`
    select total(${MonnaieVouchersTable.amount}) as total from ${MonnaieVouchersTable}
    join ${SalesTable} on ${eq(SalesTable.id, MonnaieVouchersTable.saleId)} where ${isSold}`)!
  return total
}

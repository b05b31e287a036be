import { and, asc, eq, isNotNull, ne, type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { InsurerBillsTable, InsurersTable, SaleCoveragesTable, SalesTable } from '../../data/db/tables'
import type { CoverageRow } from '../InsurerBill'

/** What insurers owe for sales, from the sale to the bill. */
export class CoverageRepository {
  constructor(private readonly db: AppDatabase) {}

  coverages(condition: SQL | undefined): CoverageRow[] {
    const { id, reference, createdAt } = SalesTable
    return this.db
      .select({ coverage: SaleCoveragesTable, insurer: InsurersTable, sale: { id, reference, createdAt } })
      .from(SaleCoveragesTable)
      .innerJoin(InsurersTable, eq(InsurersTable.id, SaleCoveragesTable.insurerId))
      .innerJoin(SalesTable, eq(id, SaleCoveragesTable.saleId))
      .where(condition)
      .orderBy(asc(SaleCoveragesTable.id))
      .all()
  }

  coveragesOfSale(saleId: number): CoverageRow[] {
    return this.coverages(and(eq(SaleCoveragesTable.saleId, saleId), ne(SaleCoveragesTable.status, 'cancelled')))
  }

  cancelSaleCoverages(saleId: number): void {
    this.takeOffBills(eq(SaleCoveragesTable.saleId, saleId), 'cancelled')
  }

  /** None of their bills has been sent. The last sale to go takes its bill with it. */
  takeOffBills(which: SQL, status: 'pending' | 'cancelled'): void {
    const { billId } = SaleCoveragesTable
    const rows = this.db
      .select({ billId })
      .from(SaleCoveragesTable)
      .where(and(which, isNotNull(billId)))
      .all()
    this.db.update(SaleCoveragesTable, { status, billId: null }, which)
    const left = sql`(select ${billId} from ${SaleCoveragesTable} where ${billId} is not null)`
    const { id } = InsurerBillsTable
    this.db.delete(InsurerBillsTable, sql`${id} ${amongIds(rows.map(row => row.billId!))} and ${id} not in ${left}`)
  }
}

import { and, asc, eq, ne, type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { CustomersTable, InsurerBillsTable, InsurersTable, SaleCoveragesTable, SalesTable } from '../../data/db/tables'
import type { CoverageRow } from '../InsurerBill'

/** What insurers owe for sales, from the sale to the bill. */
export class CoverageRepository {
  constructor(private readonly db: AppDatabase) {}

  coverages(condition: SQL | undefined): CoverageRow[] {
    const { id, reference, createdAt, customerId } = SalesTable
    return this.db
      .select({
        coverage: SaleCoveragesTable,
        insurer: InsurersTable,
        sale: { id, reference, createdAt, customerId },
        customerName: CustomersTable.name,
      })
      .from(SaleCoveragesTable)
      .innerJoin(InsurersTable, eq(InsurersTable.id, SaleCoveragesTable.insurerId))
      .innerJoin(SalesTable, eq(id, SaleCoveragesTable.saleId))
      .leftJoin(CustomersTable, eq(CustomersTable.id, customerId))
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

  /** None of their bills has been sent. A draft is for the sales that it still holds; without any, it goes too. */
  takeOffBills(which: SQL, status: 'pending' | 'cancelled'): void {
    this.db.update(SaleCoveragesTable, { status, billId: null }, which)
    const { id, status: billStatus } = InsurerBillsTable
    const itsSales = sql`select 1 from ${SaleCoveragesTable} where ${SaleCoveragesTable.billId} = ${id}`
    this.db.delete(InsurerBillsTable, and(eq(billStatus, 'draft'), sql`not exists (${itsSales})`))
    this.db.run(sql`
      update ${InsurerBillsTable} set (period_from, period_to) = (
        select min(${SalesTable.createdAt}), max(${SalesTable.createdAt})
        from ${SaleCoveragesTable} join ${SalesTable} on ${eq(SalesTable.id, SaleCoveragesTable.saleId)}
        where ${SaleCoveragesTable.billId} = ${id})
      where ${eq(billStatus, 'draft')}`)
  }
}

import { and, asc, eq, ne, type SQL } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { InsurersTable, SaleCoveragesTable, SalesTable } from '../../data/db/tables'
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

  /** For a sale that is cancelled: its bills, none of them sent, keep the rest of their sales. */
  cancelSaleCoverages(saleId: number): void {
    this.db.update(SaleCoveragesTable, { status: 'cancelled', billId: null }, eq(SaleCoveragesTable.saleId, saleId))
  }
}

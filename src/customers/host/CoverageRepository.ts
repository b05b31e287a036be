import { and, asc, eq, ne, type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  CustomersTable,
  InsurerBillsTable,
  InsurersTable,
  ReturnItemsTable,
  ReturnsTable,
  SaleCoverageItemsTable,
  SaleCoveragesTable,
  SalesTable,
} from '../../data/db/tables'
import type { CoverageRow } from '../InsurerBill'

/** What insurers owe for sales, from the sale to the bill. */
export class CoverageRepository {
  constructor(private readonly db: AppDatabase) {}

  coverages(condition: SQL | undefined): CoverageRow[] {
    const { id, reference, createdAt, customerId } = SalesTable
    return this.db
      .select({
        coverage: SaleCoveragesTable,
        base: keptBase,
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

const coverage = SaleCoveragesTable

/** How much of each article had come back when the bill was sent: the paper stays as the insurer has it. */
const returnedParts = sql`
  select own.*, (
    select total(item.quantity) from ${ReturnItemsTable} item join ${ReturnsTable} on ${ReturnsTable.id} = item.return_id
    where item.sale_item_id = own.sale_item_id and ${ReturnsTable.createdAt} < ifnull(
      (select sent_at from ${InsurerBillsTable} where ${InsurerBillsTable.id} = ${coverage.billId}), 1e12)
  ) / own.quantity as part
  from ${SaleCoverageItemsTable} own where own.coverage_id = ${coverage.id}`

/** By the goods, not by the share: one that a ceiling holds down may stay as it was. Insurers pay one after the other. */
const keptBase = sql<number>`(
  select min(${coverage.baseAmount}, ${coverage.baseAmount} - total(part * returned.base_amount + (
    select total(part * item.amount - item.returned_amount)
    from ${SaleCoveragesTable} earlier join ${SaleCoverageItemsTable} item on item.coverage_id = earlier.id
    where earlier.sale_id = ${coverage.saleId} and earlier.id < ${coverage.id}
      and item.sale_item_id = returned.sale_item_id
  ))) from (${returnedParts}) returned)`

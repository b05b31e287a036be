import { and, asc, desc, eq, gte, inArray, isNull, notInArray, or, type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { createVoucherTables, MonnaiePaymentsTable, MonnaieVouchersTable } from '../../data/db/schema/voucherTables'

export type MonnaieVoucherRow = typeof MonnaieVouchersTable.$inferSelect
export type MonnaiePaymentRow = typeof MonnaiePaymentsTable.$inferSelect
type ReportedTable = typeof MonnaieVouchersTable | typeof MonnaiePaymentsTable

const longestReport = 200

/** The vouchers that this till has given, and the payments that it has received through the service. */
export class MonnaieStore {
  constructor(private readonly shop: AppDatabase) {}

  /** With the two tables, which come with their first use. */
  private get db(): AppDatabase {
    createVoucherTables(this.shop)
    return this.shop
  }

  /** Fails when the key has given this code before. */
  insertVoucher(voucher: typeof MonnaieVouchersTable.$inferInsert): void {
    this.db.insert(MonnaieVouchersTable, voucher)
  }

  /** The first confirmation of a payment counts. */
  insertPayment(payment: typeof MonnaiePaymentsTable.$inferInsert): void {
    this.db.insertIgnore(MonnaiePaymentsTable, payment)
  }

  /** The oldest that the service has yet to hear of, except those of these keys. */
  unreported<T extends ReportedTable>(table: T, except: number[]) {
    return this.db
      .select()
      .from(table as ReportedTable)
      .where(and(isNull(table.reportedAt), notInArray(table.kid, except)))
      .orderBy(asc(table.id))
      .limit(longestReport)
      .all() as T['$inferSelect'][]
  }

  markVouchersReported(told: MonnaieVoucherRow[], time: number): void {
    this.db.update(MonnaieVouchersTable, { reportedAt: time }, inArray(MonnaieVouchersTable.id, idsOf(told)))
  }

  /** One that a sale has taken while it was being told alone is still to be told with the sale. */
  markPaymentsReported(told: MonnaiePaymentRow[], time: number): void {
    const { id, saleId } = MonnaiePaymentsTable
    const alone = told.filter(payment => payment.saleId === null)
    const isAsTold = or(notInArray(id, idsOf(alone)), isNull(saleId))
    this.db.update(MonnaiePaymentsTable, { reportedAt: time }, and(inArray(id, idsOf(told)), isAsTold))
  }

  pendingCount(): number {
    return this.db.get<{ n: number }>(sql`select
      (select count(*) from ${MonnaieVouchersTable} where reported_at is null) +
      (select count(*) from ${MonnaiePaymentsTable} where reported_at is null) as n`)!.n
  }

  issuedSince(time: number): number {
    return this.sumOf(gte(MonnaieVouchersTable.issuedAt, time))
  }

  /** What the service hadn't heard of at that time. */
  unreportedSince(time: number): number {
    const { reportedAt } = MonnaieVouchersTable
    return this.sumOf(or(isNull(reportedAt), sql`${reportedAt} > ${time}`))
  }

  private sumOf(vouchers: SQL | undefined): number {
    const sum = sql`select total(amount) as sum from ${MonnaieVouchersTable} where ${vouchers}`
    return this.db.get<{ sum: number }>(sum)!.sum
  }

  voucherOfSale(saleId: number): MonnaieVoucherRow | undefined {
    const { saleId: sale, id } = MonnaieVouchersTable
    return this.db.select().from(MonnaieVouchersTable).where(eq(sale, saleId)).orderBy(desc(id)).limit(1).get()
  }

  /** Those with these codes that no sale has yet. */
  unlinkedPayments(codes: string[]): MonnaiePaymentRow[] {
    const { code, saleId, id } = MonnaiePaymentsTable
    const isMeant = and(inArray(code, codes), isNull(saleId))
    return this.db.select().from(MonnaiePaymentsTable).where(isMeant).orderBy(asc(id)).all()
  }

  /** The service may have heard of the payment alone: it is told again, with the sale. */
  linkPaymentToSale(paymentId: number, saleId: number, saleNumber: string): void {
    this.db.update(
      MonnaiePaymentsTable,
      { saleId, saleNumber, reportedAt: null },
      eq(MonnaiePaymentsTable.id, paymentId),
    )
  }
}

const idsOf = (rows: { id: number }[]) => rows.map(({ id }) => id)

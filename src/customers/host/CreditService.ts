import { eq, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SalesTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { CreditSituation } from '../CreditSituation'
import { CustomersRepository } from './CustomersRepository'

/** What is owed on sales; it only reads. */
export class CreditService {
  private readonly customers: CustomersRepository

  constructor(private readonly db: AppDatabase) {
    this.customers = new CustomersRepository(db)
  }

  situation(customerId: number, now = new Date()): CreditSituation {
    const customer = this.customers.findById(customerId)
    if (!customer) throw new Refused('Client introuvable.')
    const { dueDate, dueAmount } = SalesTable
    const isOverdue = sql`${dueDate} < ${now}`
    const row = this.db.get<{
      owed: number
      overdueCount: number
      overdueAmount: number
      oldestDueDate: number | null
      nextDueDate: number | null
    }>(sql`
      select total(${dueAmount}) as owed,
        count(*) filter (where ${isOverdue}) as overdueCount,
        total(${dueAmount}) filter (where ${isOverdue}) as overdueAmount,
        min(${dueDate}) filter (where ${isOverdue}) as oldestDueDate,
        min(${dueDate}) filter (where ${dueDate} >= ${now}) as nextDueDate
      from ${SalesTable}
      where ${eq(SalesTable.customerId, customerId)} and ${SalesTable.status} = 'completed' and ${dueAmount} > 0.5`)!
    const { owed, overdueCount, overdueAmount, oldestDueDate, nextDueDate } = row
    return {
      customer,
      owed,
      overdueCount,
      overdueAmount,
      maxDaysLate: oldestDueDate === null ? 0 : Math.floor((now.getTime() / 1000 - oldestDueDate) / (24 * 3600)),
      nextDueDate: nextDueDate === null ? null : new Date(nextDueDate * 1000),
    }
  }
}

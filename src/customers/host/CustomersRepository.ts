import { eq, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Customer, CustomersTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'

export class CustomersRepository {
  constructor(private readonly db: AppDatabase) {}

  /** Deleted customers are found too: their sales name them. */
  findById(id: number): Customer | undefined {
    return this.db.select().from(CustomersTable).where(eq(CustomersTable.id, id)).get()
  }

  /** A debt is a balance below zero. What was bought counts only with the sales that left one. */
  addCreditSale(id: number, dueAmount: number, total: number): void {
    const { creditBalance, totalPurchases } = CustomersTable
    const changes = {
      creditBalance: sql`${creditBalance} - ${dueAmount}`,
      totalPurchases: sql`${totalPurchases} + ${total}`,
      updatedAt: new Date(),
    }
    if (this.db.update(CustomersTable, changes, eq(CustomersTable.id, id)) === 0)
      throw new Refused('Client introuvable.')
  }

  /** False when there is no such customer. */
  softDelete(id: number): boolean {
    return this.db.update(CustomersTable, { deletedAt: new Date() }, eq(CustomersTable.id, id)) > 0
  }
}

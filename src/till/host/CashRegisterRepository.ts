import { and, eq } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type CashRegister, CashRegistersTable } from '../../data/db/tables'

export class CashRegisterRepository {
  constructor(private readonly db: AppDatabase) {}

  findOpenRegister(userId: number): CashRegister | undefined {
    return this.db
      .select()
      .from(CashRegistersTable)
      .where(and(eq(CashRegistersTable.userId, userId), eq(CashRegistersTable.status, 'open')))
      .get()
  }
}

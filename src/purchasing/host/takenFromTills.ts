import { sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { CashMovementsTable } from '../../data/db/tables'

/** What each till has paid for a delivery, less what it has got back. */
export const takenFromTills = (db: AppDatabase, reference: string) =>
  db.all<{ cashRegisterId: number; amount: number }>(sql`
    select cash_register_id as cashRegisterId, sum(iif(type = 'out', amount, -amount)) as amount
    from ${CashMovementsTable} where reference = ${reference} group by cash_register_id`)

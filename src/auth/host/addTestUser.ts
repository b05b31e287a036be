import type { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { UsersTable } from '../../data/db/tables'

/** For tests: a cashier, unless the values say otherwise. Gives the id. */
export function addTestUser(db: AppDatabase, values: Partial<typeof UsersTable.$inferInsert> = {}): number {
  const { name = 'Awa' } = values
  return db.insert(UsersTable, { name, email: `${name}@korvalo.test`, password: digestOf('x'), roleId: 4, ...values })
}

import type { AppDatabase } from '../../data/db/AppDatabase'
import { UsersTable } from '../../data/db/tables'

/** By the id of every account there has been. */
export function userNames(db: AppDatabase): Map<unknown, string> {
  const users = db.select({ id: UsersTable.id, name: UsersTable.name }).from(UsersTable).all()
  return new Map(users.map(({ id, name }) => [id, name]))
}

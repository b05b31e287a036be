import { eq } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { CustomersTable } from '../../data/db/tables'
import { syncQueue } from '../../sync/host/syncQueue'

export class CustomersRepository {
  constructor(private readonly db: AppDatabase) {}

  /** False when there is no such customer. */
  softDelete(id: number): boolean {
    const isDeleted = this.db.update(CustomersTable, { deletedAt: new Date() }, eq(CustomersTable.id, id)) > 0
    if (isDeleted) this.db.afterCommit(() => syncQueue.current?.queueDelete(String(id), 'customers'))
    return isDeleted
  }
}

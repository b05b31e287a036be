import { sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'

export class OpeningService {
  constructor(
    private readonly db: AppDatabase,
    private readonly whenOpen: () => void,
  ) {}

  /** Opens the shop's data, which takes its time once, or says why it can't. */
  open(): void {
    this.db.get(sql`SELECT 1`)
    this.db.afterCommit(this.whenOpen)
  }
}

/*
 * Counts what the till holds, and empties it once a backup has been made. The emptying itself is
 * the function beginAnew, handed in by the caller and reached only after the backup has succeeded.
 */
import { sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { BackupResult } from '../BackupInfo'
import type { DeviceDataSummary } from '../DeviceDataSummary'
import type { BackupFolder } from './BackupFolder'

/** Makes the till a new shop's: the data are kept, and put aside. */
export class TillResetService {
  constructor(
    private readonly db: AppDatabase,
    private readonly backups: BackupFolder,
    private readonly beginAnew: () => Promise<void>,
  ) {}

  /** Without the counter customer, whom every shop has. */
  deviceData(): DeviceDataSummary {
    // Three counts without a table of their own give exactly one row, even in an empty database,
    // hence the `!`. Sales are counted whatever their status.
    return this.db.get<DeviceDataSummary & { [field: string]: number }>(sql`
      select (select count(*) from products where deleted_at is null) as products,
        (select count(*) from sales) as sales,
        (select count(*) from customers where deleted_at is null and code <> 'CLI0000') as customers`)!
  }

  async emptyTill(): Promise<BackupResult> {
    try {
      await this.backups.create('avant_caisse_vide')
    } catch (error) {
      const { message } = error as Error
      return { success: false, message: `Sauvegarde impossible (${message}) : la caisse n’a pas été vidée.` }
    }
    // Outside the try: if this fails the promise rejects, and the message about the backup isn't
    // shown for it.
    await this.beginAnew()
    return { success: true, message: 'Sauvegarde faite' }
  }
}

import { sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import type { PreferencesStore } from '../../data/PreferencesStore'
import type { BackupResult } from '../BackupInfo'
import type { DeviceDataSummary } from '../DeviceDataSummary'
import type { BackupFolder } from './BackupFolder'
import { requestTillReset } from './pendingTillReset'

/** For the notice to be read. */
const stillOpenFor = 60_000

/** Makes the till a new shop's: the data are kept, and put aside at the next start, when nothing has them open. */
export class TillResetService {
  constructor(
    private readonly db: AppDatabase,
    private readonly backups: BackupFolder,
    private readonly preferences: PreferencesStore,
  ) {}

  /** Without the counter customer, whom every shop has. */
  deviceData(): DeviceDataSummary {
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
    requestTillReset(this.preferences)
    // Whoever reloads the page instead of closing would go on selling, and find the till empty days later.
    setTimeout(() => this.quit(), stillOpenFor).unref()
    return { success: true, message: 'Sauvegarde faite' }
  }

  /** Once the page has its answer, as if the system had ended the host. */
  quit(): void {
    setTimeout(() => process.emit('SIGTERM'), 100)
  }
}

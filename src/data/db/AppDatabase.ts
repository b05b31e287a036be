import { join } from 'node:path'
import { AppDatabaseBase } from './AppDatabaseBase'
import { backupBeforeMigration } from './backupBeforeMigration'
import { openDatabaseFile } from './openDatabaseFile'
import type { SeedSettings } from './SeedSettings'

/** The shop's database. A failed opening fails its statement; the next one tries again, on the file already copied. */
export class AppDatabase extends AppDatabaseBase {
  constructor(documentsFolder: string, settings: SeedSettings) {
    const file = join(documentsFolder, 'korvalo.db')
    let copied = false
    super(() => {
      if (!copied) backupBeforeMigration(file)
      copied = true
      const connection = openDatabaseFile(file, settings)
      copied = false
      return connection
    })
  }
}

import { join } from 'node:path'
import { AppDatabaseBase } from './AppDatabaseBase'
import { backupBeforeMigration } from './backupBeforeMigration'
import { openDatabaseFile } from './openDatabaseFile'
import type { SeedSettings } from './SeedSettings'

/** The shop's database. A failed opening fails its statement; the next one tries again, and makes no second copy. */
export class AppDatabase extends AppDatabaseBase {
  constructor(documentsFolder: string, settings: SeedSettings) {
    const file = join(documentsFolder, 'korvalo.db')
    let copy: string | undefined
    super(() => {
      if (!copy) copy = backupBeforeMigration(file)
      const connection = openDatabaseFile(file, settings)
      copy = undefined
      return connection
    })
  }
}

import { AppDatabaseBase } from './AppDatabaseBase'
import { openDatabaseFile } from './openDatabaseFile'
import type { SeedSettings } from './SeedSettings'

/** The shop's database. A failed opening fails its statement; the next one tries again. */
export class AppDatabase extends AppDatabaseBase {
  constructor(documentsFolder: string, settings: SeedSettings) {
    super(() => openDatabaseFile(documentsFolder, settings))
  }
}

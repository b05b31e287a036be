import { join } from 'node:path'
import { AppDatabase } from '../../data/db/AppDatabase'
import type { PreferencesStore } from '../../data/PreferencesStore'
import { PdfDocuments } from '../../printing/host/PdfDocuments'
import { Background } from './Background'
import type { HostConfig } from './config'

/** What the host's services work on. */
export interface Shop {
  config: HostConfig
  db: AppDatabase
  preferences: PreferencesStore
  background: Background
  documents: PdfDocuments
  close(): Promise<void>
}

export function openShop(config: HostConfig, preferences: PreferencesStore): Shop {
  const db = new AppDatabase(config.documents, config)
  db.hasServer = config.serverUrl !== ''
  const background = new Background(join(config.documents, 'korvalo.db'))
  return {
    config,
    db,
    preferences,
    background,
    documents: new PdfDocuments(background, config.temporary),
    async close() {
      await background.close()
      db.close()
    },
  }
}

import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { AppDatabase } from '../../data/db/AppDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { PdfDocuments } from '../../printing/host/PdfDocuments'
import { ServerClient } from '../../sync/host/ServerClient'
import { SyncController } from '../../sync/host/SyncController'
import { Background } from './Background'
import type { HostConfig } from './config'

/** What the host's services work on. */
export interface Shop {
  config: HostConfig
  db: AppDatabase
  preferences: PreferencesStore
  background: Background
  documents: PdfDocuments
  sync: SyncController
  close(): Promise<void>
}

export function openShop(config: HostConfig): Shop {
  const preferences = new PreferencesStore(config.support)
  const db = new AppDatabase(config.documents, config)
  db.hasServer = config.serverUrl !== ''
  const background = new Background(join(config.documents, 'korvalo.db'))
  const server = new ServerClient(config.serverUrl, config.serverApiKey, deviceId(preferences))
  const sync = new SyncController(db, preferences, background, server)
  return {
    config,
    db,
    preferences,
    background,
    documents: new PdfDocuments(background, config.temporary),
    sync,
    async close() {
      await sync.stop()
      await background.close()
      db.close()
      preferences.close()
    },
  }
}

/** Tells this installation from every other of the same shop. */
function deviceId(preferences: PreferencesStore): string {
  const known = preferences.getText('device_id')
  if (known) return known
  const id = randomUUID()
  preferences.set('device_id', id)
  return id
}

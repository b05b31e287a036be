/*
 * Builds the lasting objects of one shop from its configuration and joins them in a Shop, whose
 * close ends them in order. The settings and the identity rest on the database, the printers on
 * these, and the synchronization on the database, the background and the server client. The sync,
 * the printers' reconnector and the background are set going later, by the opening callback in
 * createServices.
 */
import { randomUUID } from 'node:crypto'
import { join } from 'node:path'
import { AppDatabase } from '../../data/db/AppDatabase'
import type { PreferencesStore } from '../../data/PreferencesStore'
import { PdfDocuments } from '../../printing/host/PdfDocuments'
import { PrinterService } from '../../printing/host/PrinterService'
import { SerialBluetooth } from '../../printing/host/SerialBluetooth'
import { ticketHeadOf } from '../../printing/host/ticketHeadOf'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { ShopIdentity } from '../../settings/host/ShopIdentity'
import { ServerClient } from '../../sync/host/ServerClient'
import { SyncController } from '../../sync/host/SyncController'
import { MonnaieService } from '../../vouchers/host/MonnaieService'
import { MonnaieSettings } from '../../vouchers/host/MonnaieSettings'
import { Background } from './Background'
import type { HostConfig } from './config'

/** What the host's services work on. */
export interface Shop {
  config: HostConfig
  db: AppDatabase
  preferences: PreferencesStore
  background: Background
  documents: PdfDocuments
  identity: ShopIdentity
  printers: PrinterService
  sync: SyncController
  monnaie: MonnaieSettings
  close(): Promise<void>
}

export function openShop(config: HostConfig, preferences: PreferencesStore): Shop {
  const db = new AppDatabase(config.documents, config)
  db.hasServer = config.serverBaseUrl !== ''
  const settings = new SettingsRepository(db)
  const identity = new ShopIdentity(settings, config.documents)
  const ticketHead = ticketHeadOf(identity, config.shopAddress)
  const printers = new PrinterService(settings, preferences, ticketHead, new SerialBluetooth())
  // Gets the path of a file and not db, so it works apart from the connection opened above.
  const background = new Background(join(config.documents, 'korvalo.db'))
  const server = new ServerClient(config.serverBaseUrl, config.serverApiKey, deviceId(preferences))
  const monnaie = new MonnaieSettings(new MonnaieService(db, preferences, server, config.portal))
  // The callback lets a synchronization refresh monnaie, while SyncController need not be given
  // that object.
  const sync = new SyncController(db, preferences, background, server, () => monnaie.refresh(true))
  return {
    config,
    db,
    preferences,
    background,
    documents: new PdfDocuments(background, config.temporary),
    identity,
    printers,
    sync,
    monnaie,
    // One after the other, with the database last: sync works on db, so it has to have stopped
    // before db closes.
    async close() {
      await sync.stop()
      await printers.close()
      await background.close()
      db.close()
    },
  }
}

/** Tells this installation from every other of the same shop. */
function deviceId(preferences: PreferencesStore): string {
  // Drawn at random on the first start, then read back from the preferences, so the server client
  // gets the same id on later starts.
  const known = preferences.getText('device_id')
  if (known) return known
  const id = randomUUID()
  preferences.set('device_id', id)
  return id
}

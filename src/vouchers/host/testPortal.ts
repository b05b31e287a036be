import { testDatabase } from '../../data/db/testDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { SettingsService } from '../../settings/host/SettingsService'
import { ServerClient } from '../../sync/host/ServerClient'
import { Reply, testServer } from '../../sync/host/testServer'
import { MonnaieService } from './MonnaieService'
import { MonnaieSettings } from './MonnaieSettings'

const limits = { voucher_max: 500, device_daily_max: 10_000, exposure_left: 50_000 }
export const activeKey = { kid: 7, status: 'active', fingerprint: 'AAAA-0000' }

/** What the service says of a shop whose till may give and take vouchers. */
export const readyStatus = { enabled: true, shop: { name: 'Pharmacie du Lac' }, key: activeKey, limits }

/** For tests: a shop that has switched vouchers on, and its service. */
export async function testPortal() {
  const server = await testServer({
    '/monnaie/status': readyStatus,
    '/monnaie/keys': new Reply(201, {}),
    '/monnaie/report': {},
  })
  const folder = testFolder()
  const [db, preferences] = [testDatabase(), new PreferencesStore(folder)]
  const portal = {
    ...{ accountKey: 'lac', accountHeader: 'X-Account-Key', keyLabel: 'olvkey|', codeLabel: 'C1' },
    ...{ linkSite: 'https://olvex.test', clientArea: 'https://olvex.test/client/monnaie' },
  }
  const service = new MonnaieService(db, preferences, new ServerClient(server.url, 'key64', 'device-1'), portal)
  const settings = new SettingsService(db)
  settings.setVoucherModuleEnabled(true)
  return { server, folder, db, preferences, settings, service, monnaie: new MonnaieSettings(service) }
}

/** The same, ready to give and to take. */
export async function readyPortal() {
  const shop = await testPortal()
  await shop.monnaie.activate()
  return shop
}

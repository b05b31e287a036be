import { host } from '../../link/page/host'
import type { SyncResult } from '../SyncState'

/** Lets every record of the shop wait for the server again, and sends them. */
export async function sendEverything(): Promise<SyncResult> {
  await host.sync.sendEverything()
  return host.sync.syncNow()
}

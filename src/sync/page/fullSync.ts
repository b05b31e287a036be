import { host } from '../../link/page/host'

/** Lets every record of the shop wait for the server again, and sends them. */
export async function fullSync(): Promise<void> {
  await host.sync.runInitialSync()
  await host.sync.syncAfterwards()
}

import { host } from '../../link/page/host'

/** Lets every record of the shop wait for the server again, and sends them. */
export async function sendEverything(): Promise<void> {
  await host.sync.sendEverything()
  await host.sync.syncAfterwards()
}

import { host } from '../../link/page/host'

/** The browser hears at once when the network goes or comes back, the host doesn't. */
export function relayConnection(): void {
  for (const event of ['online', 'offline'])
    addEventListener(event, () => host.sync.onConnectivityChanged().catch(() => undefined))
}

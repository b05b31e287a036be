import { fileURLToPath } from 'node:url'
import type { PreferencesStore } from '../../data/PreferencesStore'
import { StartFault } from '../../data/StartFault'
import { readConfig } from './config'
import { prepareHtml } from './prepareHtml'
import { servePage } from './servePage'
import { type Host, startHost } from './startHost'
import type { Answer } from './startServer'

const builtPage = (preferences: PreferencesStore) =>
  servePage(fileURLToPath(new URL('../page', import.meta.url)), html => prepareHtml(html, preferences))

/** Opens the till and says where, or says in one sentence why it can't. */
export async function openTill(page: (preferences: PreferencesStore) => Answer = builtPage): Promise<Host> {
  try {
    const host = await startHost(readConfig(process.env), page)
    console.log(`Korvalo est ouvert : ${host.address}`)
    return host
  } catch (error) {
    console.error(error instanceof StartFault ? error.message : error)
    process.exit(1)
  }
}

/** A transaction runs in one go, so no signal ever cuts one. */
export function leaveOnSignal(close: () => Promise<void>): void {
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, async () => {
      await close()
      process.exit(0)
    })
  }
}

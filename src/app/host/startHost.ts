/*
 * Takes the port, makes the three data folders writable, then builds the shop on the preferences
 * and has the server answer from both. Requests that come before `serve` wait, so none meets a
 * half-built shop. Closing goes from the server down to the preferences, so that each part ends
 * before what it was built on.
 */
import { accessSync, chmodSync, constants, mkdirSync } from 'node:fs'
import { PreferencesStore } from '../../data/PreferencesStore'
import { StartFault } from '../../data/StartFault'
import type { HostConfig } from './config'
import { ServedShop } from './ServedShop'
import { type Answer, startServer } from './startServer'

export interface Host {
  address: string
  close(): Promise<void>
}

/** The port comes first, then the lock on the data: a host that may not start has touched nothing. */
export async function startHost(config: HostConfig, page: (preferences: PreferencesStore) => Answer): Promise<Host> {
  const server = await startServer(config.port)
  try {
    for (const folder of [config.documents, config.support, config.temporary]) makeWritable(folder)
    const preferences = new PreferencesStore(config.support)
    const shop = new ServedShop(config, preferences)
    server.serve(shop.answer, () => shop.files, page(preferences))
    return {
      address: server.address,
      async close() {
        await server.close()
        await shop.close()
        preferences.close()
      },
    }
  } catch (error) {
    // The port is already held here: without this a failed start would keep it taken.
    await server.close()
    throw error
  }
}

const forOwnerOnly = 0o700

function makeWritable(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true, mode: forOwnerOnly })
    accessSync(folder, constants.W_OK)
    // The mode given to `mkdirSync` counts only for folders it makes, so one that existed before
    // is narrowed here.
    chmodSync(folder, forOwnerOnly)
  } catch {
    throw new StartFault(
      `Korvalo ne peut pas écrire dans le dossier ${folder} : vérifiez ses droits, ou choisissez-en un autre avec KORVALO_DATA.`,
    )
  }
}

import { accessSync, constants, mkdirSync } from 'node:fs'
import { AppDatabase } from '../../data/db/AppDatabase'
import type { HostConfig } from './config'
import { fileRoutes } from './files'
import { PreferencesStore } from './PreferencesStore'
import { StartFault } from './StartFault'
import { createServices } from './services'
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
    const db = new AppDatabase(config.documents, config)
    const services = createServices({ db, preferences, config })
    server.serve(services, fileRoutes(services), page(preferences))
    return {
      address: server.address,
      async close() {
        await server.close()
        db.close()
        preferences.close()
      },
    }
  } catch (error) {
    await server.close()
    throw error
  }
}

function makeWritable(folder: string): void {
  try {
    mkdirSync(folder, { recursive: true })
    accessSync(folder, constants.W_OK)
  } catch {
    throw new StartFault(
      `Korvalo ne peut pas écrire dans le dossier ${folder} : vérifiez ses droits, ou choisissez-en un autre avec KORVALO_DATA.`,
    )
  }
}

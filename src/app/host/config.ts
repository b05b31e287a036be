import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import { StartFault } from '../../data/StartFault'

export interface HostConfig {
  port: number
  documents: string
  support: string
  temporary: string
  serverUrl: string
  serverApiKey: string
  /** Stands on tickets until the shop has given its own. */
  shopAddress: string
  ownerEmail: string
  ownerPassword: string
  ownerPin: string
}

type Environment = Record<string, string | undefined>

/** Every setting of the host that doesn't live in the shop's data. The README lists the same names. */
export function readConfig(environment: Environment): HostConfig {
  const data = resolve(environment.KORVALO_DATA || usualDataFolder(environment))
  return {
    port: readPort(environment.KORVALO_PORT || '4870'),
    documents: join(data, 'documents'),
    support: join(data, 'support'),
    temporary: join(data, 'temporary'),
    serverUrl: environment.KORVALO_SERVER_URL || '',
    serverApiKey: environment.KORVALO_SERVER_API_KEY || '',
    shopAddress: environment.KORVALO_SHOP_ADDRESS || '',
    ownerEmail: environment.KORVALO_OWNER_EMAIL || 'titulaire@korvalo.local',
    ownerPassword: environment.KORVALO_OWNER_PASSWORD || 'lanterns',
    ownerPin: environment.KORVALO_OWNER_PIN || '907718',
  }
}

function readPort(text: string): number {
  const port = Number(text)
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new StartFault(`KORVALO_PORT doit être un numéro de port, de 1 à 65535 : « ${text} » n’en est pas un.`)
  }
  return port
}

function usualDataFolder(environment: Environment): string {
  if (process.platform === 'win32') return join(environment.APPDATA || join(homedir(), 'AppData/Roaming'), 'Korvalo')
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support/Korvalo')
  return join(environment.XDG_DATA_HOME || join(homedir(), '.local/share'), 'korvalo')
}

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
  updateSite: string
  /** Stands on tickets until the shop has given its own. */
  shopAddress: string
  ownerEmail: string
  ownerPassword: string
  ownerPin: string
}

type Environment = Record<string, string | undefined>

/** Every setting of the host that doesn't live in the shop's data. The README lists the same names. */
export function readConfig(environment: Environment): HostConfig {
  const serverUrl = readAddress('KORVALO_SERVER_URL', environment)
  const data = resolve(environment.KORVALO_DATA || usualDataFolder(environment))
  return {
    port: readPort(environment.KORVALO_PORT || '4870'),
    documents: join(data, 'documents'),
    support: join(data, 'support'),
    temporary: join(data, 'temporary'),
    serverUrl,
    serverApiKey: readServerApiKey(environment.KORVALO_SERVER_API_KEY || ''),
    updateSite: readAddress('KORVALO_UPDATE_SITE', environment) || (serverUrl && new URL(serverUrl).origin),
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

/** Encrypted, unless it is this machine: the key goes there, and what comes from there is believed. */
function readAddress(name: string, { [name]: text = '' }: Environment): string {
  const isSafe = URL.canParse(text) && /^(https:\/\/|http:\/\/(127\.0\.0\.1|localhost)[:/])/.test(text)
  if (text && !isSafe) throw new StartFault(`${name} doit être une adresse qui commence par https://.`)
  return text.replace(/\/+$/, '')
}

function readServerApiKey(text: string): string {
  if (!/^[A-Za-z0-9]*$/.test(text)) {
    throw new StartFault('KORVALO_SERVER_API_KEY ne doit contenir que des lettres et des chiffres.')
  }
  return text
}

function usualDataFolder(environment: Environment): string {
  if (process.platform === 'win32') return join(environment.APPDATA || join(homedir(), 'AppData/Roaming'), 'Korvalo')
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support/Korvalo')
  return join(environment.XDG_DATA_HOME || join(homedir(), '.local/share'), 'korvalo')
}

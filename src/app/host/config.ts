/*
 * Turns environment variables into the one object that the host is started with. An empty variable
 * counts as an unset one and gives way to a default, or to an empty string. A malformed port,
 * address or header part throws a StartFault that names the variable, before anything has been
 * opened. The folders are only worked out here, not created.
 */
import { homedir } from 'node:os'
import { join, resolve } from 'node:path'
import { StartFault } from '../../data/StartFault'
import type { VoucherPortal } from '../../vouchers/VoucherPortal'

export interface HostConfig {
  port: number
  documents: string
  support: string
  temporary: string
  /**
   * Empty without a server, and never with a slash at its end.
   */
  serverBaseUrl: string
  serverApiKey: string
  updateSite: string
  portal: VoucherPortal
  /** Stands on tickets until the shop has given its own. */
  shopAddress: string
  ownerEmail: string
  ownerPassword: string
  ownerPin: string
}

type Environment = Record<string, string | undefined>

/** Every setting of the host that doesn't live in the shop's data. The README lists the same names. */
export function readConfig(environment: Environment): HostConfig {
  const serverBaseUrl = readAddress('KORVALO_SERVER_URL', environment)
  // Only scheme, host and port: the voucher pages fall back to the server's site, not to the path
  // of its interface.
  const site = serverBaseUrl && new URL(serverBaseUrl).origin
  const data = resolve(environment.KORVALO_DATA || usualDataFolder(environment))
  return {
    port: readPort(environment.KORVALO_PORT || '4870'),
    documents: join(data, 'documents'),
    support: join(data, 'support'),
    temporary: join(data, 'temporary'),
    serverBaseUrl,
    serverApiKey: readHeaderPart('KORVALO_SERVER_API_KEY', environment),
    updateSite: readAddress('KORVALO_UPDATE_SITE', environment),
    portal: readPortal(environment, site),
    shopAddress: environment.KORVALO_SHOP_ADDRESS || '',
    ownerEmail: environment.KORVALO_OWNER_EMAIL || 'titulaire@korvalo.local',
    ownerPassword: environment.KORVALO_OWNER_PASSWORD || 'lanterns',
    ownerPin: environment.KORVALO_OWNER_PIN || '907718',
  }
}

function readPortal(environment: Environment, site: string): VoucherPortal {
  return {
    accountKey: readHeaderPart('KORVALO_ACCOUNT_KEY', environment),
    accountHeader: readHeaderPart('KORVALO_ACCOUNT_HEADER', environment) || 'X-Account-Key',
    keyLabel: environment.KORVALO_VOUCHER_KEY_LABEL || 'olvkey|',
    codeLabel: environment.KORVALO_VOUCHER_CODE_LABEL || 'C1',
    linkSite: readAddress('KORVALO_VOUCHER_SITE', environment) || site,
    clientArea: readAddress('KORVALO_CLIENT_AREA', environment) || (site && `${site}/client/monnaie`),
  }
}

/**
 * An empty text passes the pattern, so a missing key is no fault here; a space or a line break is.
 */
function readHeaderPart(name: string, { [name]: text = '' }: Environment): string {
  if (!/^[\w.-]*$/.test(text)) {
    throw new StartFault(`${name} ne doit contenir que des lettres, des chiffres, des points et des tirets.`)
  }
  return text
}

/**
 * 0 passes, and has the system pick a free port. « 48.5 » and « abc » are refused.
 */
function readPort(text: string): number {
  const port = Number(text)
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new StartFault(`KORVALO_PORT doit être un numéro de port, de 1 à 65535 : « ${text} » n’en est pas un.`)
  }
  return port
}

/** Encrypted, unless it is this machine: the key goes there, and what comes from there is believed. */
function readAddress(name: string, { [name]: text = '' }: Environment): string {
  // The text is matched as written: over http, `localhost:3000` and `localhost/` pass, a bare
  // `localhost` doesn't.
  const isSafe = URL.canParse(text) && /^(https:\/\/|http:\/\/(127\.0\.0\.1|localhost)[:/])/.test(text)
  if (text && !isSafe) throw new StartFault(`${name} doit être une adresse qui commence par https://.`)
  // Callers can then append a path that begins with a slash: « /api// » ends as « /api ».
  return text.replace(/\/+$/, '')
}

/**
 * An empty APPDATA or XDG_DATA_HOME falls back to the home folder, as a missing one does.
 */
function usualDataFolder(environment: Environment): string {
  if (process.platform === 'win32') return join(environment.APPDATA || join(homedir(), 'AppData/Roaming'), 'Korvalo')
  if (process.platform === 'darwin') return join(homedir(), 'Library/Application Support/Korvalo')
  return join(environment.XDG_DATA_HOME || join(homedir(), '.local/share'), 'korvalo')
}

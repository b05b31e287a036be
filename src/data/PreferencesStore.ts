import { createCipheriv, createDecipheriv, randomBytes } from 'node:crypto'
import { chmodSync, existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import Database from 'better-sqlite3'
import { deleteDatabase, moveDatabase } from './db/moveDatabase'
import { readableFault } from './db/readableFault'
import { StartFault } from './StartFault'

type Preference = string | boolean | number | string[]

/**
 * The choices of this device: typed values under text keys, one row each, so that a change writes that
 * value alone and a power cut leaves the old value or the new one.
 * The file stays locked while the host runs: it is also what keeps a second host off the same data.
 */
export class PreferencesStore {
  private readonly connection: Database.Database
  private readonly secretKeyFile: string

  constructor(folder: string) {
    mkdirSync(folder, { recursive: true })
    this.secretKeyFile = join(folder, 'preferences.key')
    this.connection = openFile(join(folder, 'preferences.db'))
  }

  getText = (key: string) => this.read(key, 'string') as string | undefined
  getFlag = (key: string) => this.read(key, 'boolean') as boolean | undefined
  getNumber = (key: string) => this.read(key, 'number') as number | undefined
  getTexts = (key: string) => this.read(key, 'object') as string[] | undefined

  set(key: string, value: Preference): void {
    this.connection
      .prepare('INSERT INTO preferences VALUES (?, ?) ON CONFLICT (key) DO UPDATE SET value = excluded.value')
      .run(key, JSON.stringify(value))
  }

  remove(key: string): void {
    this.connection.prepare('DELETE FROM preferences WHERE key = ?').run(key)
  }

  keys(prefix = ''): string[] {
    return this.connection
      .prepare('SELECT key FROM preferences WHERE key >= :prefix AND key < :prefix || char(0x10ffff) ORDER BY key')
      .pluck()
      .all({ prefix }) as string[]
  }

  /** Several changes that are kept together or not at all. */
  transaction<T>(work: () => T): T {
    return this.connection.transaction(work)()
  }

  getSecret(key: string): string | undefined {
    const stored = this.getText(key)
    return stored === undefined ? undefined : this.unseal(stored)
  }

  setSecret(key: string, value: string): void {
    this.set(key, this.seal(value))
  }

  /** What this device has sealed, it alone can read: the key lies in a file of its own, which no backup takes along. */
  seal(text: string): string {
    const nonce = randomBytes(12)
    const cipher = createCipheriv('aes-256-gcm', this.secretKey(), nonce)
    const sealed = Buffer.concat([cipher.update(text, 'utf8'), cipher.final()])
    return [nonce, cipher.getAuthTag(), sealed].map(part => part.toString('base64')).join('.')
  }

  unseal(sealed: string): string {
    const [nonce, tag, text] = sealed.split('.').map(part => Buffer.from(part, 'base64')) as [Buffer, Buffer, Buffer]
    const decipher = createDecipheriv('aes-256-gcm', this.secretKey(), nonce).setAuthTag(tag)
    return Buffer.concat([decipher.update(text), decipher.final()]).toString('utf8')
  }

  close(): void {
    this.connection.close()
  }

  private read(key: string, kind: 'string' | 'boolean' | 'number' | 'object'): Preference | undefined {
    const stored = this.connection.prepare('SELECT value FROM preferences WHERE key = ?').pluck().get(key)
    if (stored === undefined) return undefined
    const value = JSON.parse(stored as string) as Preference
    if (typeof value !== kind) throw new TypeError(`La préférence ${key} n’est pas du type demandé`)
    return value
  }

  private secretKey(): Buffer {
    if (!existsSync(this.secretKeyFile)) {
      // A power cut leaves no key or a whole one.
      writeFileSync(`${this.secretKeyFile}.new`, randomBytes(32), { mode: 0o600, flush: true })
      renameSync(`${this.secretKeyFile}.new`, this.secretKeyFile)
    }
    return readFileSync(this.secretKeyFile)
  }
}

function openFile(file: string): Database.Database {
  let connection: Database.Database | undefined
  try {
    connection = new Database(file, { timeout: 0 })
    // The journal beside it is created with the same access.
    chmodSync(file, 0o600)
    connection.pragma('locking_mode = EXCLUSIVE')
    connection.pragma('journal_mode = WAL')
    connection.pragma('synchronous = FULL')
    // A secret that lay here in clear leaves no trace once it is sealed.
    connection.pragma('secure_delete = ON')
    connection.exec('CREATE TABLE IF NOT EXISTS preferences (key TEXT PRIMARY KEY, value TEXT NOT NULL) WITHOUT ROWID')
    // Whatever is damaged is found now, and not when the shop needs it.
    connection.prepare('SELECT total(length(value)) FROM preferences').get()
    return connection
  } catch (error) {
    connection?.close()
    const { code } = error as { code?: string }
    if (code === 'SQLITE_NOTADB' || code?.startsWith('SQLITE_CORRUPT')) return startAnew(file)
    throw new StartFault(
      code === 'SQLITE_BUSY'
        ? 'Korvalo est déjà ouvert sur ces données : utilisez la fenêtre ouverte, ou fermez-la d’abord.'
        : `Korvalo ne peut pas ouvrir le fichier ${file} : ${(readableFault(error) as Error).message}`,
    )
  }
}

/** The choices of a device are soon made again: a damaged file must not keep the shop closed. */
function startAnew(file: string): Database.Database {
  console.error(`Réglages de cet appareil illisibles : mis de côté dans ${file}.damaged`)
  deleteDatabase(`${file}.damaged`)
  moveDatabase(file, `${file}.damaged`)
  return openFile(file)
}

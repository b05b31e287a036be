/*
 * Packs the shop's database and a JSON description into a zip archive, and reads either of them
 * back. Writing takes a copy of the database, checks it, streams it into a temporary file and
 * renames that at the end. Reading finds an entry by its name, inflates it as a stream and
 * compares its checksum after the last byte, so content counts as good only when the stream has
 * ended without an error. A restored database must also pass the checks of soundness, origin and
 * version before it is left in place.
 */
import { createReadStream, createWriteStream } from 'node:fs'
import { rename, rm, stat } from 'node:fs/promises'
import { basename, dirname, join } from 'node:path'
import { PassThrough, Readable } from 'node:stream'
import { json } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { crc32, createDeflateRaw, createInflateRaw } from 'node:zlib'
import Database from 'better-sqlite3'
import { sql } from 'drizzle-orm'
import { Zip, type ZipInputFile } from 'fflate'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { localText } from '../../data/db/localText'
import { deleteDatabase } from '../../data/db/moveDatabase'
import { readableFault } from '../../data/db/readableFault'
import { schemaVersion } from '../../data/db/schema/prepareSchema'
import { Refused } from '../../link/Refused'
import type { BackupInfo } from '../BackupInfo'
import { type ZipEntry, zipEntries } from './zipEntries'

const databaseName = 'database.db'
const metadataName = 'backup_metadata.json'

/**
 * Keeps the shop's data as they stand, the last sale included. An unfinished backup never has the name of a whole one,
 * and the next one takes its place.
 */
export async function writeBackup(db: AppDatabase, archive: string, appVersion: string): Promise<void> {
  const folder = dirname(archive)
  // Both lie in the archive's folder, so the rename stays on one disk. Their names are fixed, so
  // backups into the same folder must run one after the other.
  const [copy, unfinished] = [join(folder, 'unfinished.db'), join(folder, 'unfinished')]
  deleteDatabase(copy)
  try {
    await db.copyTo(copy)
    // The copy is checked, since it is what gets packed.
    checkSound(copy, 'les données de la caisse sont endommagées')
    const metadata = {
      fileName: basename(archive),
      createdAt: localText(new Date()).replace(' ', 'T'),
      sizeBytes: (await stat(copy)).size,
      version: '1.0',
      appVersion,
      tables: tableCounts(db),
    }
    const contents = {
      [databaseName]: createReadStream(copy, { highWaterMark: 1024 * 1024 }),
      [metadataName]: Readable.from([Buffer.from(JSON.stringify(metadata))]),
    }
    await pipeline(zipped(contents), createWriteStream(unfinished, { flush: true }))
    // The stream was flushed to disk before it closed, so the final name goes to contents that are
    // already written.
    await rename(unfinished, archive)
  } catch (error) {
    throw readableFault(error)
  } finally {
    // After a successful rename the unfinished file is gone, which `force` lets pass.
    for (const file of [copy, unfinished]) await rm(file, { force: true })
  }
}

function tableCounts(db: AppDatabase): Record<string, number> {
  const counts = ['products', 'categories', 'customers', 'sales', 'users'].map(table => {
    const { count } = db.get<{ count: number }>(
      sql.raw(`select count(*) as count from ${table} where deleted_at is null`),
    )!
    return [table, count]
  })
  return Object.fromEntries(counts)
}

/** fflate puts the file together; Node packs what lies in it, in half the time. */
async function* zipped(contents: Record<string, Readable>): AsyncGenerator<Uint8Array> {
  // fflate hands over its output through a callback, which can't yield. The parts wait here until
  // the generator passes them on.
  const ready: Uint8Array[] = []
  const zip = new Zip((_, part) => ready.push(part))
  for (const [filename, content] of Object.entries(contents)) {
    // Size and checksum start at zero and grow in measured() while the content flows. The cast to
    // Required relies on zip.add, which fills in ondata.
    const entry = { filename, size: 0, crc: 0, compression: 8 } as Required<ZipInputFile>
    zip.add(entry)
    const packed = createDeflateRaw({ level: 1 })
    // Not awaited: the loop below has to empty the stream while this fills it, or both would stand
    // still once the buffers are full.
    pipeline(measured(content, entry), packed).catch(endsLoop)
    for await (const part of packed) {
      entry.ondata(null, part, false)
      yield* ready.splice(0)
    }
    // The empty last part closes the entry. By now all content has gone through measured(), so the
    // size and checksum that fflate writes after the data are final.
    entry.ondata(null, new Uint8Array(), true)
  }
  zip.end()
  // Ending the zip adds its directory, which is still waiting in `ready`.
  yield* ready
}

/**
 * Measures the bytes before they are packed, as the zip format wants the size and checksum of the
 * original content. Each crc32 call continues from the last result.
 */
async function* measured(content: Readable, entry: ZipInputFile): AsyncGenerator<Buffer> {
  for await (const part of content) {
    entry.size += part.length
    entry.crc = crc32(part, entry.crc)
    yield part
  }
}

/** What fails on the way into a stream is thrown by the loop that reads from it. */
const endsLoop = () => undefined

/** Reads the description of a backup alone, not the data in it. One that has none is as old as its file. */
export async function readBackupInfo(archive: string): Promise<BackupInfo> {
  const entry = (await zipEntries(archive)).get(metadataName)
  const fileName = basename(archive)
  if (!entry) {
    const { mtime, size } = await stat(archive)
    return { fileName, createdAt: mtime, sizeBytes: size }
  }
  const { createdAt, sizeBytes } = (await json(contentOf(archive, entry))) as Record<string, unknown>
  // A missing createdAt turns into the text "undefined", which makes an invalid date and so ends
  // in the error below.
  const moment = new Date(String(createdAt))
  if (Number.isNaN(moment.getTime()) || typeof sizeBytes !== 'number') throw new Error(`${fileName} can't be read`)
  return { fileName, createdAt: moment, sizeBytes }
}

/** Unpacks the data of a backup, and lets through only what the shop can open. */
export async function unpackBackup(archive: string, target: string): Promise<void> {
  const entry = (await zipEntries(archive)).get(databaseName)
  if (!entry) throw new Refused('Base de données non trouvée dans la sauvegarde')
  deleteDatabase(target)
  try {
    // A wrong checksum shows only after everything has been written, so the catch has to delete
    // the target.
    await pipeline(contentOf(archive, entry), createWriteStream(target, { flush: true }))
    checkDatabase(target)
  } catch (error) {
    deleteDatabase(target)
    // Codes such as Z_DATA_ERROR or SQLITE_CORRUPT all become one message. Errors without a code,
    // like those of checkDatabase, take the other way.
    throw isUnreadable(error) ? new Error(damaged) : readableFault(error)
  }
}

const damaged = 'la sauvegarde est endommagée'

/** Neither zlib nor SQLite can make anything of what lies in it. */
const isUnreadable = (error: unknown) => /^(Z|SQLITE)_/.test(String((error as { code?: unknown }).code))

async function* contentOf(archive: string, entry: ZipEntry): AsyncGenerator<Buffer> {
  // `end` is inclusive: an entry that starts at 100 and is 50 long is read from 100 to 149.
  const packed = createReadStream(archive, { start: entry.start, end: entry.start + entry.length - 1 })
  const content = entry.isDeflated ? createInflateRaw() : new PassThrough()
  pipeline(packed, content).catch(endsLoop)
  let checksum = 0
  for await (const part of content) {
    checksum = crc32(part, checksum)
    yield part
  }
  if (checksum !== entry.checksum) throw new Error(damaged)
}

/** Whoever can sign in with these data. */
export function accountsIn(file: string): { name: string; email: string }[] {
  const database = new Database(file, { readonly: true })
  try {
    const accounts = database.prepare('select name, email from users where is_active and deleted_at is null')
    return accounts.all() as { name: string; email: string }[]
  } finally {
    database.close()
  }
}

function checkSound(file: string, fault: string): void {
  const database = new Database(file)
  try {
    if (database.pragma('quick_check(1)', { simple: true }) !== 'ok') throw new Error(fault)
  } finally {
    database.close()
  }
}

function checkDatabase(file: string): void {
  checkSound(file, 'la base de données de la sauvegarde est endommagée')
  const database = new Database(file)
  try {
    // SQLite starts a new file at 0, so 0 means that no schema was ever recorded. If schemaVersion
    // were 7, versions 1 to 7 would pass and 8 would be refused.
    const version = database.pragma('user_version', { simple: true }) as number
    const isOurs = database.prepare("select 1 from sqlite_master where name = 'sales'").get() !== undefined
    if (version === 0 || !isOurs) throw new Error("ce n'est pas une base de données de Korvalo")
    if (version > schemaVersion) throw new Error("la sauvegarde vient d'une version plus récente de Korvalo")
  } finally {
    database.close()
  }
}

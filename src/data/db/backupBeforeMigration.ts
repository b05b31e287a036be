import { copyFileSync, existsSync, mkdirSync, readdirSync, renameSync, rmSync } from 'node:fs'
import { dirname, join } from 'node:path'
import Database from 'better-sqlite3'
import { localText } from './localText'
import { schemaVersion } from './schema/prepareSchema'

const copiesKept = 5

/** Copies a file that is about to be upgraded. The shop opens even when it can't be copied. */
export function backupBeforeMigration(file: string): string | undefined {
  try {
    const version = existsSync(file) ? storedVersion(file) : 0
    if (version === 0 || version >= schemaVersion) return undefined
    const folder = join(dirname(file), 'Korvalo', 'backups', 'migrations')
    const moment = localText(new Date()).slice(0, 19).replace(' ', 'T').replaceAll(':', '-')
    const copy = join(folder, `avant_v${schemaVersion}_depuis_v${version}_${moment}.db`)
    mkdirSync(folder, { recursive: true })
    copyWithLog(file, copy)
    deleteOldCopies(folder, copy)
    return copy
  } catch (error) {
    console.error(`Sauvegarde avant migration impossible : ${error}`)
  }
}

/** Opened for writing, so that SQLite first finishes or undoes what a power cut interrupted. */
function storedVersion(file: string): number {
  const connection = new Database(file)
  try {
    return connection.pragma('user_version', { simple: true }) as number
  } finally {
    connection.close()
  }
}

/** Closing the file empties its write-ahead log, unless another program has it open. */
function copyWithLog(file: string, copy: string): void {
  if (existsSync(`${file}-wal`)) copyFileSync(`${file}-wal`, `${copy}-wal`)
  // A power cut must not leave half a copy under the name of a sound one.
  const unfinished = join(dirname(copy), 'unfinished')
  copyFileSync(file, unfinished)
  renameSync(unfinished, copy)
}

function deleteOldCopies(folder: string, newest: string): void {
  const others = readdirSync(folder, { withFileTypes: true })
    .filter(entry => entry.isFile() && entry.name.endsWith('.db'))
    .map(entry => join(folder, entry.name))
    .filter(path => path !== newest)
    .sort()
    .reverse()
  for (const path of others.slice(copiesKept - 1)) {
    rmSync(path)
    rmSync(`${path}-wal`, { force: true })
  }
}

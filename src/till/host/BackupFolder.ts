import { existsSync, mkdirSync, readdirSync, rmSync, statSync } from 'node:fs'
import { statfs } from 'node:fs/promises'
import { basename, join } from 'node:path'
import { version } from '../../../package.json'
import type { Background } from '../../app/host/Background'
import { localText } from '../../data/db/localText'
import { changed } from '../../link/host/events'
import { Refused } from '../../link/Refused'
import { Queue } from '../../printing/host/Queue'
import { type BackupInfo, backupEnding } from '../BackupInfo'
import { readBackupInfo } from './backupArchive'

/** The copies of the shop's data on this device. */
export class BackupFolder {
  private readonly folder: string
  private readonly queue = new Queue()

  constructor(
    private readonly background: Background,
    private readonly documents: string,
  ) {
    this.folder = join(documents, 'Korvalo', 'backups')
  }

  /** Gives its file name: the beginning, the day and the minute. */
  async create(beginning: string): Promise<string> {
    if (!existsSync(join(this.documents, 'korvalo.db'))) throw new Refused('Base de données introuvable')
    mkdirSync(this.folder, { recursive: true })
    try {
      return await this.queue.run(async () => {
        const fileName = this.freeName(beginning)
        await this.background.run.writeBackup(join(this.folder, fileName), version)
        changed('backups')
        return fileName
      })
    } catch (error) {
      console.error(`Erreur backup: ${error}`)
      throw error
    }
  }

  /** An earlier one of this minute may hold what has just been lost. */
  private freeName(beginning: string): string {
    const minute = localText(new Date()).slice(0, 16).replace(/[-:]/g, '').replace(' ', '_')
    let name = `${beginning}_${minute}`
    for (let count = 2; existsSync(join(this.folder, name + backupEnding)); count++)
      name = `${beginning}_${minute}_${count}`
    return name + backupEnding
  }

  /** The newest first. What can't be read isn't listed. */
  async list(): Promise<BackupInfo[]> {
    if (!existsSync(this.folder)) return []
    const files = readdirSync(this.folder, { withFileTypes: true })
      .filter(entry => entry.isFile() && entry.name.endsWith(backupEnding))
      .map(({ name }) => readBackupInfo(join(this.folder, name)).catch(() => undefined))
    const backups = (await Promise.all(files)).filter(backup => backup !== undefined)
    return backups.sort((one, other) => other.createdAt.getTime() - one.createdAt.getTime())
  }

  /** What they take, packed as they are, and what the disk still holds. */
  async space(): Promise<{ taken: number; free: number }> {
    const names = (await this.list()).map(({ fileName }) => fileName)
    const sizes = names.map(name => statSync(join(this.folder, name), { throwIfNoEntry: false })?.size ?? 0)
    const { bavail, bsize } = await statfs(this.documents)
    return { taken: sizes.reduce((sum, size) => sum + size, 0), free: bavail * bsize }
  }

  /** None when there is no such backup: a page names it, and may name nothing else. */
  pathOf(fileName: string): string | undefined {
    const path = join(this.folder, fileName)
    return basename(fileName) === fileName && fileName.endsWith(backupEnding) && existsSync(path) ? path : undefined
  }

  delete(fileName: string): boolean {
    const path = this.pathOf(fileName)
    if (path) rmSync(path)
    changed('backups')
    return path !== undefined
  }
}

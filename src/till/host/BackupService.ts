import { randomUUID } from 'node:crypto'
import { rmSync } from 'node:fs'
import { appendFile, mkdir } from 'node:fs/promises'
import { join } from 'node:path'
import type { Background } from '../../app/host/Background'
import { currentUser } from '../../auth/host/demandRight'
import { deleteDatabase } from '../../data/db/moveDatabase'
import { readableFault } from '../../data/db/readableFault'
import { offerFile } from '../../link/host/offeredFiles'
import { isRefused, Refused } from '../../link/Refused'
import { Queue } from '../../printing/host/Queue'
import { type BackupInfo, type BackupResult, beforeRestore } from '../BackupInfo'
import type { BackupFolder } from './BackupFolder'
import { accountsIn } from './backupArchive'

export class BackupService {
  /** Files picked on a page, until they are restored. */
  private readonly imports: string
  /** What comes out of a backup, beside the shop's data. */
  private readonly unpacked: string
  private readonly restores = new Queue()

  constructor(
    private readonly backups: BackupFolder,
    private readonly background: Background,
    private readonly replaceDatabase: (file: string) => Promise<void>,
    folders: { documents: string; temporary: string },
  ) {
    this.imports = join(folders.temporary, 'imports')
    this.unpacked = join(folders.documents, 'korvalo.db.restored')
    rmSync(this.imports, { recursive: true, force: true })
    deleteDatabase(this.unpacked)
  }

  listBackups(): Promise<BackupInfo[]> {
    return this.backups.list()
  }

  space(): Promise<{ taken: number; free: number }> {
    return this.backups.space()
  }

  async createBackup(): Promise<BackupResult & { fileName?: string }> {
    try {
      const fileName = await this.backups.create('backup')
      return { success: true, message: 'Sauvegarde créée avec succès', fileName }
    } catch (error) {
      return failure('Erreur: ', error)
    }
  }

  /** Gives the id under which a page can read the backup for a moment. */
  shareBackup(fileName: string): string | undefined {
    const path = this.backups.pathOf(fileName)
    return path && offerFile({ path, type: 'application/zip', name: fileName })
  }

  deleteBackup(fileName: string): boolean {
    return this.backups.delete(fileName)
  }

  async restoreBackup(fileName: string, isAccepted?: boolean): Promise<BackupResult> {
    const path = this.backups.pathOf(fileName)
    return path ? this.restore(path, isAccepted) : { success: false, message: 'Fichier de sauvegarde introuvable' }
  }

  /** A file comes in parts, since it may be larger than the memory. The first gives the id that goes with the others. */
  async receivePart(part: Uint8Array, importId: string = randomUUID()): Promise<string> {
    await mkdir(this.imports, { recursive: true })
    const path = this.importPath(importId)
    try {
      await appendFile(path, part)
    } catch (error) {
      // What has come of it would fill the disk until the next start, and the till couldn't sell.
      rmSync(path, { force: true })
      throw error
    }
    return importId
  }

  async importBackup(importId: string, isAccepted?: boolean): Promise<BackupResult> {
    const path = this.importPath(importId)
    try {
      return await this.restore(path, isAccepted)
    } finally {
      rmSync(path, { force: true })
    }
  }

  private importPath(importId: string): string {
    if (!/^[\w-]{36}$/.test(importId)) throw new Error('Not an import')
    return join(this.imports, importId)
  }

  private restore(archive: string, isAccepted = false): Promise<BackupResult> {
    const { email } = currentUser()
    return this.restores.run(() => this.restoreNow(archive, isAccepted ? undefined : email))
  }

  /** What comes out of the backup is checked while the till still sells. */
  private async restoreNow(archive: string, demandedAccount?: string): Promise<BackupResult> {
    try {
      await this.background.run.unpackBackup(archive, this.unpacked)
      const accounts = accountsIn(this.unpacked)
      if (demandedAccount && !accounts.some(({ email }) => email === demandedAccount)) {
        deleteDatabase(this.unpacked)
        const message = 'Votre compte n’est pas dans cette sauvegarde : rien n’a été remplacé.'
        return { success: false, message, strangers: accounts.map(({ name }) => name) }
      }
      const keepsReplaced = await this.keepReplacedData()
      await this.replaceDatabase(this.unpacked)
      return { success: true, message: "Restauration réussie. Redémarrez l'application.", keepsReplaced }
    } catch (error) {
      console.error(`Erreur restauration: ${error}`)
      return failure('Erreur lors de la restauration: ', error)
    }
  }

  /** A wrong file, or one that is too old, can be taken back. Missing or damaged data are why others are restored. */
  private async keepReplacedData(): Promise<boolean> {
    try {
      await this.backups.create(beforeRestore)
      return true
    } catch (error) {
      const { message } = error as Error
      if (!isRefused(error) && !/endommagé/.test(message))
        throw new Refused(`Sauvegarde impossible (${message}) : rien n’a été remplacé.`)
      return false
    }
  }
}

function failure(beginning: string, error: unknown): BackupResult {
  const { message } = readableFault(error) as Error
  return { success: false, message: isRefused(error) ? message : beginning + message }
}

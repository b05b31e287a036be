import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { sql } from 'drizzle-orm'
import { deleteDatabase, moveDatabase } from '../../data/db/moveDatabase'
import { SyncServerTable } from '../../data/db/ownTables'
import { markOtherData } from '../../data/markOtherData'
import type { PreferencesStore } from '../../data/PreferencesStore'
import { dataReplaced } from '../../link/dataReplaced'
import { announceCommits } from '../../link/host/events'
import type { AnswerCall } from '../../link/host/openLink'
import { outdatePages } from '../../link/host/pages'
import { Refused } from '../../link/Refused'
import {
  cancelTillReset,
  isResetPending,
  requestTillReset,
  runPendingTillReset,
} from '../../till/host/pendingTillReset'
import { answerCalls } from './answerCalls'
import type { HostConfig } from './config'
import { type FileRoutes, fileRoutes } from './files'
import { openShop, type Shop } from './openShop'
import { createServices } from './services'

/** What the pages reach: the open shop, until a restored or a new one takes its place while the host runs. */
export class ServedShop {
  files!: FileRoutes
  private shop!: Shop
  private answerNow!: AnswerCall
  private ready: Promise<unknown> = Promise.resolve()
  private readonly file: string
  private readonly safetyCopy: string

  constructor(
    private readonly config: HostConfig,
    private readonly preferences: PreferencesStore,
  ) {
    this.file = join(config.documents, 'korvalo.db')
    this.safetyCopy = `${this.file}.safety_backup`
    // A power cut came while one file was taking the place of the other.
    if (!existsSync(this.file)) this.putBack()
    runPendingTillReset(config.documents, preferences)
    this.open()
    if (existsSync(this.safetyCopy)) this.endReplacement()
  }

  readonly answer: AnswerCall = async (page, ...call) => {
    await this.ready
    if (page.isOutdated) throw new Refused(dataReplaced)
    return this.answerNow(page, ...call)
  }

  close(): Promise<void> {
    return this.shop.close()
  }

  private open(): void {
    this.shop = openShop(this.config, this.preferences)
    announceCommits(this.shop.db)
    const services = createServices(this.shop, {
      replaceDatabase: file => this.exchange(() => this.replaceNow(file)),
      beginAnew: () => this.exchange(() => this.beginAnewNow()),
    })
    this.answerNow = answerCalls(this.shop.db, services)
    this.files = fileRoutes(this.shop)
  }

  /** Calls wait meanwhile. */
  private exchange(work: () => Promise<void>): Promise<void> {
    const exchanged = work()
    this.ready = exchanged.catch(() => undefined)
    return exchanged
  }

  /** Should the power go, the next start finishes it. */
  private async beginAnewNow(): Promise<void> {
    requestTillReset(this.preferences)
    await this.shop.close()
    runPendingTillReset(this.config.documents, this.preferences)
    this.open()
    if (isResetPending(this.preferences)) {
      cancelTillReset(this.preferences)
      throw new Refused('Les anciennes données n’ont pas pu être mises de côté : la caisse n’a pas été vidée.')
    }
    // The answer leaves first. Whoever comes back finds other data, and is led to the new shop.
    setTimeout(outdatePages(), 100)
  }

  /** The old file goes when the new one has opened, and is back if it doesn't. */
  private async replaceNow(file: string): Promise<void> {
    deleteDatabase(this.safetyCopy)
    try {
      await this.shop.close()
      moveDatabase(this.file, this.safetyCopy)
      moveDatabase(file, this.file)
      this.open()
      this.shop.db.get(sql`SELECT 1`)
    } catch (error) {
      await this.shop.close()
      this.putBack()
      this.open()
      throw error
    }
    this.forgetOldFile()
    cancelTillReset(this.preferences)
    outdatePages()
  }

  /** The power went when the new file was in place already. Left there, the old one would come back some day. */
  private endReplacement(): void {
    try {
      this.shop.db.get(sql`SELECT 1`)
      this.forgetOldFile()
    } catch (error) {
      console.error(error)
    }
  }

  /** The server has heard of all that came after the backup: it has to be given everything anew. */
  private forgetOldFile(): void {
    deleteDatabase(this.safetyCopy)
    markOtherData(this.preferences)
    this.shop.db.update(SyncServerTable, { resentAt: 0 }, sql`true`)
  }

  private putBack(): void {
    if (!existsSync(this.safetyCopy)) return
    deleteDatabase(this.file)
    moveDatabase(this.safetyCopy, this.file)
  }
}

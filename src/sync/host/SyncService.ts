import { sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SyncServerTable } from '../../data/db/ownTables'
import { changed } from '../../link/host/events'
import type { SyncResult, SyncStatus } from '../SyncState'
import { type ServerClient, ServerFault } from './ServerClient'
import type { Portion, SyncQueue } from './SyncQueue'

/** Sends what waits, batch after batch. One run at a time. */
export class SyncService {
  status: SyncStatus = 'idle'
  /** Why the last run failed. */
  message?: string
  /** Whether the server answered when it was last asked. */
  isOnline = false
  /** What the last run has tried to send. */
  newestTried = 0

  private running?: Promise<SyncResult>

  constructor(
    private readonly db: AppDatabase,
    private readonly server: ServerClient,
    private readonly queue: SyncQueue,
    private readonly afterRun: () => void,
  ) {}

  async sync(): Promise<SyncResult> {
    if (this.running) return { success: false, message: 'Synchronisation déjà en cours' }
    this.running = this.run()
    try {
      return await this.running
    } finally {
      this.running = undefined
    }
  }

  /** For what has to be there when this answers: a run under way may have passed it by. */
  async syncAfterwards(): Promise<SyncResult> {
    while (this.running) await this.running
    return this.sync()
  }

  private async run(): Promise<SyncResult> {
    this.setStatus('syncing')
    this.isOnline = await this.server.ping()
    if (!this.isOnline) {
      this.setStatus('offline')
      return { success: false, message: 'Serveur inaccessible' }
    }
    const result = await this.pushAndTell()
    this.setStatus(result.success ? 'success' : 'failed', result.success ? undefined : result.message)
    this.afterRun()
    return result
  }

  private async pushAndTell(): Promise<SyncResult> {
    try {
      await this.push()
      this.db.update(SyncServerTable, { lastSyncAt: new Date() }, sql`true`)
      return { success: true, message: 'Synchronisation réussie' }
    } catch (error) {
      const { message } = error as Error
      this.server.logFault(`❌ [SYNC] ${message}`)
      return {
        success: false,
        message: error instanceof ServerFault ? `Envoi au portail impossible : ${message}` : `Erreur: ${message}`,
      }
    }
  }

  /** A batch that the server refuses keeps those after it waiting. */
  private async push(): Promise<void> {
    this.newestTried = this.queue.newestEntry()
    for (;;) {
      const batch = await this.queue.nextBatch(this.newestTried)
      if (batch.length === 0) return
      if (batch.some(({ payloads }) => payloads.length > 0)) await this.pushBatch(batch)
      this.db.transaction(() => {
        for (const portion of batch) portion.taken()
      })
      changed('sync')
    }
  }

  private async pushBatch(batch: Portion[]): Promise<void> {
    const { status, body } = await this.server.request('/sync/push', { body: pushBody(batch), seconds: 60 })
    if (status !== 200) throw new ServerFault(`réponse ${status}`)
    if (body === undefined) throw new ServerFault('réponse illisible')
    const { success, message } = (body ?? {}) as { success?: unknown; message?: unknown }
    if (success !== true) throw new ServerFault(String(message ?? null))
  }

  /** Asks the server again, and says whether it has come back. A run that is under way finds out by itself. */
  async isBackOnline(): Promise<boolean> {
    if (this.running) return false
    const wasOnline = this.isOnline
    this.isOnline = await this.server.ping()
    if (this.isOnline !== wasOnline && !this.running) this.setStatus(this.isOnline ? 'idle' : 'offline')
    return this.isOnline && !wasOnline
  }

  /** By the server's names of the tables. */
  async serverCounts(): Promise<Record<string, number | undefined>> {
    try {
      const { status, body } = await this.server.request('/sync/status', { seconds: 60 })
      const { stats } = (status === 200 ? body : {}) as { stats?: Record<string, { total?: number }> }
      return Object.fromEntries(Object.entries(stats ?? {}).map(([table, { total }]) => [table, total]))
    } catch {
      return {}
    }
  }

  private setStatus(status: SyncStatus, message?: string): void {
    this.status = status
    this.message = message
    changed('sync')
  }
}

/** {"data": {"sales": […]}, "deletes": {"products": […]}} */
function pushBody(batch: Portion[]): Record<Portion['kind'], Record<string, object[]>> {
  const body: ReturnType<typeof pushBody> = { data: {}, deletes: {} }
  for (const { kind, table, payloads } of batch) {
    if (payloads.length > 0) body[kind][table] = [...(body[kind][table] ?? []), ...payloads]
  }
  return body
}

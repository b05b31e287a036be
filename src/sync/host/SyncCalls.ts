import type { AppDatabase } from '../../data/db/AppDatabase'
import { SyncServerTable } from '../../data/db/ownTables'
import { changed } from '../../link/host/events'
import type { SyncResult, SyncState } from '../SyncState'
import type { SyncController } from './SyncController'
import type { RecordCounts } from './SyncPayloads'

/** What the pages see of the exchange with the server, and ask of it. */
export class SyncCalls {
  constructor(
    private readonly db: AppDatabase,
    private readonly sync: SyncController,
  ) {}

  state(): SyncState {
    const { server, service, queue, initialSync, isAutoSyncEnabled } = this.sync
    return {
      serverBaseUrl: server.url,
      status: service.status,
      message: service.message,
      lastSyncAt: this.db.select().from(SyncServerTable).get()?.lastSyncAt ?? null,
      pendingCount: queue.pendingCount,
      resending: initialSync.position(),
      autoSyncEnabled: isAutoSyncEnabled,
    }
  }

  async syncNow(): Promise<SyncResult> {
    return this.sync.syncNow()
  }

  /** Waits for a run that is under way instead of giving up. */
  async syncAfterwards(): Promise<SyncResult> {
    return this.sync.syncAfterwards()
  }

  /** A browser hears at once that the network has gone or come back. */
  async onConnectivityChanged(): Promise<void> {
    return this.sync.onConnectivityChanged()
  }

  /** Everything waits again, and goes with the next run. Says how many records there are. */
  async runInitialSync(): Promise<RecordCounts> {
    const counts = await this.sync.runInitialSync()
    changed('sync')
    return counts
  }

  clearQueue(): void {
    this.sync.queue.clear()
    this.db.afterCommit(() => changed('sync'))
  }

  setAutoSync(isEnabled: boolean): void {
    this.sync.setAutoSync(isEnabled)
  }
}

import { networkInterfaces } from 'node:os'
import { setTimeout as pause } from 'node:timers/promises'
import { sql } from 'drizzle-orm'
import type { Background } from '../../app/host/Background'
import { announceRestocks } from '../../catalog/host/FeedNoticeCalls'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SyncServerTable } from '../../data/db/ownTables'
import type { PreferencesStore } from '../../data/PreferencesStore'
import { changed } from '../../link/host/events'
import { runForUser } from '../../link/host/pages'
import type { SyncResult } from '../SyncState'
import { CatalogPullClient } from './CatalogPullClient'
import { InitialSyncService } from './InitialSyncService'
import { RestockPullClient } from './RestockPullClient'
import type { ServerClient } from './ServerClient'
import type { RecordCounts } from './SyncPayloads'
import { SyncQueue } from './SyncQueue'
import { SyncService } from './SyncService'
import { takeOverOldQueue } from './takeOverOldQueue'

/** What the portal sends is booked in the name of the first account, the owner's. */
const portalUserId = 1

const second = 1000
const minute = 60 * second

/** Keeps the maker's server in step with the shop, and the shop with its portal, for as long as the host runs. */
export class SyncController {
  readonly initialSync: InitialSyncService
  readonly queue: SyncQueue
  readonly service: SyncService
  private readonly catalogue: CatalogPullClient
  private readonly restocks: RestockPullClient

  private isStarted = false
  private isPulling = false
  private network = connectedNetworks()
  private watch?: NodeJS.Timeout
  private autoSync?: NodeJS.Timeout
  private debounce?: NodeJS.Timeout
  private readonly work = new Set<Promise<unknown>>()

  constructor(
    private readonly db: AppDatabase,
    private readonly preferences: PreferencesStore,
    private readonly background: Background,
    readonly server: ServerClient,
    private readonly refreshVoucherService: () => Promise<void>,
  ) {
    this.initialSync = new InitialSyncService(db, background)
    this.queue = new SyncQueue(db, this.initialSync)
    this.service = new SyncService(db, server, this.queue, () =>
      this.carryOut(() => runForUser(portalUserId, () => this.pullAfterSync())),
    )
    this.catalogue = new CatalogPullClient(db, server)
    this.restocks = new RestockPullClient(db, server)
  }

  /** Once the shop's data are open. */
  start(): void {
    if (this.isStarted || this.server.isClosed) return
    this.isStarted = true
    if (!this.server.url) return this.goWithoutServer()
    // Until the first page is drawn, it has the machine to itself.
    this.watch = setTimeout(() => this.begin(), 2 * second)
  }

  private begin(): void {
    this.db.onCommit(() => this.scheduleSync())
    this.watch = setInterval(() => this.lookAround(), 30 * second)
    if (this.isAutoSyncEnabled) this.startAutoSync()
    this.carryOut(async () => {
      takeOverOldQueue(this.db, this.preferences)
      await this.checkInitialSync()
      await this.service.sync()
    })
  }

  /** Whatever changes from now on isn't noted: a server that is named later gets everything. */
  private goWithoutServer(): void {
    console.log('Aucun serveur n’est configuré : les données restent sur cette caisse.')
    this.db.delete(SyncServerTable, sql`true`)
  }

  async stop(): Promise<void> {
    this.server.close()
    for (const timer of [this.watch, this.autoSync, this.debounce]) clearTimeout(timer)
    while (this.work.size > 0) await Promise.allSettled(this.work)
  }

  private carryOut(work: () => Promise<unknown>): void {
    this.awaited(work()).catch(error => this.server.logFault(`⚠️ [SYNC] ${error}`))
  }

  /** `stop` waits for it: it may write to the shop's data, which are closed next. */
  private awaited<T>(work: Promise<T>): Promise<T> {
    const forget = () => this.work.delete(work)
    this.work.add(work)
    work.then(forget, forget)
    return work
  }

  /** A server that is new to these data has none of them; a known one may have lost some. */
  private async checkInitialSync(): Promise<void> {
    const known = this.db.select().from(SyncServerTable).get()
    const isKnown = known?.url === this.server.url && known.resentAt > 0
    if (isKnown && (this.queue.pendingCount > 0 || (await this.verifyServerData()))) return
    await this.runInitialSync()
  }

  /** Whether the server has all of them. One that doesn't say what it has counts as empty. */
  private async verifyServerData(): Promise<boolean> {
    const here = await this.background.run.localCounts()
    const there = await this.service.serverCounts()
    return comparedTables.every(table => (there[table] ?? 0) >= here[table])
  }

  /** It goes with the next run. */
  runInitialSync(): Promise<RecordCounts> {
    return this.initialSync.begin(this.server.url)
  }

  syncNow(): Promise<SyncResult> {
    return this.awaited(this.service.sync())
  }

  syncAfterwards(): Promise<SyncResult> {
    return this.awaited(this.service.syncAfterwards())
  }

  /** Three seconds after the last change, so that a sale goes in one piece. */
  private scheduleSync(): void {
    clearTimeout(this.debounce)
    if (this.server.isClosed) return
    this.debounce = setTimeout(() => {
      if (this.service.isOnline && this.queue.newestEntry() > this.service.newestTried) this.syncInBackground()
    }, 3 * second)
  }

  private syncInBackground(): void {
    this.carryOut(() => this.syncNow())
  }

  private lookAround(): void {
    changed('sync')
    const network = connectedNetworks()
    if (network === this.network) return
    this.network = network
    this.carryOut(() => this.onConnectivityChanged())
  }

  /** Also told by the pages, whose browser hears of it at once. */
  async onConnectivityChanged(): Promise<void> {
    if (!(await this.service.isBackOnline())) return
    await pause(second)
    await this.syncNow()
  }

  get isAutoSyncEnabled(): boolean {
    return this.preferences.getFlag('sync_auto_enabled') ?? true
  }

  setAutoSync(isEnabled: boolean): void {
    this.preferences.set('sync_auto_enabled', isEnabled)
    clearInterval(this.autoSync)
    if (isEnabled) this.startAutoSync()
    changed('sync')
  }

  private startAutoSync(): void {
    this.autoSync = setInterval(() => this.syncInBackground(), 5 * minute)
  }

  /** What the portal has for the shop, after each run. A step that fails doesn't keep the next from being taken. */
  private async pullAfterSync(): Promise<void> {
    if (this.isPulling) return
    this.isPulling = true
    await this.catalogue.pull().catch(error => this.pullFailed('CATALOG', error))
    const restocks = await this.restocks.pull().catch(error => this.pullFailed('RESTOCK', error))
    if (restocks?.appliedCount) announceRestocks(restocks)
    await this.refreshVoucherService().catch(error => this.server.logFault(`🪙 [MONNAIE] synchro : ${error.message}`))
    this.isPulling = false
    if (restocks?.appliedCount) this.syncInBackground()
  }

  private pullFailed(feed: string, error: Error): undefined {
    this.server.logFault(`📦 [${feed}] récupération impossible : ${error.message}`)
  }
}

const comparedTables = ['categories', 'products', 'sales', 'payments', 'cash_registers'] as const

/** Changes when a cable is pulled or another network is joined. */
function connectedNetworks(): string {
  const addresses = Object.values(networkInterfaces()).flatMap(list => list ?? [])
  return addresses.flatMap(({ internal, address }) => (internal ? [] : address)).join()
}

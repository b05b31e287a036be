/*
 * Reads the portal's articles in pages of up to 500 and hands them to the importer one at a time.
 * A page is fetched, parsed whole, imported, and only then is the position after it stored.
 * Whatever throws on the way leaves the old position, so the next pull asks for the same page
 * again. Products imported before the fault then come a second time, and the importer has to
 * recognise them.
 */
import { setImmediate as letOthersWork } from 'node:timers/promises'
import { sql } from 'drizzle-orm'
import type { CatalogPullCounts } from '../../catalog/feedNotices'
import { announceImport } from '../../catalog/host/FeedNoticeCalls'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SyncServerTable } from '../../data/db/ownTables'
import { catalogItemFromJson } from '../CatalogItem'
import { isAbsent, type JsonObject, listIn, numberIn } from '../jsonFields'
import { CatalogImporter } from './CatalogImporter'
import { type ServerClient, ServerFault } from './ServerClient'

/**
 * At 500 articles a page, one pull takes in 20,000 at most.
 */
const mostPages = 40

/** Reads the products of the shop's portal from where the last reading ended. */
export class CatalogPullClient {
  private readonly importer: CatalogImporter

  constructor(
    private readonly db: AppDatabase,
    private readonly server: ServerClient,
  ) {
    this.importer = new CatalogImporter(db)
  }

  /** What is left after so many pages waits for the next time. */
  async pull(): Promise<void> {
    let cataloguePosition = this.db.select().from(SyncServerTable).get()?.cataloguePosition ?? 0
    for (let page = 0; page < mostPages; page++) {
      const answer = await this.fetchPage(cataloguePosition)
      const items = isAbsent(answer.items) ? [] : listIn(answer.items, 'items')
      // An empty page ends the pull and leaves the position as it is.
      if (items.length === 0) return
      await this.importPage(items)
      cataloguePosition = Math.trunc(numberIn(answer, 'next_since'))
      this.db.update(SyncServerTable, { cataloguePosition }, sql`true`)
    }
  }

  private async fetchPage(since: number): Promise<JsonObject> {
    const { status, body } = await this.server.request(`/catalog/pull?since=${since}&limit=500`, {
      headers: ['Accept', 'X-Product', 'X-Api-Key', 'X-Device-Id', 'X-App-Version', 'X-Platform'],
      seconds: 30,
    })
    if (status !== 200) throw new ServerFault(`HTTP ${status}`)
    if (body === undefined) throw new ServerFault('réponse non JSON')
    if ((body as JsonObject | null)?.success !== true) throw new ServerFault('réponse inattendue')
    return body as JsonObject
  }

  /** One product after the other, with room between them for whoever is selling. */
  private async importPage(page: unknown[]): Promise<void> {
    const counts: CatalogPullCounts = { added: 0, updated: 0 }
    // Parsing comes before the loop, so one unreadable item stops the page before anything is
    // written. Items without a name are dropped silently.
    const items = page.map(catalogItemFromJson).filter(item => item.name)
    try {
      for (const item of items) {
        await letOthersWork()
        // Asked after the pause, since the client may have been closed during it. The throw leaves
        // the loop, yet what was imported so far is still announced.
        this.server.refuseWhenClosed()
        counts[this.importer.importItem(item)]++
      }
    } finally {
      announceImport(counts)
    }
  }
}

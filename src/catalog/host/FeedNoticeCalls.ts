import { changed } from '../../link/host/events'
import type { CatalogPullCounts, RestockPullResult } from '../feedNotices'

/** What has come from the portal since somebody last took note of it. Not kept from one start to the next. */
const notices: { imported?: CatalogPullCounts; restocked?: RestockPullResult } = {}

/** For the catalogue feed, after each pull: what was announced before and not dismissed counts on. */
export function announceImport({ added, updated }: CatalogPullCounts): void {
  if (added + updated === 0) return
  const before = notices.imported ?? { added: 0, updated: 0 }
  notices.imported = { added: before.added + added, updated: before.updated + updated }
  changed('feedNotices')
}

/** For the restock feed, after each pull. */
export function announceRestocks(result: RestockPullResult): void {
  if (result.appliedCount === 0) return
  notices.restocked = result
  changed('feedNotices')
}

export class FeedNoticeCalls {
  current(): typeof notices {
    return notices
  }

  /** On every page. */
  dismiss(notice: keyof typeof notices): void {
    delete notices[notice]
    changed('feedNotices')
  }
}

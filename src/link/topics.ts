import type { TableTopic } from '../data/db/topics'

/** What the host can say has changed. A page reads again every query that names the topic. */
export type Topic =
  TableTopic | 'monnaie' | 'feedNotices' | 'preferences' | 'sync' | 'updates' | 'printerLink' | 'receipts' | 'backups'

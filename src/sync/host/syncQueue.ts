/** What waits to be sent to the server. Keyed by row id, as text. */
export interface SyncQueue {
  queueUpserts(records: Map<string, object>, table: string, newIds?: Set<string>): void
  queueDelete(id: string, table: string): void
}

/**
 * The queue, once the sync has set it up; until then nothing is worked out for it:
 * `db.afterCommit(() => syncQueue.current?.queueDelete(…))`.
 */
export const syncQueue: { current?: SyncQueue } = {}

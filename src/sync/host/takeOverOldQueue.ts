import type { AppDatabase } from '../../data/db/AppDatabase'
import { type SyncedTable, syncedTables } from '../../data/db/ownTables'
import { queueRowDelete } from '../../data/db/syncQueue'
import type { PreferencesStore } from '../../data/PreferencesStore'

interface OldEntry {
  table_name: SyncedTable
  operation: string
  record_id: string
}

/**
 * Older tills kept the queue as one text among the choices of the device. Such a till gives the server everything once
 * more, so only what has to be deleted there is taken over. What can't be read is set aside.
 */
export function takeOverOldQueue(db: AppDatabase, preferences: PreferencesStore): void {
  const text = preferences.getText('sync_queue')
  if (!text) return
  const entries = entriesIn(text)
  const unreadable = entries ? entries.filter(entry => !isReadable(entry)) : text
  db.transaction(() => {
    for (const entry of entries?.filter(isReadable) ?? []) {
      if (entry.operation === 'delete') queueRowDelete(db, entry.table_name, Number(entry.record_id))
    }
  })
  if (unreadable.length > 0) preferences.set('sync_queue_unreadable', JSON.stringify(unreadable))
  preferences.remove('sync_queue')
}

function entriesIn(text: string): unknown[] | undefined {
  try {
    const entries = JSON.parse(text)
    return Array.isArray(entries) ? entries : undefined
  } catch {
    return undefined
  }
}

function isReadable(entry: unknown): entry is OldEntry {
  const { table_name: table, record_id: id } = (entry ?? {}) as Partial<OldEntry>
  return table !== undefined && syncedTables.includes(table) && /^\d+$/.test(String(id))
}

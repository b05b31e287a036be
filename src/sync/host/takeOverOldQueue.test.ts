/*
 * Puts an old queue text into the preferences, runs the takeover and looks at the three places it
 * touches: the queue table, the old preference and the one for what was set aside. The old text
 * has to be gone in each case, even when it couldn't be parsed.
 */
import { expect, test } from 'vitest'
import { SyncQueueTable } from '../../data/db/ownTables'
import { testDatabase } from '../../data/db/testDatabase'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { takeOverOldQueue } from './takeOverOldQueue'

const deletion = { table_name: 'products', operation: 'delete', record_id: '7', data: {} }

// In the first case the update is readable but no deletion, so it is neither queued nor set aside.
// In the second, null and the id 'x' fail the reading, while the good deletion beside them still
// goes through. The third is JSON cut short, kept whole as text.
test.each([
  [JSON.stringify([deletion, { ...deletion, operation: 'update' }]), [7], undefined],
  [JSON.stringify([null, { ...deletion, record_id: 'x' }, deletion]), [7], [null, { ...deletion, record_id: 'x' }]],
  ['[{"table_name":', [], '[{"table_name":'],
])('of an older till’s %s, the deletions %j are taken over and %j is set aside', (text, deleted, aside) => {
  const db = testDatabase()
  db.hasServer = true
  const preferences = new PreferencesStore(testFolder())
  preferences.set('sync_queue', text)
  takeOverOldQueue(db, preferences)
  const entries = db.select().from(SyncQueueTable).all()
  expect(entries.map(({ operation, recordId }) => [operation, recordId])).toEqual(deleted.map(id => ['delete', id]))
  expect(preferences.getText('sync_queue')).toBeUndefined()
  const unreadable = preferences.getText('sync_queue_unreadable')
  // When nothing was set aside this stays undefined, which is what the first case expects.
  expect(unreadable && JSON.parse(unreadable)).toEqual(aside)
})

/*
 * Checks how changes to one record are merged while they wait in the queue for the server. A
 * record has one entry, which takes the sum of its changes and moves behind the others.
 */
import { expect, test } from 'vitest'
import { SyncQueueTable } from './ownTables'
import { queueRowDelete, queueRowInsert, queueRowUpdate } from './syncQueue'
import { testDatabase } from './testDatabase'

type Step = ['insert'] | ['update', string[]?] | ['delete']

// Field names are merged without repeats, and null stands for the whole row. An update without
// names therefore widens the entry to null, and an insert stays an insert.
test.each<[Step[], string, string | null]>([
  [[['insert'], ['update', ['status']]], 'insert', null],
  [
    [
      ['update', ['status']],
      ['update', ['notes', 'status']],
    ],
    'update',
    '["status","notes"]',
  ],
  [[['update', ['status']], ['update']], 'update', null],
  [[['update'], ['delete']], 'delete', null],
])('%j waits as one entry, %s of %s, behind the others', (steps, operation, fields) => {
  const db = testDatabase()
  db.hasServer = true
  for (const [index, [step, keys]] of steps.entries()) {
    if (step === 'insert') queueRowInsert(db, 'sales', 7)
    else if (step === 'update') queueRowUpdate(db, 'sales', 7, keys)
    else queueRowDelete(db, 'sales', 7)
    // Another table's record with the same id queues up after the first step, which shows whether
    // the next step moves the entry.
    if (index === 0) queueRowInsert(db, 'payments', 7)
  }
  const entries = db.select().from(SyncQueueTable).orderBy(SyncQueueTable.id).all()
  expect(entries).toMatchObject([{ tableName: 'payments' }, { tableName: 'sales', operation, fields }])
  // Ids 1 and 2 went to the first two entries, so a higher one proves that the entry was queued
  // anew.
  expect(entries[1]!.id).toBeGreaterThan(2)
})

test('a shop without a server notes nothing for it', () => {
  const db = testDatabase()
  queueRowInsert(db, 'sales', 7)
  expect(db.select().from(SyncQueueTable).all()).toEqual([])
})

test('a deleted record stays deleted, whatever is still written of it, until it comes back', () => {
  const db = testDatabase()
  db.hasServer = true
  const waiting = () => db.select().from(SyncQueueTable).all()
  queueRowDelete(db, 'products', 7)
  // This late update must not turn the waiting delete into an update; an insert alone replaces it.
  queueRowUpdate(db, 'products', 7, ['name'])
  expect(waiting()).toMatchObject([{ operation: 'delete' }])
  queueRowInsert(db, 'products', 7)
  expect(waiting()).toMatchObject([{ operation: 'insert', fields: null }])
})

/*
 * Checks on a test database that rows inserted in one transaction reach a listener in a single
 * call, their ids grouped by topic.
 */
import { expect, test, vi } from 'vitest'
import { CustomersTable, SuppliersTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { announceCommits, onChanged } from './events'

test('what changes together is told together, so that a page reads itself again once', () => {
  const db = testDatabase()
  announceCommits(db)
  const hear = vi.fn()
  onChanged(hear)
  // Two inserts but one commit, so the listener is called once, not twice.
  const [customer, supplier] = db.transaction(() => [
    db.insert(CustomersTable, { code: 'C1', name: 'Awa' }),
    db.insert(SuppliersTable, { name: 'Laborex' }),
  ])
  expect(hear).toHaveBeenCalledExactlyOnceWith([
    ['customers', [customer]],
    ['suppliers', [supplier]],
  ])
})

/*
 * Checks which recorded answers are left once later calls have each had their chance to remove the
 * oldest row.
 */
import { sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { RecordedCallsTable } from '../../data/db/ownTables'
import { testDatabase } from '../../data/db/testDatabase'
import { answerOnce } from './recordedCalls'

test('old answers are forgotten, also behind one from when the clock was ahead', () => {
  const db = testDatabase()
  // The order matters, as only the lowest rowid is ever looked at: recording `old` removes `ahead`
  // (400 days off), and recording `recent` removes `old` (8 days). `recent`, at 6 days, then stays
  // through all three calls below.
  for (const [key, days] of Object.entries({ ahead: 400, old: -8, recent: -6 })) {
    answerOnce(db, { key }, 'call', () => undefined)
    db.run(sql`update ${RecordedCallsTable} set created_at = unixepoch() + ${days * 86_400} where key = ${key}`)
  }
  for (const key of ['a', 'b', 'c']) answerOnce(db, { key }, 'call', () => undefined)
  const keys = db.select({ key: RecordedCallsTable.key }).from(RecordedCallsTable).all()
  expect(keys.map(({ key }) => key).sort()).toEqual(['a', 'b', 'c', 'recent'])
})

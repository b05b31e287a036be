import { and, eq, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { RecordedCallsTable } from '../../data/db/ownTables'
import { decode, encode, type SentRecording } from '../protocol'
import { Refused } from '../Refused'
import { recordedBefore } from '../recordedBefore'

/**
 * Does the work and keeps its answer with what it writes. Called again with the same key, after a lost answer or a
 * restart, it gives that answer and does nothing.
 */
export function answerOnce(
  db: AppDatabase,
  { key, isChanged }: SentRecording,
  call: string,
  work: () => unknown,
): unknown {
  const recorded = recordedAnswer(db, key, call)
  if (recorded && isChanged) throw new Refused(recordedBefore)
  if (recorded) return recorded.answer
  const answer = work()
  db.insert(RecordedCallsTable, { key, call, answer: Buffer.from(encode(answer)).toString('base64') })
  forgetOldest(db)
  return answer
}

export function recordedAnswer(db: AppDatabase, key: string, call?: string): { answer: unknown } | undefined {
  const isAsked = and(eq(RecordedCallsTable.key, key), call ? eq(RecordedCallsTable.call, call) : undefined)
  const recorded = db.select().from(RecordedCallsTable).where(isAsked).get()
  return recorded && { answer: decode(Buffer.from(recorded.answer, 'base64')) }
}

/** For a page that has lost the answer. */
export class RecordedAnswers {
  constructor(private readonly db: AppDatabase) {}

  /** None when nothing was recorded under the key. */
  find(key: string): { answer: unknown } | undefined {
    return recordedAnswer(this.db, key)
  }
}

const keptFor = 7 * 24 * 3600

/** One goes for each that comes, once it is a week old. One from when the clock was ahead would keep all others here. */
function forgetOldest(db: AppDatabase): void {
  db.run(sql`delete from ${RecordedCallsTable}
    where rowid = (select min(rowid) from ${RecordedCallsTable}) and abs(unixepoch() - created_at) > ${keptFor}`)
}

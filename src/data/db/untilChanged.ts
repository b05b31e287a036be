import { sql } from 'drizzle-orm'
import { startOfDay } from '../../common/days'
import type { AppDatabase } from './AppDatabase'

/** Remembers the last answer, until another thread writes to the shop's data or another day begins. */
export function untilChanged<Question, Answer>(db: AppDatabase, read: (question: Question) => Answer) {
  let last: { question: Question; moment: string; answer: Answer } | undefined
  return (question: Question): Answer => {
    const version = db.get(sql`select data_version from pragma_data_version`)
    const moment = JSON.stringify([version, startOfDay(new Date())])
    if (last?.question !== question || last.moment !== moment) last = { question, moment, answer: read(question) }
    return last.answer
  }
}

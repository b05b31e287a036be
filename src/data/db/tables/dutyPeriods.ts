/*
 * Defines the table of duty periods, whose start and end are both required; keeping the start
 * before the end, and periods from overlapping, is left to the code that writes them.
 */
import { dateTime, id, insertedAt, table, text, type UpdateRecord, wholeNumber } from '../columns'

export const DutyPeriodsTable = table('duty_periods', {
  id: id(),
  startsAt: dateTime().notNull(),
  endsAt: dateTime().notNull(),
  kind: text<'night' | 'sunday' | 'holiday' | 'week' | 'other'>().notNull(),
  userId: wholeNumber(),
  notes: text(),
  createdAt: insertedAt(),
})
export type DutyPeriod = typeof DutyPeriodsTable.$inferSelect
export type DutyPeriodsCompanion = UpdateRecord<typeof DutyPeriodsTable>

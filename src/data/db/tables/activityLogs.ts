import { id, insertedAt, table, text, type UpdateRecord, wholeNumber } from '../columns'

export const ActivityLogsTable = table('activity_logs', {
  id: id(),
  activityUserId: wholeNumber(),
  action: text().notNull(),
  model: text(),
  modelId: wholeNumber(),
  oldValues: text(),
  newValues: text(),
  ipAddress: text(),
  userAgent: text(),
  createdAt: insertedAt(),
})
export type ActivityLog = typeof ActivityLogsTable.$inferSelect
export type ActivityLogsCompanion = UpdateRecord<typeof ActivityLogsTable>

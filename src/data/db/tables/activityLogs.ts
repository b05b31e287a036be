/*
 * Defines the activity log table, where a row holds an action, the user behind it and the values
 * before and after as text. The pair of model and modelId names the record concerned, so one table
 * serves several kinds of record.
 */
import { id, insertedAt, table, text, type UpdateRecord, wholeNumber } from '../columns'

/**
 * Checked at compile time only: rows stored under an action that is later renamed keep the old
 * string.
 */
type Action =
  | 'permission_override'
  | 'permission_changed'
  | 'user_created'
  | 'user_updated'
  | 'sale_cancelled'
  | 'purchase_cancelled'
  | 'purchase_corrected'
  | 'refusal_taken_back'
  | 'payment_revoked'
  | 'medicine_reviewed'

export const ActivityLogsTable = table('activity_logs', {
  id: id(),
  activityUserId: wholeNumber(),
  action: text<Action>().notNull(),
  model: text<'insurer_bills' | 'permissions' | 'products' | 'purchases' | 'sales' | 'suppliers' | 'users'>(),
  modelId: wholeNumber(),
  oldValues: text(),
  newValues: text(),
  ipAddress: text(),
  userAgent: text(),
  createdAt: insertedAt(),
})
export type ActivityLog = typeof ActivityLogsTable.$inferSelect
export type ActivityLogsCompanion = UpdateRecord<typeof ActivityLogsTable>

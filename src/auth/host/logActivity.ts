import type { AppDatabase } from '../../data/db/AppDatabase'
import { type ActivityLog, ActivityLogsTable } from '../../data/db/tables'

interface Activity {
  action: ActivityLog['action']
  /** Who acted; for an action that a manager authorised, who asked for it. */
  userId: number
  model: NonNullable<ActivityLog['model']>
  modelId?: number
  oldValues?: object
  newValues: object
}

/** Writes one line of the shop's journal, in the transaction of what it tells. */
export function logActivity(db: AppDatabase, { userId, oldValues, newValues, ...activity }: Activity): void {
  db.insert(ActivityLogsTable, {
    ...activity,
    activityUserId: userId,
    oldValues: oldValues && JSON.stringify(oldValues),
    newValues: JSON.stringify(newValues),
  })
}

/*
 * Puts a repair back to its latest step that was neither delivered nor returned, clears what
 * hand-back and sale had set on it, and logs that step again with the note and the current user.
 */
import { and, desc, eq, notInArray } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { RepairEventsTable, RepairsTable } from '../../data/db/tables'

/** It can be billed again, from the step before its hand-back. Its advance has been given back. */
export function reopenRepair(db: AppDatabase, repairId: number, note: string): void {
  const events = RepairEventsTable
  const wasInWorkshop = and(eq(events.repairId, repairId), notInArray(events.status, ['delivered', 'returned']))
  // The higher id decides between events of the same time. Without such an event the repair
  // becomes 'received'.
  const last = db.select().from(events).where(wasInWorkshop).orderBy(desc(events.createdAt), desc(events.id))
  const status = last.get()?.status ?? 'received'
  const open = { status, saleId: null, warrantyUntil: null, deliveredAt: null, depositAmount: 0 }
  db.update(RepairsTable, { ...open, updatedAt: new Date() }, eq(RepairsTable.id, repairId))
  db.insert(RepairEventsTable, { repairId, status, note, userId: currentUserId() })
}

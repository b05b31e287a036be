import type { Repair } from '../data/db/tables'
import type { OvTone } from '../ui/tokens'

export type RepairStatus = Repair['status']
export const RepairStatus: Record<RepairStatus, { label: string; tone: OvTone }> = {
  received: { label: 'Reçu', tone: 'info' },
  diagnosis: { label: 'Diagnostic', tone: 'info' },
  waiting_approval: { label: 'Attente accord client', tone: 'warn' },
  waiting_parts: { label: 'Attente pièce', tone: 'warn' },
  in_progress: { label: 'En réparation', tone: 'info' },
  ready: { label: 'Prêt', tone: 'ok' },
  unrepairable: { label: 'Irréparable', tone: 'err' },
  delivered: { label: 'Retiré', tone: 'neutral' },
  returned: { label: 'Rendu sans réparation', tone: 'neutral' },
}

export const repairStatusFromName = (stored: string | null): RepairStatus =>
  stored !== null && Object.hasOwn(RepairStatus, stored) ? (stored as RepairStatus) : 'received'

/** The device has left the shop: nothing changes any more but for comments. */
export const isFinished = (status: RepairStatus) => status === 'delivered' || status === 'returned'

/** Done with the device, which waits for its owner. */
export const isToCollect = (status: RepairStatus) => status === 'ready' || status === 'unrepairable'

/** Those that a device is moved to by hand; it leaves by being handed back. */
export const workshopStatuses = (Object.keys(RepairStatus) as RepairStatus[]).filter(status => !isFinished(status))

import { lineSubtotal, type Priced } from '../cart/Cart'
import { sum } from '../common/amounts'
import { startOfDay } from '../common/days'
import { creditNoteOf } from '../customers/CreditSituation'
import type { Customer, Repair, RepairEvent, RepairItem } from '../data/db/tables'
import type { ShownRepair } from './handBackFigures'
import { isFinished, isToCollect, RepairStatus, repairStatusFromName } from './RepairStatus'

/** A device that a customer has left, with all that was done about it. */
export interface RepairJob {
  repair: Omit<Repair, 'unlockCode'> & { hasUnlockCode: boolean }
  /** Oldest first. */
  items: Omit<RepairLine, 'costPrice'>[]
  /** Newest first; none in lists. */
  events: RepairEvent[]
  customer: Customer | null
  technicianName: string | null
  /** Who has written the events. */
  userNames: Map<unknown, string>
  /** What its price leaves without the tax, and what the parts have cost; only for whoever sees profits. */
  profit: number | null
}

export interface RepairLine extends RepairItem {
  /** Of an article, whose price holds its tax as at the counter; 0 for labour. */
  taxRate: number
}

type Promised = { repair: Pick<Repair, 'status' | 'promisedAt'> }

export const statusOf = ({ repair }: Promised) => repairStatusFromName(repair.status)

export const repairTotal = ({ items }: Pick<RepairJob, 'items'>) => sum(items.map(lineSubtotal))

/** As a sale says it, for the same amount. */
export function withTaxApart({ quantity, unitPrice, taxRate }: Priced): Priced {
  const line = { quantity, unitPrice: unitPrice / (1 + taxRate / 100), taxRate }
  return { ...line, taxAmount: lineSubtotal({ quantity, unitPrice }) - lineSubtotal(line) }
}

export const balanceDue = (job: RepairJob) => Math.max(0, repairTotal(job) - job.repair.depositAmount)

/** What the hand-back rests on. */
export const shownRepair = (job: RepairJob): ShownRepair => ({
  isReady: statusOf(job) === 'ready',
  balance: repairTotal(job) - job.repair.depositAmount,
  creditNote: job.customer ? creditNoteOf(job.customer) : 0,
})

/** On the same day, the wrong device may have been handed back. Where there is a sale, it is cancelled instead. */
export const canBeTakenBack = ({ saleId, deliveredAt }: Pick<Repair, 'saleId' | 'deliveredAt'>) =>
  saleId === null && deliveredAt !== null && deliveredAt >= startOfDay(new Date())

/** What was estimated counts until the lines have a price; 0 from then on. */
export const unbilledEstimate = (job: RepairJob) => (repairTotal(job) > 0 ? 0 : (job.repair.estimatedPrice ?? 0))

export const listAmount = (job: RepairJob) => repairTotal(job) + unbilledEstimate(job)

export const customerNameOf = ({ customer, repair }: RepairJob) =>
  customer?.name ?? repair.customerName ?? 'Client de passage'

export const customerPhoneOf = ({ customer, repair }: RepairJob) =>
  customer?.phone?.trim() || repair.customerPhone?.trim() || undefined

export const deviceLabel = ({ repair: { brand, model, deviceType } }: RepairJob) =>
  [brand, model].flatMap(text => text?.trim() || []).join(' ') || deviceType

/** Promised for a moment that has passed, and still in the workshop. */
export function isRepairLate(job: Promised, now = new Date()): boolean {
  const { promisedAt } = job.repair
  const status = statusOf(job)
  return promisedAt !== null && promisedAt < now && !isFinished(status) && !isToCollect(status)
}

export function statusText(job: RepairJob): string {
  const { label } = RepairStatus[statusOf(job)]
  return isRepairLate(job) ? `${label} · en retard` : label
}

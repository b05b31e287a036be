/*
 * Judges what was typed at intake and reshapes it for the repairs table. `draftProblem` gives the
 * first obstacle it meets; `draftRecord` checks nothing itself, so a blank problem given to it
 * comes out as an empty string.
 */
import { trimmedOrNull } from '../common/trimmedOrNull'
import type { RepairsCompanion } from '../data/db/tables'

/** What the intake form says of a repair. */
export interface RepairDraft {
  customerId: number | null
  customerName: string
  customerPhone: string
  deviceType: string
  brand: string
  model: string
  serialNumber: string
  accessories: string
  condition: string
  /** Left out, the one that is kept stays. */
  unlockCode?: string
  problem: string
  diagnosis: string
  estimatedPrice: number
  promisedAt: Date | null
  technicianId: number | null
  notes: string
}

/** What keeps it from being saved; none when nothing does. */
export function draftProblem({ problem, customerId, customerName }: RepairDraft): string | undefined {
  if (!problem.trim()) return 'Décrivez la panne'
  if (customerId === null && !customerName.trim()) return 'Indiquez le client'
}

/**
 * The unlock code is the one field left out; `satisfies` makes a field added to the draft fail to
 * compile until it has its place here.
 */
export function draftRecord(draft: RepairDraft) {
  const { customerId, customerName, deviceType, problem, estimatedPrice, promisedAt, technicianId } = draft
  // A chosen customer wins over a typed name, which becomes null; an estimate of 0 or below
  // becomes null too.
  return {
    customerId,
    customerName: customerId === null ? trimmedOrNull(customerName) : null,
    customerPhone: trimmedOrNull(draft.customerPhone),
    deviceType: trimmedOrNull(deviceType) ?? 'Téléphone',
    brand: trimmedOrNull(draft.brand),
    model: trimmedOrNull(draft.model),
    serialNumber: trimmedOrNull(draft.serialNumber),
    accessories: trimmedOrNull(draft.accessories),
    condition: trimmedOrNull(draft.condition),
    problem: problem.trim(),
    diagnosis: trimmedOrNull(draft.diagnosis),
    estimatedPrice: estimatedPrice > 0 ? estimatedPrice : null,
    promisedAt,
    technicianId,
    notes: trimmedOrNull(draft.notes),
  } satisfies Record<Exclude<keyof RepairDraft, 'unlockCode'>, unknown> & RepairsCompanion
}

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

export function draftRecord(draft: RepairDraft) {
  const { customerId, customerName, deviceType, problem, estimatedPrice, promisedAt, technicianId } = draft
  return {
    customerId,
    customerName: customerId === null ? given(customerName) : null,
    customerPhone: given(draft.customerPhone),
    deviceType: given(deviceType) ?? 'Téléphone',
    brand: given(draft.brand),
    model: given(draft.model),
    serialNumber: given(draft.serialNumber),
    accessories: given(draft.accessories),
    condition: given(draft.condition),
    problem: problem.trim(),
    diagnosis: given(draft.diagnosis),
    estimatedPrice: estimatedPrice > 0 ? estimatedPrice : null,
    promisedAt,
    technicianId,
    notes: given(draft.notes),
  } satisfies RepairsCompanion
}

const given = (text: string) => text.trim() || null

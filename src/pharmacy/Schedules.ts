import type { PrescriptionList } from '../catalog/PrescriptionList'
import type { PrescriptionDraft } from './PrescriptionDraft'

/** The lists of a cart's medicines, by product. What needs no prescription isn't in it. */
export type Schedules = Map<number, PrescriptionList>

export const holdsNarcotic = (schedules: Schedules) => [...schedules.values()].includes('narcotic')

/**
 * A prescription covers whatever the cart holds; an exemption what was authorised, up to its quantities, and never a
 * narcotic. Neither is for nobody.
 */
export function needsPrescription(
  schedules: Schedules,
  quantities: Map<number, number>,
  prescription?: PrescriptionDraft,
): boolean {
  if (schedules.size === 0) return false
  if (!prescription?.patientName) return true
  if (!prescription.exempted) return false
  const authorised = new Map(prescription.exemptedQuantities)
  const isExceeded = [...schedules.keys()].some(id => quantities.get(id)! > (authorised.get(id) ?? 0))
  return isExceeded || holdsNarcotic(schedules)
}

import type { PrescriptionList } from '../catalog/PrescriptionList'
import type { PrescriptionDraft } from './PrescriptionDraft'

/** The lists of a cart's medicines, by product. What needs no prescription isn't in it. */
export type Schedules = Map<number, PrescriptionList>

export const holdsNarcotic = (schedules: Schedules) => [...schedules.values()].includes('narcotic')

/** A prescription covers whatever the cart holds, an exemption all but narcotics. Neither is for nobody. */
export function needsPrescription(schedules: Schedules, prescription?: PrescriptionDraft): boolean {
  if (schedules.size === 0) return false
  return !prescription?.patientName || (prescription.exempted && holdsNarcotic(schedules))
}

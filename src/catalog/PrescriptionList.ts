import type { Medicine } from '../data/db/tables'

/** The regime under which a medicine is dispensed. What is no medicine has none of these, not even `none`. */
export type PrescriptionList = Medicine['prescriptionList']
export const PrescriptionList: Record<PrescriptionList, { label: string; detail: string }> = {
  none: { label: 'Sans liste', detail: 'Sans ordonnance' },
  list1: { label: 'Liste I', detail: 'Liste I : ordonnance obligatoire' },
  list2: { label: 'Liste II', detail: 'Liste II : ordonnance obligatoire' },
  narcotic: { label: 'Stupéfiant', detail: 'Stupéfiant : ordonnance obligatoire' },
}

export function prescriptionListFromName(stored: string | null): PrescriptionList {
  return stored !== null && Object.hasOwn(PrescriptionList, stored) ? (stored as PrescriptionList) : 'none'
}

/** The name of a review's answer, or of a product's present state. */
export function listLabel(list: PrescriptionList | null): string {
  return list ? PrescriptionList[list].label : 'Pas un médicament'
}

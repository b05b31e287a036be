import type { PatientProfile } from '../data/db/tables'

/** A medicine of a cart that a patient's record warns of. */
export interface AllergyMatch {
  customerId: number
  patientName: string
  productName: string
  /** As the record names it. */
  allergy: string
}

/** The record holds them as one text: molecules or families, separated by commas, semicolons or new lines. */
export function allergiesOf({ allergies }: Pick<PatientProfile, 'allergies'>): string[] {
  const terms = (allergies ?? '').split(/[,;\n]/).map(term => term.trim())
  return [...new Set(terms.filter(Boolean))]
}

/** What an override stands for: another patient or another match is asked about again. */
export const allergyOverrideKey = (matches: AllergyMatch[]): string =>
  matches.map(({ customerId, productName, allergy }) => `${customerId}:${productName}|${allergy}`).join(';')

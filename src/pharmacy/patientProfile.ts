/*
 * Names the genders, tells whether a patient record holds anything, and counts age in whole years
 * by local calendar dates.
 */
import type { PatientProfile } from '../data/db/tables'

export const patientGenders: Record<NonNullable<PatientProfile['gender']>, string> = { F: 'Féminin', M: 'Masculin' }

/** A record whose fields have all been emptied is none. */
export function isBlankProfile(profile: PatientProfile): boolean {
  const { birthDate, weight, gender, allergies, conditions, treatments, doctor, notes } = profile
  const texts = [gender, allergies, conditions, treatments, doctor, notes]
  // A weight of 0 still fills the record, while a text of spaces alone doesn't.
  return birthDate === null && weight === null && !texts.some(text => text?.trim())
}

export function ageInYears(birthDate: Date, today = new Date()): number {
  const years = today.getFullYear() - birthDate.getFullYear()
  const months = today.getMonth() - birthDate.getMonth()
  // Born 15 June 1990, on 14 June 2020: months is 0 and 14 < 15, so 30 becomes 29.
  const isBeforeBirthday = months < 0 || (months === 0 && today.getDate() < birthDate.getDate())
  return isBeforeBirthday ? years - 1 : years
}

import { foldSearchText } from '../common/foldSearchText'
import type { Medicine } from '../data/db/tables'

/**
 * The same medicine is written in many ways: "Paracétamol + Codéine", "codéine/paracétamol". Each of these gives one
 * text for all of them; an empty one means that nothing is known.
 */
export function normalizeMolecule(dci: string | null): string {
  const molecules = foldSearchText(dci ?? '')
    .split(/[+/,;]| et /)
    .map(molecule => molecule.trim().replace(/\s+/g, ' '))
  return molecules.filter(Boolean).sort().join('+')
}

/** "1 g" and "1000 mg" are the same. What holds no strength is compared as it is written. */
export function normalizeDosage(dosage: string | null): string {
  const text = foldSearchText(dosage ?? '').replace(/\s/g, '')
  const strengths = [...text.matchAll(/(\d+(?:[.,]\d+)?)(mg|g|mcg|µg|ug|ml|ui|%|meq|mmol)/g)]
  return (
    strengths.map(([, number = '', unit = '']) => strength(Number(number.replace(',', '.')), unit)).join('/') || text
  )
}

function strength(amount: number, unit: string): string {
  if (unit === 'g') return `${exact(amount * 1000)}mg`
  if (unit === 'mcg' || unit === 'µg' || unit === 'ug') return `${exact(amount / 1000)}mg`
  return `${exact(amount)}${unit}`
}

const exact = (amount: number) => Number(amount.toFixed(6))

/** "Comprimés pelliculés" are a "comprimé". */
export function normalizeForm(form: string | null): string {
  return foldSearchText(form ?? '')
    .replace(/pellicule(e)?s?/g, '')
    .replace(/s?\s+/g, ' ')
    .trim()
}

/** Whether two medicines of one molecule have the same strength and form. What isn't known is never the same. */
export function productEquivalenceEquals(
  one: Pick<Medicine, 'dosage' | 'form'>,
  other: Pick<Medicine, 'dosage' | 'form'>,
): boolean {
  const dosage = normalizeDosage(one.dosage)
  const form = normalizeForm(one.form)
  return Boolean(dosage && form) && dosage === normalizeDosage(other.dosage) && form === normalizeForm(other.form)
}

import type { Medicine } from '../data/db/tables'
import { normalizeMolecule } from './medicineEquivalence'

export type Served = Pick<Medicine, 'productId' | 'dci'>

/** What a medicine counts for among those prescribed: itself, or else all that have its molecule. */
export function servedFor<T extends Served>({ productId, dci }: Served, prescribed: T[]): T[] {
  const itself = prescribed.filter(medicine => medicine.productId === productId)
  if (itself.length > 0) return itself
  const molecule = normalizeMolecule(dci)
  return prescribed.filter(medicine => molecule && normalizeMolecule(medicine.dci) === molecule)
}

import type { Medicine } from '../data/db/tables'
import { normalizeMolecule, productEquivalenceEquals } from './medicineEquivalence'

export type Served = Pick<Medicine, 'productId' | 'dci' | 'dosage' | 'form'>

/** What a medicine counts for among those prescribed: itself, else its equivalents, else all that have its molecule. */
export function servedFor<T extends Served>(served: Served, prescribed: T[]): T[] {
  const itself = prescribed.filter(({ productId }) => productId === served.productId)
  if (itself.length > 0) return itself
  const molecule = normalizeMolecule(served.dci)
  const related = prescribed.filter(({ dci }) => molecule && normalizeMolecule(dci) === molecule)
  const equivalents = related.filter(medicine => productEquivalenceEquals(medicine, served))
  return equivalents.length > 0 ? equivalents : related
}

import type { Medicine } from '../data/db/tables'
import { normalizeMolecule, productEquivalenceEquals } from './medicineEquivalence'

export type Served = Pick<Medicine, 'productId' | 'dci' | 'dosage' | 'form'>

/** What a medicine counts for among those prescribed: itself, else its equivalents, else all that have its molecule. */
export function servedFor<T extends Served>(served: Served, prescribed: T[]): T[] {
  const itself = prescribed.filter(({ productId }) => productId === served.productId)
  if (itself.length > 0) return itself
  const equivalents = equivalentsOf(served, prescribed)
  return equivalents.length > 0 ? equivalents : relatedTo(served, prescribed)
}

/** Those of its molecule, strength and form, itself among them. */
export function equivalentsOf<T extends Served>(served: Served, prescribed: T[]): T[] {
  return relatedTo(served, prescribed).filter(
    medicine => medicine.productId === served.productId || productEquivalenceEquals(medicine, served),
  )
}

/** Those of its molecule, itself among them. */
export function relatedTo<T extends Served>(served: Served, prescribed: T[]): T[] {
  const molecule = normalizeMolecule(served.dci)
  return prescribed.filter(
    ({ productId, dci }) => productId === served.productId || (molecule && normalizeMolecule(dci) === molecule),
  )
}

import { create } from 'zustand'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import { normalizeMolecule } from '../../pharmacy/medicineEquivalence'

/** By molecules, how many products on sale have them. */
const useCounts = create(() => new Map<string, number>())

/** How many others have the same molecules as this product. */
export function useEquivalentCount(bundle: ProductBundle): number {
  const molecule = moleculeOf(bundle)
  return useCounts(counts => Math.max(0, (counts.get(molecule) ?? 0) - 1))
}

/** The same few hundred names come back for all products. */
const molecules = new Map<string, string>()

/** Units stand for their box, which is counted. */
function moleculeOf({ pharmacy: { medicine }, isSaleUnit }: ProductBundle): string {
  if (!medicine?.dci || isSaleUnit) return ''
  const known = molecules.get(medicine.dci) ?? normalizeMolecule(medicine.dci)
  molecules.set(medicine.dci, known)
  return known
}

function countEquivalents(): void {
  const counts = new Map<string, number>()
  for (const { bundle } of useCatalogue.getState().byName) {
    const molecule = moleculeOf(bundle)
    if (molecule) counts.set(molecule, (counts.get(molecule) ?? 0) + 1)
  }
  useCounts.setState(counts, true)
}

let waiting = 0
function countWhenIdle(): void {
  cancelIdleCallback(waiting)
  waiting = requestIdleCallback(countEquivalents)
}

countWhenIdle()
useCatalogue.subscribe(({ byName }, before) => {
  if (byName !== before.byName) countWhenIdle()
})

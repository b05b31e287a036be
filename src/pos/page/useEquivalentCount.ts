import { create } from 'zustand'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import { normalizeMolecule } from '../../pharmacy/medicineEquivalence'

/** By product, how many others have the same molecules. */
const useCounts = create(() => new Map<number, number>())

export const useEquivalentCount = (productId: number) => useCounts(counts => counts.get(productId) ?? 0)

/** The same few hundred names come back for all products. */
const molecules = new Map<string, string>()

function moleculeOf(dci: string): string {
  const known = molecules.get(dci) ?? normalizeMolecule(dci)
  molecules.set(dci, known)
  return known
}

/** Units stand for their box, which is counted. */
function countEquivalents(): void {
  const groups = new Map<string, number[]>()
  for (const { bundle } of useCatalogue.getState().byName) {
    const dci = bundle.pharmacy.medicine?.dci
    const molecule = dci && !bundle.isSaleUnit && moleculeOf(dci)
    if (!molecule) continue
    const group = groups.get(molecule)
    if (group) group.push(bundle.product.id)
    else groups.set(molecule, [bundle.product.id])
  }
  const counts = [...groups.values()].flatMap(ids => ids.map(id => [id, ids.length - 1] as const))
  useCounts.setState(new Map(counts), true)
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

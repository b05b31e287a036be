import { create } from 'zustand'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { useCatalogue } from '../../catalog/page/useCatalogue'
import type { ListedProduct } from '../../catalog/sellingList'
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
useCatalogue.subscribe(({ byName }, { byName: before }) => {
  if (hasOtherMolecules(byName, before)) countWhenIdle()
})

/** A sale changes products, but neither their places nor their molecules. */
const hasOtherMolecules = (products: ListedProduct[], before: ListedProduct[]) =>
  products.length !== before.length ||
  products.some((product, place) => {
    const old = before[place]!
    return product !== old && moleculeOf(product.bundle) !== moleculeOf(old.bundle)
  })

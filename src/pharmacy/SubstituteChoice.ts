import type { ProductBundle } from '../catalog/ProductBundle'

/** A medicine that can be sold in place of another. */
export interface SubstituteChoice {
  bundle: ProductBundle
  sameDosageAndForm: boolean
  sellableQuantity: number
}

/** What can't be sold now: goods whose stock is followed, with nothing left that may be sold. */
export const isOut = ({ bundle, sellableQuantity }: SubstituteChoice) =>
  bundle.product.trackStock && sellableQuantity <= 0

import { quantityTolerance } from '../common/quantities'
import type { ProductBundle } from './ProductBundle'

type StockLevel = 'untracked' | 'out' | 'low' | 'enough'

/**
 * What a product's badge and filters say of its stock. What boxes can supply counts: it is neither missing nor low.
 */
export function stockLevel(bundle: Omit<ProductBundle, 'pharmacy'>): StockLevel {
  const { product, stockQuantity, openableUnits, lowStockThreshold } = bundle
  if (!product.trackStock) return 'untracked'
  if (stockQuantity + openableUnits <= quantityTolerance) return 'out'
  return openableUnits <= 0 && stockQuantity <= lowStockThreshold ? 'low' : 'enough'
}

/** Counted by the menu, whose badge calls for an order: empty products too, never units that boxes fill. */
export function isRunningOut({ product, isSaleUnit, stockQuantity, lowStockThreshold }: ProductBundle): boolean {
  return product.trackStock && !isSaleUnit && stockQuantity <= lowStockThreshold
}

/*
 * Turns the stock level of a product into a coloured chip, with the quantity shown when some is
 * left.
 */
import { formatQuantity } from '../../common/format'
import { OvChip } from '../../ui/OvChip'
import type { ProductBundle } from '../ProductBundle'
import { stockLevel } from '../stockLevel'

export function StockBadge({ bundle }: { bundle: ProductBundle }) {
  const quantity = formatQuantity(bundle.stockQuantity)
  // Untracked and sold-out products show no quantity, since the label says enough.
  switch (stockLevel(bundle)) {
    case 'untracked':
      return <OvChip label="Sans suivi de stock" />
    case 'out':
      return <OvChip label="Rupture" tone="err" />
    case 'low':
      return <OvChip label={`Stock bas · ${quantity}`} tone="warn" />
    case 'enough':
      return <OvChip label={`En stock · ${quantity}`} tone="ok" />
  }
}

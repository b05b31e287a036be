/*
 * Draws one product as a card, with its picture, name, chips and stock badge above and its price
 * and actions below. All the figures and names come from a single bundle, while the permissions of
 * the current user decide whether the cost and the edit and delete buttons appear. Editing leads
 * to the form of the product, and deleting hands the product to deleteProduct.
 */
import { Pencil, Trash2 } from 'lucide-react'
import { memo } from 'react'
import { usePermissionSet } from '../../auth/page/useAuth'
import { formatQuantity } from '../../common/format'
import { go } from '../../ui/navigation'
import { OvButton } from '../../ui/OvButton'
import { OvChip } from '../../ui/OvChip'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { hueForColorHex } from '../hueForColorHex'
import type { ProductBundle } from '../ProductBundle'
import { deleteProduct } from './deleteProducts'
import { ProductName } from './ProductName'
import { ProductThumbnail } from './ProductThumbnail'
import { StockBadge } from './StockBadge'

/**
 * Because of memo, a new render of the parent redraws the card only when it passes another bundle
 * object. A bundle changed in place would leave the old figures on screen.
 */
export const ProductCard = memo(function ProductCard({ bundle }: { bundle: ProductBundle }) {
  const permissions = usePermissionSet()
  // Category and unit may be missing, and their chips are then left out. A cost price of 0 is
  // hidden even from users who may see costs.
  const { product, category, unit, sellingPrice, costPrice } = bundle
  // The thumbnail is keyed by its image, so another image mounts a fresh thumbnail instead of
  // reusing the state of the previous one.
  return (
    <div className="flex h-full flex-col justify-between rounded-card border border-card bg-surface p-3">
      <div className="flex gap-3">
        <ProductThumbnail key={product.image} bundle={bundle} size={60} />
        <div className="min-w-0 flex-1">
          <ProductName product={product} />
          <div className="mt-1.5 flex gap-1.5">
            {category && (
              <span className="min-w-0">
                <OvChip label={category.name} hue={hueForColorHex(category.color)} />
              </span>
            )}
            {unit && <OvChip label={unit.symbol} dot={false} />}
            <StockBadge bundle={bundle} />
          </div>
        </div>
      </div>
      <div className="flex items-center gap-2">
        <div className="flex min-w-0 flex-wrap items-center gap-x-2">
          <OvMoneyText unitPrice amount={sellingPrice} size={17} />
          {permissions.allows('products.cost') && costPrice > 0 && (
            <span className="truncate body-13 text-muted tabular-nums">· coût {formatQuantity(costPrice)}</span>
          )}
        </div>
        {permissions.allows('products.manage') && (
          <span className="ml-auto flex shrink-0 items-center gap-1">
            <OvButton
              label="Modifier"
              icon={Pencil}
              variant="secondary"
              size="small"
              action={() => go(`/products/${product.id}/edit`)}
            />
            <OvIconButton
              icon={Trash2}
              label={`Supprimer ${product.name}`}
              color="var(--error-text)"
              action={() => deleteProduct(product)}
            />
          </span>
        )}
      </div>
    </div>
  )
})

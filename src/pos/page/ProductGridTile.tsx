/*
 * Draws one article as a card that is a single button: the picture with its chips on top, the name
 * and price below. The stock level decides both the look and whether the card can be pressed, and
 * useInCart gives the quantity for the badge. A press hands the whole bundle to
 * chooseSaleTypeAndAdd. When there is no photo to show, CategoryGround fills the space from the
 * category's colour and name.
 */
import clsx from 'clsx'
import { Layers, Plus, Split } from 'lucide-react'
import { memo } from 'react'
import { asksBeforeAdding, chooseSaleTypeAndAdd } from '../../cart/page/chooseSaleTypeAndAdd'
import { hueForColorHex } from '../../catalog/hueForColorHex'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { guessCategoryStyle } from '../../catalog/page/guessCategoryStyle'
import { ProductPhoto } from '../../catalog/page/ProductThumbnail'
import { photoAddress } from '../../catalog/photoAddress'
import { stockLevel } from '../../catalog/stockLevel'
import { formatQuantity, formatUnitPrice } from '../../common/format'
import { Icon } from '../../ui/Icon'
import { OvChip } from '../../ui/OvChip'
import { OvCountBadge } from '../../ui/OvCountBadge'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { paletteColor, toneColor } from '../../ui/tokens'
import { useInCart } from './useInCart'

interface ProductGridTileProps {
  bundle: ProductBundle
  /**
   * Picked by the grid together with the row height, because the price has to fit a card that
   * can't grow.
   */
  priceSize: number
}

/** A press adds the article. What has run out can't be pressed. */
export const ProductGridTile = memo(function ProductGridTile({ bundle, priceSize }: ProductGridTileProps) {
  const { product, variants, stockQuantity, sellingPrice, isSaleUnit } = bundle
  // May be a fraction. The badge rounds it up, so 0.5 shows as 1 and something in the cart never
  // reads as 0, while the spoken label gives the formatted quantity itself.
  const inCart = useInCart(product.id)
  const level = stockLevel(bundle)
  // Disables the button, greys the picture and the texts, and removes the plus sign. The row in
  // the list view differs: there a press on such an article leads to its equivalents.
  const isOut = level === 'out'
  const stock = formatQuantity(stockQuantity)
  // An aria-label replaces the button's content for screen readers, so what the chips and the
  // badge show has to be said again here. Parts that don't apply are false and get filtered out
  // before joining: an article with enough stock that isn't in the cart reads as name and price
  // only.
  const label = [
    product.name,
    formatUnitPrice(sellingPrice),
    isOut && 'en rupture',
    level === 'low' && `stock bas : ${stock}`,
    inCart > 0 && `${formatQuantity(inCart)} au panier`,
  ]
  // The photo is keyed by its image because the grid reuses tiles by position: another article's
  // picture then mounts afresh and inherits no state from the previous one. data-repeats is set
  // only where a press adds without a question; the undefined drops the attribute, where false
  // would be written out as the text "false".
  return (
    <button
      type="button"
      data-row={product.id}
      aria-label={label.filter(Boolean).join(', ')}
      data-tooltip={product.name}
      disabled={isOut}
      data-repeats={!asksBeforeAdding(bundle) || undefined}
      onClick={() => chooseSaleTypeAndAdd(bundle)}
      className="flex min-w-0 flex-col overflow-hidden rounded-card border border-card bg-surface text-left transition-[box-shadow,border-color,scale] duration-160 enabled:hover:border-transparent enabled:hover:shadow-strong enabled:active:scale-98 enabled:active:duration-90 disabled:cursor-not-allowed"
    >
      <span className="relative block min-h-0 w-full flex-1 overflow-hidden">
        <span className={clsx('block size-full', isOut && 'opacity-45 grayscale')}>
          <ProductPhoto
            key={product.image}
            address={photoAddress(product)}
            fallback={<CategoryGround bundle={bundle} />}
          />
        </span>
        <span className="absolute inset-x-2 top-2 flex items-start gap-1.5">
          {isOut && <OvChip label="Rupture" tone="err" raised />}
          {level === 'low' && <OvChip label={`Stock bas · ${stock}`} tone="warn" raised />}
          {inCart > 0 && (
            <span className="ml-auto flex rounded-full shadow-raised">
              <OvCountBadge count={Math.ceil(inCart)} tone="brand" />
            </span>
          )}
        </span>
        <span className="absolute bottom-2 left-2 flex">
          {variants.length > 0 && <OvChip label={`${variants.length} variantes`} icon={Layers} raised />}
          {/* Its name may be cut before it says so. */}
          {isSaleUnit && <OvChip label="À l'unité" icon={Split} raised />}
        </span>
      </span>
      <span className="flex h-[108px] w-full shrink-0 flex-col justify-between p-3 touch:h-[124px]">
        <span
          className={clsx(
            'line-clamp-3 text-[13.5px] leading-[1.25] font-semibold wrap-anywhere touch:text-[14.5px]',
            isOut && 'text-muted',
          )}
        >
          {product.name}
        </span>
        <span className="flex items-end justify-between gap-2">
          <OvMoneyText
            amount={sellingPrice}
            size={priceSize}
            color={isOut ? 'var(--muted)' : undefined}
            className="whitespace-normal!"
          />
          {!isOut && (
            <span className="flex size-7.5 shrink-0 items-center justify-center rounded-[10px] bg-brand-tint text-brand-ink touch:size-10 touch:rounded-[13px]">
              <Icon icon={Plus} />
            </span>
          )}
        </span>
      </span>
    </button>
  )
})

/**
 * Stands in for the photo. A product may have no category, in which case both helpers are called
 * with undefined.
 */
function CategoryGround({ bundle: { category } }: { bundle: ProductBundle }) {
  // One hue serves the gradient and the icon, so the two match.
  const hue = hueForColorHex(category?.color)
  return (
    <span
      className="flex size-full items-center justify-center"
      style={{ background: `linear-gradient(135deg, ${toneColor(hue)}, var(--surface))`, color: paletteColor(hue) }}
    >
      <Icon icon={guessCategoryStyle(category?.name)} size={42} />
    </span>
  )
}

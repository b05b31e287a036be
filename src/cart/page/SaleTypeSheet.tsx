/*
 * Asks one question about an article being sold: at which price type, or in which variant. Both
 * sheets share a frame, and a pick answers through `close` with the bundle and what was chosen.
 * Closing without an article means that no choice was made.
 */
import { Layers, type LucideIcon, ShoppingBag, X } from 'lucide-react'
import type { ReactNode } from 'react'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { usePriceTypes } from '../../catalog/page/useCatalogue'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSheet } from '../../ui/OvSheet'
import type { Article } from './addToCart'
import { PriceTypeOption } from './PriceTypeOption'

interface SaleTypeSheetProps {
  bundle: ProductBundle
  close: (article?: Article) => void
}

/** Asks at which of its prices an article is sold. */
export function SaleTypeSheet({ bundle, close }: SaleTypeSheetProps) {
  const { unit, prices, sellingPrice } = bundle
  const priceTypes = usePriceTypes()
  // Keeps the order of the shop's price types and drops those the article has no price for. The
  // test is for undefined, so a price of 0 is still offered. With three types and prices for two
  // of them, two cards appear.
  const offers = priceTypes.flatMap(type => {
    const price = prices.find(({ priceTypeId }) => priceTypeId === type.id)?.price
    return price === undefined ? [] : [{ type, price }]
  })
  // An article without any offer gets a single card under the first price type, at its selling
  // price. That card answers with the bundle alone, with no price type or unit price. If the shop
  // has no price types either, there is no card.
  const usual = offers.length === 0 ? priceTypes[0] : undefined
  // `isSpecialPrice` follows the type and not the figure: a type other than the default counts as
  // special even at the same price.
  return (
    <SaleTypeSheetFrame
      bundle={bundle}
      icon={ShoppingBag}
      subtitle="Choisissez le type de vente"
      detail={unit && `Unité : ${unit.name}`}
      close={close}
    >
      <div className="flex flex-col gap-2.5">
        {offers.map(({ type, price }) => (
          <PriceTypeOption
            key={type.id}
            priceType={type}
            price={price}
            action={() =>
              close({
                bundle,
                priceTypeId: type.id,
                priceTypeName: type.name,
                unitPrice: price,
                isSpecialPrice: !type.isDefault,
              })
            }
          />
        ))}
        {usual && <PriceTypeOption priceType={usual} price={sellingPrice} action={() => close({ bundle })} />}
      </div>
    </SaleTypeSheetFrame>
  )
}

/** Asks which variant of an article is sold. */
export function VariantSheet({ bundle, close }: SaleTypeSheetProps) {
  // No chip is shown as selected, because pressing one answers at once and closes the sheet.
  return (
    <SaleTypeSheetFrame bundle={bundle} icon={Layers} subtitle="Sélectionnez une variante" close={close}>
      <div className="flex flex-wrap gap-2">
        {bundle.variants.map(({ id, name }) => (
          <OvFilterChip key={id} label={name} selected={false} action={() => close({ bundle, variantId: id })} />
        ))}
      </div>
    </SaleTypeSheetFrame>
  )
}

interface SaleTypeSheetFrameProps extends SaleTypeSheetProps {
  icon: LucideIcon
  subtitle: string
  detail?: string | null
  children: ReactNode
}

/**
 * An empty or null `detail` leaves its line out. The close button calls `close` through an arrow
 * function, so that no argument of the button can pass for an article.
 */
function SaleTypeSheetFrame({ bundle, icon, subtitle, detail, close, children }: SaleTypeSheetFrameProps) {
  return (
    <OvSheet
      title={bundle.product.name}
      icon={<OvIconBadge icon={icon} hue="officine" size={44} />}
      trailing={<OvIconButton icon={X} label="Fermer" action={() => close()} />}
      onClose={close}
    >
      <p className="-mt-2 mb-4 text-secondary">
        {subtitle}
        {detail && <span className="block body-12.5 text-muted">{detail}</span>}
      </p>
      {children}
    </OvSheet>
  )
}

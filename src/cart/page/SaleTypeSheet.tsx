import type { ProductBundle } from '../../catalog/ProductBundle'
import { usePriceTypes } from '../../catalog/page/useCatalogue'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvSheet } from '../../ui/OvSheet'
import type { Article } from './addToCart'
import { PriceTypeOption } from './PriceTypeOption'

interface SaleTypeSheetProps {
  bundle: ProductBundle
  close: (article?: Article) => void
}

/** Asks at which of its prices an article is sold. */
export function SaleTypeSheet({ bundle, close }: SaleTypeSheetProps) {
  const { product, unit, prices, sellingPrice } = bundle
  const priceTypes = usePriceTypes()
  const offers = priceTypes.flatMap(type => {
    const price = prices.find(({ priceTypeId }) => priceTypeId === type.id)?.price
    return price === undefined ? [] : [{ type, price }]
  })
  const usual = offers.length === 0 ? priceTypes[0] : undefined
  return (
    <OvSheet title={product.name} onClose={close}>
      <p className="-mt-3 mb-4 text-secondary">
        Choisissez le type de vente
        {unit && <span className="block body-12.5 text-muted">Unité : {unit.name}</span>}
      </p>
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
    </OvSheet>
  )
}

/** Asks which variant of an article is sold. */
export function VariantSheet({ bundle, close }: SaleTypeSheetProps) {
  return (
    <OvSheet title={bundle.product.name} onClose={close}>
      <p className="-mt-3 mb-4 text-secondary">Sélectionnez une variante</p>
      <div className="flex flex-wrap gap-2">
        {bundle.variants.map(({ id, name }) => (
          <OvFilterChip key={id} label={name} selected={false} action={() => close({ bundle, variantId: id })} />
        ))}
      </div>
    </OvSheet>
  )
}

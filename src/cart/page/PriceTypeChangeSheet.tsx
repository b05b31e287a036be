/*
 * Lists the price types with the product's price at each, and moves one cart line to the type that
 * is picked. A pick passes a permission check where one is needed, then changes the line and
 * closes the sheet.
 */
import { requirePermission } from '../../auth/page/authorisePermission'
import { priceFor } from '../../catalog/ProductBundle'
import { productOnSale, usePriceTypes } from '../../catalog/page/useCatalogue'
import type { PriceType } from '../../data/db/tables'
import { showFailure } from '../../link/page/showFailure'
import { OvSheet } from '../../ui/OvSheet'
import type { CartLine } from '../Cart'
import { priceTypeAction } from '../priceTypeAction'
import { PriceTypeOption } from './PriceTypeOption'
import { changeLinePriceType, useCart } from './useCart'

/** Sells a line of the cart at another of the shop's prices. */
export function PriceTypeChangeSheet({ line, close }: { line: CartLine; close: () => void }) {
  // Can be missing, in which case the options are still listed, without a price.
  const bundle = productOnSale(line.productId)

  async function chooseLinePriceType({ id, name, isDefault }: PriceType) {
    // Going back to the default type, or picking the one the line already has, needs no
    // permission.
    const isFree = isDefault || id === line.priceTypeId
    const action = priceTypeAction(name, line.productName)
    // The cart key is read from the store at the moment of the pick. A refusal returns before
    // `close`, so the sheet stays open for another choice.
    if (!isFree && !(await requirePermission('pos.price_type', action, useCart.getState().key))) return
    changeLinePriceType(line, id, name).catch(showFailure)
    close()
  }
  return (
    <OvSheet title="Changer le type de prix" onClose={close}>
      <p className="-mt-3 mb-4 text-secondary">{line.productName}</p>
      <div className="flex flex-col gap-2">
        {usePriceTypes().map(type => (
          <PriceTypeOption
            key={type.id}
            priceType={type}
            price={bundle && priceFor(bundle, type.id)}
            selected={type.id === line.priceTypeId}
            action={() => chooseLinePriceType(type)}
          />
        ))}
      </div>
    </OvSheet>
  )
}

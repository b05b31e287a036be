import { addToCart } from '../../cart/page/addToCart'
import type { ProductBundle } from '../../catalog/ProductBundle'
import { host } from '../../link/page/host'
import { showDialog } from '../../ui/showDialog'
import { SaleUnitPickerDialog, type UnitChoice } from './SaleUnitPickerDialog'

/** Sells some of what a box holds. The box is opened when the sale is recorded. */
export const pickSaleUnitToAdd = ({ product }: ProductBundle) =>
  addToCart(async () => {
    const units = await host.packs.saleUnitsOf(product.id)
    if (units.length === 0) return undefined
    const choice = await showDialog<UnitChoice>(close => (
      <SaleUnitPickerDialog productName={product.name} units={units} close={close} />
    ))
    const bundle = choice && (await host.catalogue.loadProductBundle(choice.productId))
    return bundle && { bundle, quantity: choice?.quantity }
  })

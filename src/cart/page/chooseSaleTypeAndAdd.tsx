import type { ProductBundle } from '../../catalog/ProductBundle'
import { showDialog } from '../../ui/showDialog'
import { type Article, addToCart } from './addToCart'
import { SaleTypeSheet, VariantSheet } from './SaleTypeSheet'

/** Adds an article picked from the catalogue, once it is known which variant or price is meant. */
export const chooseSaleTypeAndAdd = (bundle: ProductBundle) => addToCart(async () => chooseSaleType(bundle))

/** Whether something has to be asked before the article can be added. */
export const asksBeforeAdding = ({ variants, prices, unit }: ProductBundle) =>
  variants.length > 0 || prices.length > 1 || unit?.allowDecimals === true

export function chooseSaleType(bundle: ProductBundle): Article | Promise<Article | undefined> {
  if (bundle.variants.length > 0) return showDialog(close => <VariantSheet bundle={bundle} close={close} />)
  if (bundle.prices.length > 1) return showDialog(close => <SaleTypeSheet bundle={bundle} close={close} />)
  return { bundle, priceTypeId: bundle.prices[0]?.priceTypeId }
}

import { formatMoney } from '../../common/format'
import { priceWithTax } from '../ProductBundle'

/** Prices are typed without tax, and customers hear them with it. */
export const taxNote = (price: number, taxRate: number) =>
  taxRate > 0 && price > 0 && `Hors taxe : le client paie ${formatMoney(priceWithTax(price, taxRate))}`

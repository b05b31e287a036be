import type { ProductBundle } from '../../catalog/ProductBundle'
import { productOnSale } from '../../catalog/page/useCatalogue'
import { amountFieldText, parseAmountText, parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import type { ReceivedProduct, ReceptionLineInput } from '../Reception'

/** A received product, as its fields show it. */
export interface ReceptionLineDraft {
  /** An order may name a product that has a line already. */
  key: number
  bundle: ProductBundle
  /** What a unit has cost until now. */
  cost: number
  quantity: string
  unitCost: string
  batchNumber: string
  expiryDate?: Date
}

let lastKey = 0

export function newLine(bundle: ProductBundle, cost: number, quantity = 1, unitCost = cost): ReceptionLineDraft {
  return {
    key: ++lastKey,
    bundle,
    cost,
    quantity: formatQuantity(quantity),
    unitCost: unitCost > 0 ? amountFieldText(unitCost) : '',
    batchNumber: '',
  }
}

export const readLine = ({ bundle, quantity, unitCost, batchNumber, expiryDate }: ReceptionLineDraft) =>
  ({
    productId: bundle.product.id,
    quantity: parseQuantityText(quantity) ?? 0,
    unitCost: parseAmountText(unitCost),
    batchNumber,
    expiryDate,
  }) satisfies ReceptionLineInput

/** Another piece of a product joins its line. */
export function withOneMore(line: ReceptionLineDraft): ReceptionLineDraft {
  return { ...line, quantity: formatQuantity((parseQuantityText(line.quantity) ?? 0) + 1) }
}

/** As the product is now: its lots or its unit may have been changed since its line was begun. */
export function receivedProduct(known: ProductBundle): ReceivedProduct {
  const { product, unit } = productOnSale(known.product.id) ?? known
  return { name: product.name, allowDecimals: unit?.allowDecimals === true, tracksBatches: product.tracksBatches }
}

import type { ProductBundle } from '../../catalog/ProductBundle'
import { productOnSale } from '../../catalog/page/useCatalogue'
import { amountFieldText, parseAmountText, parseQuantityText } from '../../common/fieldFormat'
import { formatQuantity } from '../../common/format'
import { averageCosts, type ReceivedProduct, type ReceptionLineInput } from '../Reception'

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
  /** It holds what was ordered: a scan checks that off, and adds nothing. */
  isOrdered?: boolean
  /** What it became, in a delivery that is being corrected. */
  lotId?: number
  /** It was in that delivery: whoever picks its product is looking for it, the first time. */
  isEntered?: boolean
}

/** Above those of lines that have outlasted a reload. */
let lastKey = Date.now()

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

/** A line as it outlasts a reload: the host knows its product. */
export const keptLine = ({ bundle, ...line }: ReceptionLineDraft) => ({ ...line, productId: bundle.product.id })
export type KeptLine = ReturnType<typeof keptLine>

export const readLine = ({ bundle, quantity, unitCost, batchNumber, expiryDate, lotId }: ReceptionLineDraft) =>
  ({
    productId: bundle.product.id,
    quantity: parseQuantityText(quantity) ?? 0,
    unitCost: parseAmountText(unitCost),
    batchNumber,
    expiryDate,
    lotId,
  }) satisfies ReceptionLineInput

/**
 * What an article will have cost on average once all these lines of it, such as free boxes, have come into its stock; none
 * when that stays as it is.
 */
export function newAverage(lines: ReceptionLineDraft[], stock: number): number | undefined {
  const cost = lines[0]?.cost ?? 0
  const goods = lines
    .map(readLine)
    .flatMap(({ quantity, unitCost }) => (unitCost !== null && quantity > 0 ? [{ quantity, unitCost }] : []))
  return goods.some(({ unitCost }) => unitCost !== cost) ? averageCosts(cost, stock, goods).at(-1) : undefined
}

/**
 * The line that another piece of a product belongs to, with that piece in it: the one that has neither lot nor date yet,
 * else a new one at the price of the last.
 */
export function lineWithOneMore(lines: ReceptionLineDraft[], bundle: ProductBundle, cost: number): ReceptionLineDraft {
  const known = lines.filter(line => line.bundle.product.id === bundle.product.id)
  const entered = known.find(({ isEntered }) => isEntered)
  if (entered) return { ...entered, isEntered: false }
  const open = known.find(({ batchNumber, expiryDate }) => !batchNumber.trim() && !expiryDate)
  if (open?.isOrdered) return open
  if (open) return { ...open, quantity: formatQuantity((parseQuantityText(open.quantity) ?? 0) + 1) }
  const line = newLine(bundle, cost)
  return { ...line, unitCost: known.at(-1)?.unitCost ?? line.unitCost }
}

/** As the product is now: its lots or its unit may have been changed since its line was begun. */
export function receivedProduct(known: ProductBundle): ReceivedProduct {
  const { product, unit } = productOnSale(known.product.id) ?? known
  const { name, tracksBatches, isDeleted } = product
  return { name, tracksBatches, isDeleted, allowDecimals: unit?.allowDecimals === true }
}

import { parseQuantityText, readAmountField } from '../common/fieldFormat'
import { formatMoney, formatQuantity, formatUnitPrice } from '../common/format'
import { roundTo3Decimals } from '../common/quantities'

export type QuantityInputMode = 'quantity' | 'amount'

export interface QuantityQuestion {
  productName: string
  /** 0: the article has no price. */
  unitPrice: number
  unitSymbol?: string
  allowDecimals: boolean
  initial?: number
  maximum?: number
}

/** "0,417 kg" */
export const formatQuantityWithUnit = (quantity: number, unitSymbol?: string) =>
  [formatQuantity(quantity), unitSymbol].filter(Boolean).join(' ')

/** What the text means, as a quantity or as the money that the customer wants to spend; none for nothing. */
export function currentQuantity(text: string, mode: QuantityInputMode, question: QuantityQuestion): number | undefined {
  const quantity = mode === 'amount' ? readAmountField(text) / question.unitPrice : (parseQuantityText(text) ?? 0)
  return roundTo3Decimals(quantity) > 0 ? roundTo3Decimals(quantity) : undefined
}

/** Why this much can't be sold; none when it can. */
export function quantityFault(
  quantity: number | undefined,
  mode: QuantityInputMode,
  { allowDecimals, maximum = Number.POSITIVE_INFINITY, unitSymbol }: QuantityQuestion,
): string | undefined {
  if (quantity === undefined) return mode === 'amount' ? 'Saisissez un montant' : 'Saisissez une quantité'
  if (!allowDecimals && !Number.isInteger(quantity)) return 'Quantité entière uniquement pour cet article'
  if (quantity > maximum + 1e-9) return `Maximum ${formatQuantityWithUnit(maximum, unitSymbol)}`
}

/** "1,5 kg × 1 200 FCFA = 1 800 FCFA", "500 FCFA → 0,417 kg" */
export function quantityResult(
  text: string,
  quantity: number | undefined,
  mode: QuantityInputMode,
  { unitPrice, unitSymbol }: QuantityQuestion,
): string {
  if (quantity === undefined) {
    return mode === 'amount' ? 'Saisissez le montant demandé par le client' : 'Saisissez la quantité'
  }
  const amount = formatQuantityWithUnit(quantity, unitSymbol)
  if (mode === 'amount') return `${formatMoney(readAmountField(text))} → ${amount}`
  return `${amount} × ${formatUnitPrice(unitPrice)} = ${formatMoney(quantity * unitPrice)}`
}

import { parseQuantityText } from '../ui/fieldFormat'

/** An amount as its field shows it: 36.6667 gives "36,67". */
export function amountFieldText(amount: number): string {
  return String(Number(amount.toFixed(2))).replace('.', ',')
}

/**
 * The amount typed in a field; 0 when it is none. A comma or point marks the decimals, "83,5", unless exactly
 * three digits follow each: "1.250" is a thousand francs and more, which have no thousandths.
 */
export function readAmountField(text: string): number {
  const typed = text.replace(/\s/g, '')
  const isGrouped = /^[1-9]\d{0,2}([.,]\d{3})+$/.test(typed)
  return parseQuantityText(isGrouped ? typed.replace(/[.,]/g, '') : typed) ?? 0
}

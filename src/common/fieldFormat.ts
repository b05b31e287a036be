import { formatCount } from './format'

/** More digits than this are not held exactly. */
const longestAmount = 15

/** What an amount field shows after an edit: its digits alone, grouped. Pasted spaces and words are dropped. */
export function formatAmountInput(text: string): string {
  const digits = text.replace(/\D/g, '').slice(0, longestAmount)
  return digits && formatCount(Number(digits))
}

/** What a code field shows after an edit. */
export function formatUpperCaseInput(text: string): string {
  return text.toUpperCase()
}

/** The quantity typed in a field, with its comma and any kind of space; null when it is none. */
export function parseQuantityText(text: string): number | null {
  const number = text.replace(/\s/g, '').replace(',', '.')
  return /^[+-]?(\d+\.?\d*|\.\d+)$/.test(number) ? Number(number) : null
}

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

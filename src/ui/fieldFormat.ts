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

/** The number typed in a quantity or amount field, with its comma and any kind of space; null when it is none. */
export function parseQuantityText(text: string): number | null {
  const number = text.replace(/\s/g, '').replace(',', '.')
  return /^[+-]?(\d+\.?\d*|\.\d+)$/.test(number) ? Number(number) : null
}

import { formatCount } from './format'

/** More digits than this are not held exactly. */
const longestAmount = 15

/** More than these, nobody means: a finger has slipped. */
export const largestAmount = 999_999_999
export const largestQuantity = 999_999

/**
 * What an amount field shows after an edit: its digits, grouped, and what follows a comma or point, as in "12 500,00".
 * Pasted spaces and words are dropped; a "-" stays, and makes it no amount.
 */
export function formatAmountInput(text: string): string {
  const figures = ungrouped(text.replace(/[^\d.,]/g, ''))
  const [digits = ''] = /^\d*/.exec(figures) ?? []
  const francs = digits && formatCount(Number(digits.slice(0, longestAmount)))
  return (text.includes('-') ? '-' : '') + francs + figures.slice(digits.length)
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
 * The amount typed in a field; null when it is none. A comma or point marks the decimals, "83,5", unless exactly
 * three digits follow each: "1.250" is a thousand francs and more, which have no thousandths. None is below zero.
 */
export function parseAmountText(text: string): number | null {
  const typed = text.replace(/\s/g, '')
  if (typed.startsWith('-')) return null
  return parseQuantityText(ungrouped(typed))
}

const ungrouped = (figures: string) =>
  /^[1-9]\d{0,2}([.,]\d{3})+$/.test(figures) ? figures.replace(/[.,]/g, '') : figures

/** The same where an empty field means nothing to pay. */
export const readAmountField = (text: string): number => parseAmountText(text) ?? 0

/** The digits of a number of pieces, which "12,00" and "1.000" are too; none for what isn't whole. */
export function wholeNumberText(text: string): string {
  const number = parseAmountText(text)
  return number !== null && Number.isInteger(number) ? String(number) : ''
}

/** The hour and minute typed as 20:30, 20h30, 2030 or 20. */
export function parseTimeText(text: string): [hours: number, minutes: number] | undefined {
  const parts = /^(\d\d?)\s*[h:.]\s*(\d\d)?$/i.exec(text.trim()) ?? /^(\d\d)(\d\d)?$/.exec(text.trim())
  if (!parts) return undefined
  const [hours = 0, minutes = 0] = parts.slice(1).map(part => Number(part ?? 0))
  return hours < 24 && minutes < 60 ? [hours, minutes] : undefined
}

/**
 * The day typed as 05/03/2025, 5.3.25 or 050325. Two figures of a year mean this century, or the last one when that
 * would be after `latest`.
 */
export function parseDateText(text: string, latest: Date): Date | undefined {
  const typed = text.trim()
  const parts = /^(\d\d?)\D(\d\d?)\D(\d\d|\d{4})$/.exec(typed) ?? /^(\d\d)(\d\d)(\d\d|\d{4})$/.exec(typed)
  if (!parts) return undefined
  const [day = 0, month = 0, year = 0] = parts.slice(1).map(Number)
  const inThisCentury = year < 100 ? 2000 + year : year
  const isLastCentury = year < 100 && inThisCentury > latest.getFullYear()
  const date = new Date(isLastCentury ? inThisCentury - 100 : inThisCentury, month - 1, day)
  return date.getDate() === day && date.getMonth() === month - 1 ? date : undefined
}

/** The last day of the month typed as 08/2028, 08/28 or 0828, as boxes have it. */
export function parseMonthText(text: string): Date | undefined {
  const [, month, year] = /^(\d\d?)(?:\D?20|\D|(?<=\d\d))(\d\d)$/.exec(text.trim()) ?? []
  return Number(month) >= 1 && Number(month) <= 12 ? new Date(2000 + Number(year), Number(month), 0) : undefined
}

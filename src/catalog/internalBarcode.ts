/** Codes of the shop's own begin with 200, a range that no maker uses. */
const prefix = '200'
export const lastInternalNumber = 999_999_999

/** An EAN-13 code: the number 42 gives 2000000000428. */
export function formatInternalBarcode(number: number): string {
  const digits = prefix + String(number).padStart(9, '0')
  return digits + ean13CheckDigit(digits)
}

/** The number in a code of the shop's own; null for any other code. */
export function internalBarcodeNumber(code: string): number | null {
  return code.startsWith(prefix) && isValidEan13(code) ? Number(code.slice(3, 12)) : null
}

export function isValidEan13(code: string): boolean {
  return /^\d{13}$/.test(code) && ean13CheckDigit(code.slice(0, 12)) === code[12]
}

export function isEncodableEan8(code: string): boolean {
  return /^\d{8}$/.test(code) && isValidEan13(`00000${code}`)
}

function ean13CheckDigit(digits: string): string {
  const sum = [...digits].reduce((total, digit, place) => total + Number(digit) * (place % 2 ? 3 : 1), 0)
  return String((10 - (sum % 10)) % 10)
}

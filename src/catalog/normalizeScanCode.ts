/** Codes are typed and printed with blanks between their digits, and stored without. */
export function normalizeScanCode(text: string): string {
  return text.replace(/\s/g, '')
}

export const pinLength = 6

/** The digit of a key. On a French keyboard the upper row types letters unless Shift is held: its place tells. */
export function pinDigit({ key, code, ctrlKey, altKey, metaKey }: KeyboardEvent): string | undefined {
  if (ctrlKey || altKey || metaKey) return undefined
  return /^\d$/.test(key) ? key : /^Digit(\d)$/.exec(code)?.[1]
}

/** The first letters of the first two words of a name; "?" for a blank one. */
export function initials(name: string): string {
  const words = name.trim().split(/\s+/, 2)
  return words.map(([first = '?']) => first.toUpperCase()).join('')
}

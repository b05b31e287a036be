/** A photo on the web, shown from there: anything else is a file of this till. */
export function isHttpUrl(text: string): boolean {
  return text.startsWith('http://') || text.startsWith('https://')
}

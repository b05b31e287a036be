/** The moment, in milliseconds, as the server reads it: 2025-03-07T14:05:09.250, in the till's own time. */
export function localIsoTime(moment: number): string {
  const sinceUtc = new Date(moment).getTimezoneOffset() * 60_000
  return new Date(moment - sinceUtc).toISOString().slice(0, -1)
}

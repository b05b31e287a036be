/** "59 min", then "1 h 00". */
export function formatElapsed(since: Date, now = new Date()): string {
  // Minutes are cut, not rounded; a start later than now counts as 0.
  const minutes = Math.max(0, Math.trunc((now.getTime() - since.getTime()) / 60_000))
  if (minutes < 60) return `${minutes} min`
  return `${Math.trunc(minutes / 60)} h ${String(minutes % 60).padStart(2, '0')}`
}

/** The local midnight that starts the day, or the one so many days later. */
export function startOfDay(moment: Date, daysLater = 0): Date {
  return new Date(moment.getFullYear(), moment.getMonth(), moment.getDate() + daysLater)
}

/** A lot can still be sold on the day of its date. */
export function isLotExpired(lot: { expiryDate: Date | null }, now = new Date()): boolean {
  return lot.expiryDate !== null && lot.expiryDate < startOfDay(now)
}

/** Whole days to the date, whatever the hour; negative once it has passed. */
export function daysLeft(expiryDate: Date, asOf: Date): number {
  return calendarDay(expiryDate) - calendarDay(asOf)
}

/** Counted in UTC, so that a day of 23 or 25 hours is one day. */
function calendarDay(date: Date): number {
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000
}

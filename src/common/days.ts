/** The local midnight that starts the day, or the one so many days later. */
export function startOfDay(moment: Date, daysLater = 0): Date {
  return new Date(moment.getFullYear(), moment.getMonth(), moment.getDate() + daysLater)
}

/** Where a period ends that holds the whole day: times are whole seconds. */
export const lastSecondOf = (day: Date) => new Date(startOfDay(day, 1).getTime() - 1000)

/** So many times 24 hours later. */
export function afterDays(moment: Date, days: number): Date {
  return new Date(moment.getTime() + days * 86_400_000)
}

/** Whole days from one date to the other, whatever the hours; negative when it has passed. */
export function daysBetween(from: Date, to: Date): number {
  return calendarDay(to) - calendarDay(from)
}

/** Counted in UTC, so that a day of 23 or 25 hours is one day. */
function calendarDay(date: Date): number {
  return Date.UTC(date.getFullYear(), date.getMonth(), date.getDate()) / 86_400_000
}

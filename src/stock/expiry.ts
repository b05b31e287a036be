import { startOfDay } from '../common/days'

/** A lot is told of from so many days before its date on. */
export const noticeDays = 90

/** A lot can still be sold on the day of its date. */
export function isLotExpired(lot: { expiryDate: Date | null }, now = new Date()): boolean {
  return lot.expiryDate !== null && lot.expiryDate < startOfDay(now)
}

import { followPromotions } from '../../cart/page/useCart'
import { readCatalogue } from '../../catalog/page/useCatalogue'
import { queries } from '../../link/page/queries'

const minute = 60_000

/**
 * Lots expire, debts fall due and "today" begins anew without anybody writing anything: on a new day, and after the till
 * has slept, all that follows the host is read again. One timer until midnight would stand still while it sleeps.
 */
export function followClock(): void {
  let before = new Date()
  setInterval(() => {
    const now = new Date()
    const isSameDay = now.toDateString() === before.toDateString()
    const hasSlept = now.getTime() - before.getTime() > 5 * minute
    before = now
    if (isSameDay && !hasSlept) return
    readCatalogue()
    followPromotions()
    queries.invalidateQueries({ predicate: ({ queryKey }) => queryKey[0].length > 0 })
  }, minute)
}

import type { AppDatabase } from '../../data/db/AppDatabase'
import { untilChanged } from '../../data/db/untilChanged'
import { encode } from '../../link/protocol'
import { orderTotal } from '../SupplierOrderWithItems'
import { type OrderSuggestion, OrderSuggestions } from './OrderSuggestions'

/** What fills the largest window while the other lines are on their way, and what all of them come to. */
export interface FirstSuggestions {
  lines: OrderSuggestion[]
  count: number
  total: number
}

const firstLines = 60

/** What a new order reads in the second thread. */
export function orderTasks(db: AppDatabase) {
  const suggestions = untilChanged(db, (days: number) => new OrderSuggestions(db).suggestQuantities(days))
  return {
    firstSuggestions(days: number): FirstSuggestions {
      const lines = suggestions(days)
      return { lines: lines.slice(0, firstLines), count: lines.length, total: orderTotal(lines) }
    },
    packSuggestions: (days: number) => encode(suggestions(days)),
  }
}

import { type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { MissingRequestsTable } from '../../data/db/tables'

const { status, productId, orderId } = MissingRequestsTable

/** What customers asked for and is still to be ordered: `requested`, by `product_id`. */
export const openRequests = sql`
  select product_id, sum(quantity) as requested from ${MissingRequestsTable}
  where ${status} = 'open' and ${productId} is not null group by product_id`

/** What customers asked for, as supplier orders see it. */
export class OrderedRequests {
  constructor(private readonly db: AppDatabase) {}

  markRequestsOrdered(order: number, productIds: number[]): void {
    const isWanted = sql`${status} = 'open' and ${productId} ${amongIds(productIds)}`
    this.db.update(MissingRequestsTable, { status: 'ordered', orderId: order }, isWanted)
  }

  /** The order won't bring them: all that it covers, or those of these products. */
  reopenRequests(order: number, productIds?: number[]): void {
    const isOf: SQL = productIds ? sql`${productId} ${amongIds(productIds)}` : sql`true`
    const where = sql`${orderId} = ${order} and ${status} = 'ordered' and ${isOf}`
    this.db.update(MissingRequestsTable, { status: 'open', orderId: null }, where)
  }
}

import { type SQL, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { MissingRequestsTable } from '../../data/db/tables'

const { status, productId, orderId } = MissingRequestsTable

/** What customers asked for, as supplier orders see it. */
export class OrderedRequests {
  constructor(private readonly db: AppDatabase) {}

  /** Still to be ordered, by product. */
  openQuantitiesByProduct(): Map<number, number> {
    const rows = this.db.all<{ productId: number; quantity: number }>(sql`
      select product_id as productId, sum(quantity) as quantity from ${MissingRequestsTable}
      where ${status} = 'open' and ${productId} is not null group by ${productId}`)
    return new Map(rows.map(row => [row.productId, row.quantity]))
  }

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

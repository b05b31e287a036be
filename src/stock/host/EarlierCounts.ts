import { eq, type SQL, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { startOfDay } from '../../common/days'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { InventoriesTable, InventoryItemsTable, StockMovementsTable } from '../../data/db/tables'
import { type Goods, perhapsFound, type ShelfCount } from '../perhapsFound'
import { stockWasRight } from './DeliveredLots'
import { StockRepository } from './StockRepository'

/** The bill of what lies on the shelf may wait over a weekend. */
const daysWaiting = 2

/** Counts of shelves on which goods lay that nobody had entered yet: the stock would have them twice. */
export class EarlierCounts {
  private readonly stock: StockRepository

  constructor(private readonly db: AppDatabase) {
    this.stock = new StockRepository(db)
  }

  /** One for each of these products that was counted these days. */
  latest(productIds: number[]): ShelfCount[] {
    const isRecent = (time: SQL) => sql`
      product_id ${amongIds(productIds)} and variant_id is null
      and ${time} >= ${startOfDay(new Date(), -daysWaiting)}`
    // Times are whole seconds. A correction in that of an inventory's count came before it, as when the inventory ends.
    return this.db.all(sql`
      select productId, difference, counted, lineId from (
        select product_id as productId, quantity as difference, quantity_after as counted, null as lineId,
          created_at as seen_at
        from ${StockMovementsTable}
        where ${isRecent(sql`created_at`)} and type = 'adjustment' and ifnull(reference, '') not like 'lot:%'
        group by product_id having max(id)
        union all
        select product_id, difference, counted_quantity, ${InventoryItemsTable.id}, counted_at + 0.5
        from ${InventoryItemsTable} join ${InventoriesTable} on ${InventoriesTable.id} = inventory_id
        where ${isRecent(sql`counted_at`)} and status = 'in_progress'
      ) group by productId having max(seen_at)`)
  }

  /** To call before these goods are entered, once somebody has said that it was they that were found. */
  takeBack(goods: Goods[]): void {
    const counts = this.latest(goods.map(({ productId }) => productId))
    const { id, difference, expectedQuantity } = InventoryItemsTable
    for (const { productId, quantity, lineId } of perhapsFound(goods, counts)) {
      if (lineId === null) this.stock.correctStock(productId, currentUserId(), -quantity, stockWasRight)
      else {
        const changes = {
          difference: sql`round(${difference} - ${quantity}, 6)`,
          expectedQuantity: sql`round(${expectedQuantity} + ${quantity}, 6)`,
          // What is corrected of the delivery from now on is known to the count.
          countedAt: new Date(),
        }
        this.db.update(InventoryItemsTable, changes, eq(id, lineId))
      }
    }
  }
}

import { eq, type SQL, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { sum } from '../../common/amounts'
import { startOfDay } from '../../common/days'
import { groupBy } from '../../common/groupBy'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { InventoriesTable, InventoryItemsTable, StockMovementsTable } from '../../data/db/tables'
import { stockWasRight } from './DeliveredLots'
import { StockRepository } from './StockRepository'

interface Goods {
  productId: number
  quantity: number
}

interface Count {
  productId: number
  difference: number
  counted: number
  /** Of an inventory that is still to adjust the stock. */
  lineId: number | null
}

/** Goods that are being entered, and how many more than the stock had a count has found. */
export interface FoundGoods extends Goods, Pick<Count, 'lineId'> {
  found: number
}

/** The bill of what lies on the shelf may wait over a weekend. */
const daysWaiting = 2

/** Counts of shelves on which goods lay that nobody had entered yet: the stock would have them twice. */
export class EarlierCounts {
  private readonly stock: StockRepository

  constructor(private readonly db: AppDatabase) {
    this.stock = new StockRepository(db)
  }

  /** Those of which about as many more were found as are being entered: only people know whether it was these. */
  perhapsFound(goods: Goods[]): FoundGoods[] {
    const byProduct = groupBy(goods, ({ productId }) => productId)
    const counts = this.latestCounts([...byProduct.keys()])
    return counts.flatMap(({ productId, difference, counted, lineId }) => {
      const quantity = sum(byProduct.get(productId)!.map(part => part.quantity))
      // Where the stock was below zero, more is found than lies there.
      const found = Math.min(difference, counted)
      return Math.abs(found - quantity) < quantity / 2 ? [{ productId, quantity, found, lineId }] : []
    })
  }

  /** To call before these goods are entered, once somebody has said that it was they that were found. */
  takeBack(goods: Goods[]): void {
    const { id, difference, expectedQuantity } = InventoryItemsTable
    for (const { productId, quantity, lineId } of this.perhapsFound(goods)) {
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

  /** One for each of the products that were counted these days. */
  private latestCounts(productIds: number[]): Count[] {
    const isRecent = (time: SQL) => sql`
      product_id ${amongIds(productIds)} and variant_id is null
      and ${time} >= ${startOfDay(new Date(), -daysWaiting)}`
    return this.db.all(sql`
      select productId, difference, counted, lineId, max(seen_at) from (
        select product_id as productId, quantity as difference, quantity_after as counted, null as lineId,
          created_at as seen_at
        from ${StockMovementsTable}
        where ${isRecent(sql`created_at`)} and type = 'adjustment' and ifnull(reference, '') not like 'lot:%'
        group by product_id having max(id)
        union all
        select product_id, difference, counted_quantity, ${InventoryItemsTable.id}, counted_at
        from ${InventoryItemsTable} join ${InventoriesTable} on ${InventoriesTable.id} = inventory_id
        where ${isRecent(sql`counted_at`)} and status = 'in_progress'
      ) group by productId`)
  }
}

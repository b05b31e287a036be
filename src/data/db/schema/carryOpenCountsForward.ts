import { sql } from 'drizzle-orm'
import type { AppDatabaseBase } from '../AppDatabaseBase'
import { CountsCarriedTable } from '../ownTables'

/**
 * Counts were once compared with the stock at the inventory's start. Those of an inventory that is under way get the
 * stock of their own moment, as new ones do: what the next movement found or, without any, what there is now.
 */
export function carryOpenCountsForward(db: AppDatabaseBase): void {
  if (db.select().from(CountsCarriedTable).get()) return
  db.run(sql`
    update inventory_items as line
    set (expected_quantity, difference) = (
      select stock_then, round(line.counted_quantity - stock_then, 6) from (
        select coalesce(
          (
            select quantity_before from stock_movements as movement
            where movement.product_id = line.product_id and movement.variant_id is line.variant_id
              and movement.created_at > line.counted_at
            order by movement.id limit 1
          ),
          (
            select quantity from stock
            where stock.product_id = line.product_id and stock.variant_id is line.variant_id
          ),
          0
        ) as stock_then
      )
    )
    where counted_quantity is not null and inventory_id in (select id from inventories where status = 'in_progress')`)
  db.insert(CountsCarriedTable, { createdAt: new Date() })
}

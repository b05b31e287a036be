import { type SQL, sql } from 'drizzle-orm'
import { afterDays } from '../../common/days'
import { divisionDust } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { readRows } from '../../data/db/readRows'
import {
  ProductPacksTable,
  PurchaseItemsTable,
  PurchasesTable,
  SaleItemsTable,
  SalesTable,
  SupplierOrderItemsTable,
  SupplierOrdersTable,
} from '../../data/db/tables'
import { openRequests } from '../../stock/host/OrderedRequests'
import { outermostBoxes } from '../../stock/host/packLinks'
import { productsWithSellable } from '../../stock/host/SellableStock'

/** A line that the shop should order, and why. */
export interface OrderSuggestion {
  productId: number
  productName: string
  /** What can be sold now. */
  stock: number
  monthlySales: number
  /** Still awaited from open orders, drafts included. */
  pending: number
  /** Asked for by customers. */
  requested: number
  quantity: number
  /** Of the latest reception that named one. */
  lastSupplierId: number | null
  unitCost: number
}

const monthDays = 30

export class OrderSuggestions {
  constructor(private readonly db: AppDatabase) {}

  /**
   * What it takes to sell on for so many days, by name. Sale units come out of their boxes, which are ordered. In one
   * statement: a large shop's thousands of figures never become objects of their own.
   */
  suggestQuantities(days: number): OrderSuggestion[] {
    const quantity = sql`ceil(
      max(coalesce(sold, 0) * ${days / monthDays}, low_stock_threshold)
      + coalesce(requested, 0) - sellable - coalesce(pending, 0) - ${divisionDust})`
    const rows = readRows<Row>(
      this.db,
      [
        sql`article.id, name, sellable, coalesce(sold, 0), coalesce(pending, 0), coalesce(requested, 0)`,
        sql`${quantity}, ${lastSupplier}, coalesce(last.unit_cost, cost_price)`,
      ],
      sql`${productsWithSellable()} article
        left join (${soldInBoxes(monthDays)}) sales on sales.product_id = article.id
        left join (${pendingQuantities}) orders on orders.product_id = article.id
        left join (${openRequests}) requests on requests.product_id = article.id
        left join ${PurchaseItemsTable} last
          on last.id = ${lastPaid(sql`article.id`)}
        where deleted_at is null and is_active and track_stock and not has_variants
          and article.id not in (select product_id from ${ProductPacksTable}) and ${quantity} > 0`,
    )
    return rows.map(suggestionOf).sort((a, b) => (a.productName < b.productName ? -1 : 1))
  }
}

type Row = [
  productId: number,
  productName: string,
  stock: number,
  monthlySales: number,
  pending: number,
  requested: number,
  quantity: number,
  lastSupplierId: number | null,
  unitCost: number,
]

function suggestionOf(row: Row): OrderSuggestion {
  const [productId, productName, stock, monthlySales, pending, requested, quantity, lastSupplierId, unitCost] = row
  return { productId, productName, stock, monthlySales, pending, requested, quantity, lastSupplierId, unitCost }
}

/** In boxes, whatever came out of them. From the sales of these days to their lines: the other way reads years. */
const soldInBoxes = (days: number) => sql`
  select cast(coalesce(box_id, item.product_id) as integer) as product_id, sum(quantity / coalesce(units, 1)) as sold
  from ${SalesTable} cross join ${SaleItemsTable} item on sale_id = ${SalesTable.id}
  left join ${outermostBoxes} boxes on boxes.product_id = item.product_id
  where ${SalesTable.createdAt} >= ${afterDays(new Date(), -days)} and status = 'completed'
  group by 1`

const pendingQuantities = sql`
  select product_id, sum(max(quantity - received_quantity, 0)) as pending
  from ${SupplierOrdersTable} cross join ${SupplierOrderItemsTable} on order_id = ${SupplierOrdersTable.id}
  where status in ('draft', 'sent', 'partial') group by product_id`

/** The line of the latest delivery that says what the product costs: free goods don't. */
export const lastPaid = (productId: SQL | number) => sql`(
  select max(id) from ${PurchaseItemsTable} where product_id = ${productId} and unit_cost > 0 and ${hasCome}
)`

/** Of a line of a delivery: it wasn't cancelled. */
export const hasCome = sql`purchase_id not in (select id from ${PurchasesTable} where payment_status = 'cancelled')`

const lastSupplier = sql`(
  select supplier_id from ${PurchaseItemsTable} item join ${PurchasesTable} on ${PurchasesTable.id} = purchase_id
  where item.product_id = article.id and supplier_id is not null and ${hasCome} order by item.id desc limit 1)`

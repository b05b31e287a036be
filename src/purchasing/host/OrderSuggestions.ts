import { sql } from 'drizzle-orm'
import { divisionDust } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { readRows } from '../../data/db/readRows'
import {
  ProductPacksTable,
  ProductsTable,
  PurchaseItemsTable,
  PurchasesTable,
  SaleItemsTable,
  SalesTable,
  SupplierOrderItemsTable,
  SupplierOrdersTable,
} from '../../data/db/tables'
import { OrderedRequests } from '../../stock/host/OrderedRequests'
import { climb, linksAbove } from '../../stock/host/packLinks'
import { SellableStock } from '../../stock/host/SellableStock'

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

type Candidate = [id: number, name: string, lowStockThreshold: number, costPrice: number]

const monthDays = 30

export class OrderSuggestions {
  private readonly sellable: SellableStock
  private readonly requests: OrderedRequests

  constructor(private readonly db: AppDatabase) {
    this.sellable = new SellableStock(db)
    this.requests = new OrderedRequests(db)
  }

  /** What it takes to sell on for so many days, by name. Sale units come out of their boxes, which are ordered. */
  suggestQuantities(days: number): OrderSuggestion[] {
    const sold = this.#soldLast30Days()
    const pending = this.#pendingQuantities()
    const requested = this.requests.openQuantitiesByProduct()
    const stock = this.sellable.sellableByProduct()
    const suggestions = this.#candidates().flatMap(([id, name, lowStockThreshold, costPrice]) => {
      const figures = {
        stock: stock.get(id) ?? 0,
        monthlySales: sold.get(id) ?? 0,
        pending: pending.get(id) ?? 0,
        requested: requested.get(id) ?? 0,
      }
      const need = Math.max((figures.monthlySales / monthDays) * days, lowStockThreshold)
      const quantity = Math.ceil(need + figures.requested - figures.stock - figures.pending - divisionDust)
      if (quantity <= 0) return []
      return [{ productId: id, productName: name, ...figures, quantity, lastSupplierId: null, unitCost: costPrice }]
    })
    return this.#withLastPurchase(suggestions).sort((a, b) => (a.productName < b.productName ? -1 : 1))
  }

  #candidates(): Candidate[] {
    const { id, name, lowStockThreshold, costPrice } = ProductsTable
    return readRows(
      this.db,
      [id, name, lowStockThreshold, costPrice],
      sql`${ProductsTable} where deleted_at is null and is_active and track_stock and not has_variants
        and id not in (select product_id from ${ProductPacksTable})`,
    )
  }

  /** In boxes, whatever came out of them. From the sales of the month to their lines: the other way reads years. */
  #soldLast30Days(): Map<number, number> {
    const start = new Date(Date.now() - monthDays * 24 * 3600 * 1000)
    const lines = readRows<[productId: number, quantity: number]>(
      this.db,
      [SaleItemsTable.productId, SaleItemsTable.quantity],
      sql`${SalesTable} cross join ${SaleItemsTable} on sale_id = ${SalesTable.id}
        where ${SalesTable.createdAt} >= ${start} and status = 'completed'`,
    )
    const soldUnits = new Map<number, number>()
    for (const [productId, quantity] of lines) soldUnits.set(productId, (soldUnits.get(productId) ?? 0) + quantity)
    const links = linksAbove(this.db, [...soldUnits.keys()])
    const sold = new Map<number, number>()
    for (const [productId, quantity] of soldUnits) {
      const climbed = climb(productId, links)
      const top = climbed.at(-1)?.parentId ?? productId
      const inBoxes = climbed.reduce((units, { factor }) => units / factor, quantity)
      sold.set(top, (sold.get(top) ?? 0) + inBoxes)
    }
    return sold
  }

  #pendingQuantities(): Map<number, number> {
    const rows = this.db.all<{ productId: number; quantity: number }>(sql`
      select product_id as productId, sum(max(quantity - received_quantity, 0)) as quantity
      from ${SupplierOrderItemsTable} join ${SupplierOrdersTable} on ${SupplierOrdersTable.id} = order_id
      where status in ('draft', 'sent', 'partial') group by product_id`)
    return new Map(rows.map(({ productId, quantity }) => [productId, quantity]))
  }

  #withLastPurchase(suggestions: OrderSuggestion[]): OrderSuggestion[] {
    const ids = JSON.stringify(suggestions.map(({ productId }) => productId))
    const supplier = sql`(
      select supplier_id from ${PurchaseItemsTable} item join ${PurchasesTable} on ${PurchasesTable.id} = purchase_id
      where item.product_id = last.product_id and supplier_id is not null order by item.id desc limit 1)`
    const rows = readRows<[productId: number, unitCost: number, supplierId: number | null]>(
      this.db,
      [sql`last.product_id`, sql`last.unit_cost`, supplier],
      sql`json_each(${ids}) asked join ${PurchaseItemsTable} last
        on last.id = (select max(id) from ${PurchaseItemsTable} where product_id = asked.value)`,
    )
    const purchases = new Map(rows.map(([productId, ...last]) => [productId, last]))
    return suggestions.map(suggestion => {
      const last = purchases.get(suggestion.productId)
      return last ? { ...suggestion, unitCost: last[0], lastSupplierId: last[1] } : suggestion
    })
  }
}

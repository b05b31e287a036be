import { type SQL, sql } from 'drizzle-orm'
import { startOfDay } from '../../common/days'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { ProductBatchesTable, ProductPacksTable, ProductsTable, StockTable } from '../../data/db/tables'

interface PackLink {
  productId: number
  parentId: number
  factor: number
  isParentLive: number
  isParentCounted: number
  inParent: number
}

/** Boxes within boxes are opened through at most this many links. */
const mostLinks = 6

/** What can be sold now, and what opening the boxes above a product would give. */
export class SellableStock {
  constructor(private readonly db: AppDatabase) {}

  /** Never expired lots, never more than the stock. Whether the stock is followed at all is for the caller to ask. */
  sellableQuantity(productId: number): number {
    const found = this.db.get<{ quantity: number }>(sql`
      select ${sellable} as quantity from (
        select ${stockFigures()} from ${ProductsTable} where id = ${productId} and deleted_at is null
      )`)
    return found?.quantity ?? 0
  }

  openableUnits(productId: number): number {
    return this.openableUnitsByProduct(sql`= ${productId}`).get(productId) ?? 0
  }

  /**
   * One entry for each of these products that comes out of a box: without end where the box's stock isn't followed.
   * `products` ends a condition on their ids.
   */
  openableUnitsByProduct(products: SQL): Map<number, number> {
    const links = this.db.all<PackLink>(sql`
      with recursive links as (
        select product_id, parent_id, factor from ${ProductPacksTable} where product_id ${products}
        union
        select above.product_id, above.parent_id, above.factor
        from ${ProductPacksTable} above join links on above.product_id = links.parent_id
      )
      select productId, parentId, factor, isParentLive, isParentCounted, ${sellable} as inParent from (
        select links.product_id as productId, links.parent_id as parentId, links.factor,
          ${ProductsTable.id} is not null as isParentLive, track_stock as isParentCounted, ${stockFigures()}
        from links left join ${ProductsTable} on ${ProductsTable.id} = links.parent_id and deleted_at is null
      )`)
    const linkOf = new Map(links.map(link => [link.productId, link]))

    const openable = (productId: number, climbed = 0): number => {
      const link = linkOf.get(productId)
      if (!link?.isParentLive || climbed === mostLinks) return 0
      if (!link.isParentCounted) return Number.POSITIVE_INFINITY
      return Math.floor(link.inParent + openable(link.parentId, climbed + 1)) * link.factor
    }
    return new Map(links.map(({ productId }) => [productId, openable(productId)]))
  }
}

/** Of a row with these figures. */
const sellable = sql`max(0, iif(tracks_batches, min(in_stock, usable + max(0, in_stock - in_lots)), in_stock))`

/** Of a row of `product_batches`: not expired. */
export const isUsableLot = () => sql`(expiry_date is null or expiry_date >= ${startOfDay(new Date())})`

/** Of the row of `products` that the statement stands on. */
function stockFigures(): SQL {
  const inLots = (condition: SQL) => sql`coalesce((
    select sum(quantity) from ${ProductBatchesTable}
    where product_id = ${ProductsTable.id} and quantity > 0 and ${condition}
  ), 0)`
  return sql`
    tracks_batches,
    coalesce((
      select quantity from ${StockTable} where product_id = ${ProductsTable.id} and variant_id is null
    ), 0) as in_stock,
    ${inLots(sql`true`)} as in_lots,
    ${inLots(isUsableLot())} as usable`
}

/**
 * All products, with `sellable`: table by table, where asking product by product takes twice as long, as does reading
 * all lots in the order of their index.
 */
export const productsWithSellable = () => sql`(
  select *, ${sellable} as sellable from (
    select ${ProductsTable}.*, coalesce(${StockTable.quantity}, 0) as in_stock, coalesce(in_lots, 0) as in_lots,
      coalesce(usable, 0) as usable
    from ${ProductsTable}
    left join ${StockTable} on ${StockTable.productId} = ${ProductsTable.id} and variant_id is null
    left join (
      select product_id, sum(quantity) as in_lots, sum(iif(${isUsableLot()}, quantity, 0)) as usable
      from ${ProductBatchesTable} not indexed where quantity > 0 group by product_id
    ) lots on lots.product_id = ${ProductsTable.id}
  )
)`

import { type SQL, sql } from 'drizzle-orm'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { unitShare } from '../../catalog/unitShare'
import { sum } from '../../common/amounts'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { queueRowUpdate } from '../../data/db/syncQueue'
import {
  ActivityLogsTable,
  InventoriesTable,
  InventoryItemsTable,
  PurchaseItemsTable,
  PurchasesTable,
  SaleItemsTable,
  StockMovementsTable,
  StockTable,
} from '../../data/db/tables'
import { stockWasRight } from '../../stock/host/DeliveredLots'
import { averageCosts, correctCosts, isLeftOut, type ReceivedLine, type ReceptionLineInput } from '../Reception'
import { PurchasingRepository } from './PurchasingRepository'

/** A delivery's line, or one that stands for what it didn't name. */
interface DeliveredLine extends ReceivedLine {
  lineId: number | null
  movementId: number
}

/** By how much the shelf was found to hold more than had been entered, and how often somebody looked. */
export interface Counted {
  times: number
  difference: number
}

type RightLine = Pick<ReceptionLineInput, 'quantity' | 'unitCost'>

/** What became of an article since a delivery that was entered wrongly. */
export class ReceptionCosts {
  private readonly purchasing: PurchasingRepository
  private readonly products: ProductRepository
  private readonly packs: PackService

  constructor(private readonly db: AppDatabase) {
    this.purchasing = new PurchasingRepository(db)
    this.packs = new PackService(db)
    this.products = new ProductRepository(db)
  }

  /** A look that found nothing wrong has left no movement. What a correction has taken for found is settled. */
  countedSince(productId: number, purchaseId: number): Counted {
    const settled = sql`(
      select total(quantity) from ${StockMovementsTable} settled
      where product_id = ${productId} and notes = ${stockWasRight}
        and reference = (select reference from ${PurchasesTable} where id = ${purchaseId})
    )`
    const { times, found, known } = this.db.get<{ times: number; found: number; known: number }>(sql`
      select count(*) + (
        select count(*) from ${InventoryItemsTable} join ${InventoriesTable} on ${InventoriesTable.id} = inventory_id
        where product_id = ${productId} and difference = 0 and status = 'completed' and counted_at >= (
          select created_at from ${PurchasesTable} where id = ${purchaseId}
        )
      ) as times, total(quantity) as found, ${settled} as known from ${StockMovementsTable} counted
      where product_id = ${productId} and ${isCount} and ${seenAt} >= (
        select ${enteredAt} from ${PurchasesTable} where id = ${purchaseId}
      )`)!
    const difference = found < 0 ? Math.min(0, found + Math.max(0, known)) : Math.max(0, found + Math.min(0, known))
    return { times, difference }
  }

  /**
   * Everything is valued as if the delivery had brought these lines of the article: the product, what came later, and
   * what was sold since. Answers what the product cost before each of them.
   */
  correct(productId: number, purchaseId: number, right: RightLine[], updatesCost?: boolean): number[] {
    const product = this.products.productRowById(productId)
    if (!product) return right.map(() => 0)
    const received = this.receivedSince(productId, purchaseId)
    const entered = received.filter(line => line.purchaseId === purchaseId)
    const [{ previousCost, stockBefore }] = entered as [DeliveredLine]
    const lines = right.map(({ quantity, unitCost }) => ({ quantity, unitCost: unitCost as number }))
    const averages = averageCosts(previousCost, stockBefore, lines)
    const isUpdated = updatesCost ?? !isLeftOut(entered.at(-1)!)
    const more = sum(lines.map(({ quantity }) => quantity)) - sum(entered.map(({ quantity }) => quantity))
    const corrected = correctCosts(received, { more, cost: averages.at(-1)!, updatesCost: isUpdated })
    for (const [index, { previousCost, wrong, right }] of corrected.lines.entries()) {
      const { lineId, movementId } = received[index]!
      this.db.run(sql`
        update ${PurchaseItemsTable} set previous_cost = ${previousCost}
        where id = ${lineId} and previous_cost <> ${previousCost}`)
      this.revalueSales(productId, wrong, right, [movementId, received[index + 1]?.movementId])
    }
    this.purchasing.renewCost(product, corrected.cost)
    return isUpdated ? averages : averages.map(() => previousCost)
  }

  /** Whether the purchase prices followed a delivery: they did unless one stayed that would have changed, and none has. */
  wereUpdated(purchaseId: number, productIds: number[]): boolean {
    let isOneLeftOut = false
    for (const productId of productIds) {
      const lines = this.receivedSince(productId, purchaseId).filter(line => line.purchaseId === purchaseId)
      if (lines.some(({ previousCost, costAfter }) => previousCost !== costAfter)) return true
      isOneLeftOut ||= lines.some(isLeftOut)
    }
    return !isOneLeftOut
  }

  /**
   * The lines of the article from this delivery on. What earlier ones have really brought counts as known by then, unless
   * the shelf was counted in between.
   */
  private receivedSince(productId: number, purchaseId: number): DeliveredLine[] {
    const isOfProduct = sql`product_id = ${productId}`
    const stockAt = (movement: SQL) => sql`coalesce(
      (select quantity_before from ${StockMovementsTable} where ${isOfProduct} and id >= ${movement} order by id limit 1),
      (select quantity from ${StockTable} where ${isOfProduct} and variant_id is null), 0)`
    const received = this.db.all<
      Omit<DeliveredLine, 'previousCost' | 'costAfter' | 'isCounted'> & {
        previousCost: number | null
        isCounted: number
      }
    >(sql`
      with moves as materialized (
        select id, type, quantity, reference, iif(type = 'adjustment', ${seenAt}, null) as seen_at
        from ${StockMovementsTable} as counted
        where ${isOfProduct} and (type = 'purchase' or ${isCount})
      ), wrong as materialized (
        select id, reference, ${enteredAt} as entered_at, iif(payment_status = 'cancelled', 0, (
          select total(quantity) from ${PurchaseItemsTable} where purchase_id = ${PurchasesTable.id} and ${isOfProduct}
        )) as brought
        from ${PurchasesTable} where reference in (select reference from moves) and (
          payment_status = 'cancelled' or id in (
            select model_id from ${ActivityLogsTable} where action = 'purchase_corrected'
          )
        )
      ), entry as materialized (
        select id, ${enteredAt} as movement_id from ${PurchasesTable}
        where id = ${purchaseId} or id > ${purchaseId} and payment_status <> 'cancelled' and id in (
          select purchase_id from ${PurchaseItemsTable} where ${isOfProduct}
        )
      ), delivery as materialized (
        select *, coalesce((
          select max(seen_at) from moves where moves.id < movement_id
        ), 0) as last_count from entry
      )
      select line.id as lineId, delivery.id as purchaseId, movement_id as movementId, ifnull(line.quantity, 0) as quantity,
        ifnull(unit_cost, 0) as unitCost, previous_cost as previousCost,
        ${stockAt(sql`movement_id`)} + (
          select coalesce(sum(quantity), 0) from ${PurchaseItemsTable} earlier
          where earlier.purchase_id = delivery.id and ${isOfProduct} and earlier.id < line.id
        ) + (
          select total(brought) from wrong where wrong.id < delivery.id and entered_at > last_count
        ) - (
          select total(quantity) from moves join wrong on wrong.reference = moves.reference
          where moves.id < movement_id and wrong.id < delivery.id and entered_at > last_count
        ) as stockBefore,
        last_count >= (select min(movement_id) from delivery) as isCounted
      from delivery left join ${PurchaseItemsTable} line on line.purchase_id = delivery.id and ${isOfProduct}
      order by delivery.id, line.id`)
    const costNow = this.products.productRowById(productId)!.costPrice
    return received.map((line, index) => {
      const costAfter = received[index + 1]?.previousCost ?? costNow
      return { ...line, isCounted: line.isCounted === 1, previousCost: line.previousCost ?? costAfter, costAfter }
    })
  }

  /** Those of its sale units too: they cost their share of it. */
  private revalueSales(productId: number, wrong: number, cost: number, movements: [number, number?]): void {
    if (wrong === cost) return
    const [from, to] = movements
    const sold = this.db.all<{ id: number }>(sql`
      update ${SaleItemsTable} set cost_price = ${cost}
      where product_id = ${productId} and cost_price = ${wrong} and sale_id in (
        select cast(substr(reference, 6) as integer) from ${StockMovementsTable}
        where product_id = ${productId} and type = 'sale' and id > ${from} and id < ${to ?? Number.MAX_SAFE_INTEGER}
      ) returning id`)
    for (const { id } of sold) queueRowUpdate(this.db, 'sale_items', id, ['cost_price'])
    for (const { productId: unitId, factor } of this.packs.packsOfProduct(productId))
      this.revalueSales(unitId, unitShare(wrong, factor), unitShare(cost, factor), movements)
  }
}

/** Of a movement: somebody looked at the shelf. */
const isCount = sql`type = 'adjustment' and ifnull(reference, '') not like 'lot:%'`

/** Of the movement `counted`: the last one of any article before that look. An inventory writes down in the evening what it saw by day. */
const seenAt = sql`min(counted.id, coalesce((
  select id from ${StockMovementsTable} as seen
  where seen.created_at <= (
    select max(counted_at) from ${InventoryItemsTable} as line
    where line.product_id = counted.product_id and 'inventory:' || inventory_id = counted.reference
  )
  order by seen.created_at desc, id desc limit 1
), counted.id))`

/** Of a purchase: its first movement. The journal is searched by time, as it isn't by reference. */
const enteredAt = sql`(
  select min(+id) from ${StockMovementsTable} entered
  where entered.reference = ${PurchasesTable.reference}
    and entered.created_at between ${PurchasesTable.createdAt} and ${PurchasesTable.createdAt} + 600
)`

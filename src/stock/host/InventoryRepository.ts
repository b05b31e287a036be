import { desc, eq, type SQL, sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { withoutDust } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { nextDailyReference } from '../../data/db/nextDailyReference'
import { firstScreen, portion } from '../../data/db/portions'
import { queueRowUpdate } from '../../data/db/syncQueue'
import {
  HeldSalesTable,
  type InventoriesCompanion,
  InventoriesTable,
  type Inventory,
  InventoryItemsTable,
  ProductPacksTable,
  ProductsTable,
  ProductVariantsTable,
  PurchasesTable,
  StockMovementsTable,
  StockTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import type { InventoryLineView, InventorySummary } from '../inventory'

export interface OpenedUnits {
  label: string
  quantity: number
}

/** What the screen of an inventory shows first. */
export interface InventoryDetail {
  inventory: Inventory
  summary: InventorySummary
  firstLines: InventoryLineView[]
}

/** Why a step is refused, by the status that the inventory has already. */
const refusals: Record<Inventory['status'], string> = {
  draft: "Cet inventaire n'est pas encore démarré.",
  in_progress: 'Cet inventaire est déjà démarré.',
  completed: 'Cet inventaire est déjà terminé.',
  cancelled: 'Cet inventaire est annulé.',
}

/** Counts of the whole stock, from the list of what should be there to the correction of what is not. */
export class InventoryRepository {
  constructor(private readonly db: AppDatabase) {}

  /** The newest 50. */
  list(): Inventory[] {
    const { createdAt, id } = InventoriesTable
    return this.db.select().from(InventoriesTable).orderBy(desc(createdAt), desc(id)).limit(50).all()
  }

  /** The newest of those in progress. */
  active(): Inventory | null {
    const { status, createdAt, id } = InventoriesTable
    const inProgress = this.db.select().from(InventoriesTable).where(eq(status, 'in_progress'))
    return inProgress.orderBy(desc(createdAt), desc(id)).limit(1).get() ?? null
  }

  find(id: number): Inventory | null {
    return this.db.select().from(InventoriesTable).where(eq(InventoriesTable.id, id)).get() ?? null
  }

  detail(id: number): InventoryDetail | null {
    const inventory = this.find(id)
    if (!inventory) return null
    const firstLines = this.readLines(sql`inventory_id = ${id}`, firstScreen)
    return { inventory, summary: this.summary(id), firstLines }
  }

  private summary(id: number): InventorySummary {
    return this.db.get<InventorySummary>(sql`
      select count(*) as total, count(counted_quantity) as counted, count(nullif(difference, 0)) as differences,
        coalesce(avg(counted_quantity is not null), 0) as progress
      from ${InventoryItemsTable} where inventory_id = ${id}`)!
  }

  /** The next lines after this one; none when it is the last. */
  lines(inventoryId: number, after = 0): InventoryLineView[] {
    return this.readLines(sql`inventory_id = ${inventoryId} and ${InventoryItemsTable.id} > ${after}`, portion)
  }

  linesWithIds(ids: number[]): InventoryLineView[] {
    return this.readLines(sql`${InventoryItemsTable.id} ${amongIds(ids)}`, ids.length)
  }

  /** What is still to be counted is expected as the stock is now: the shop goes on selling. */
  private readLines(condition: SQL, limit: number): InventoryLineView[] {
    const [item, product, variant] = [InventoryItemsTable, ProductsTable, ProductVariantsTable]
    const stockQuantity = sql`coalesce(${StockTable.quantity}, 0)`
    const isToCount = sql`counted_quantity is null and ${InventoriesTable.status} = 'in_progress'`
    return this.db.all(sql`
      select ${item.id}, inventory_id as inventoryId, ${item.productId} as productId, ${stockQuantity} as stockQuantity,
        case when ${isToCount} then ${stockQuantity} else expected_quantity end as expectedQuantity,
        counted_quantity as countedQuantity, difference, ${product.name} || coalesce(' - ' || ${variant.name}, '') as label,
        ${product.sku}, coalesce(${variant.barcode}, ${product.barcode}) as barcode
      from ${item}
      join ${InventoriesTable} on ${InventoriesTable.id} = inventory_id
      join ${product} on ${product.id} = ${item.productId}
      left join ${variant} on ${variant.id} = ${item.variantId}
      left join ${StockTable} on ${StockTable.productId} = ${item.productId} and ${StockTable.variantId} is ${item.variantId}
      where ${condition}
      order by ${item.id} limit ${limit}`)
  }

  /** How much of what is to be counted stands aside for paused sales: it is still in the stock. */
  pausedQuantity(lineId: number): number {
    const lines = sql`json_each(iif(json_valid(cart_data), cart_data, '{}'), '$.items')`
    return this.db.get<{ paused: number }>(sql`
      select total(line.value ->> 'quantity') as paused
      from ${InventoryItemsTable} as counted, ${HeldSalesTable}, ${lines} as line
      where counted.id = ${lineId} and line.value ->> 'productId' = product_id and line.value ->> 'variantId' is variant_id
    `)!.paused
  }

  /** What has come out of opened boxes of the article: it stands beside them, and is counted on its own lines. */
  openedUnits(lineId: number): OpenedUnits[] {
    return this.db.all(sql`
      with recursive inside(id) as (
        select ${ProductPacksTable.productId} from ${ProductPacksTable}
        join ${InventoryItemsTable} on ${InventoryItemsTable.productId} = parent_id
        where ${InventoryItemsTable.id} = ${lineId}
        union select ${ProductPacksTable.productId} from ${ProductPacksTable} join inside on inside.id = parent_id
      )
      select ${ProductsTable.name} as label, quantity from inside
      join ${ProductsTable} on ${ProductsTable.id} = inside.id
      join ${StockTable} on ${StockTable.productId} = inside.id
      where quantity > 0 and deleted_at is null`)
  }

  create(name: string, notes: string | null): number {
    const createdAt = new Date()
    return this.db.insert(InventoriesTable, {
      reference: nextDailyReference(this.db, InventoriesTable, 'INV', createdAt),
      name,
      notes,
      createdAt,
      inventoryCreatedBy: currentUserId(),
    })
  }

  /** Lists what is to be counted, with the stock as it is now. */
  start(id: number): void {
    this.demandStatus(id, 'draft')
    const totalProducts = this.db.run(sql`
      insert into ${InventoryItemsTable} (inventory_id, product_id, variant_id, expected_quantity)
      select ${id}, ${ProductsTable.id}, variant_id, coalesce(quantity, 0)
      from ${ProductsTable} left join ${StockTable} on product_id = ${ProductsTable.id}
      where is_active and track_stock and deleted_at is null
      order by ${ProductsTable.id}, ${StockTable.id}`)
    this.update(id, { status: 'in_progress', startedAt: new Date(), totalProducts })
  }

  /**
   * `stockQuantity` is the stock that was shown when this was counted: what is sold before or after is no difference.
   * A second count of the line replaces the first. Answers the line as it now stands.
   */
  countLine(lineId: number, countedQuantity: number, stockQuantity: number): InventoryLineView {
    if (!(countedQuantity >= 0)) throw new Refused('Quantité invalide')
    const isLine = eq(InventoryItemsTable.id, lineId)
    const line = this.db.select().from(InventoryItemsTable).where(isLine).get()
    if (!line) throw new Refused("Cette ligne n'existe plus.")
    const { totalCounted } = this.demandStatus(line.inventoryId, 'in_progress')
    const now = new Date()
    this.db.update(
      InventoryItemsTable,
      {
        expectedQuantity: stockQuantity,
        countedQuantity,
        difference: withoutDust(countedQuantity - stockQuantity),
        notes: null,
        countedAt: now,
        itemCountedBy: currentUserId(),
      },
      isLine,
    )
    const isFirstCount = line.countedQuantity === null
    this.update(line.inventoryId, { updatedAt: now, totalCounted: totalCounted + Number(isFirstCount) })
    return this.linesWithIds([lineId])[0]!
  }

  /** Adjusting adds to the stock what each count found more or less. Lines that nobody counted change nothing. */
  complete(id: number, adjust: boolean): void {
    const inventory = this.demandStatus(id, 'in_progress')
    if (adjust) this.addDifferencesToStock(inventory)
    const now = new Date()
    this.update(id, {
      status: 'completed',
      completedAt: now,
      updatedAt: now,
      inventoryCompletedBy: currentUserId(),
      totalDifference: sql`(
        select coalesce(sum(abs(difference * expected_quantity)), 0) from ${InventoryItemsTable} where inventory_id = ${id}
      )`,
    })
  }

  /**
   * Thousands of lines at once: one statement for each table, where the stock's usual writer would take seconds.
   * Older inventories may list a product twice, having been started twice: its last line counts. Of several looks at
   * one shelf, in another inventory or for the product's page, the last one stands.
   */
  private addDifferencesToStock({ id, startedAt }: Inventory): void {
    const reference = `inventory:${id}`
    // Also of a delivery that was there when its goods were counted: a cancelled one has answered what the count found,
    // which stands beside one that was put right. Read once: there are few.
    const corrections = sql`(
      select product_id, variant_id, quantity, correction.created_at, ifnull(delivery.created_at, 0) as entered_at,
        type in ('expired', 'destruction') or ifnull(correction.reference, '') like 'lot:%' as is_lot,
        iif(payment_status <> 'cancelled', 0, coalesce((
          select max(counted_at) from ${InventoryItemsTable} as other
          where other.product_id = correction.product_id and other.variant_id is correction.variant_id
            and 'inventory:' || inventory_id = correction.reference
        ), correction.created_at)) as seen_at
      from ${StockMovementsTable} as correction
      left join ${PurchasesTable} as delivery on type = 'purchase' and delivery.reference = correction.reference
      where correction.created_at >= ${startedAt} and correction.reference is not ${reference}
        and (type in ('adjustment', 'expired', 'destruction') or delivery.id is not null)
    )`
    // A later look that found nothing wrong has left no correction: its own count tells of it.
    // Lots that were entered or thrown away since are what it had found more or less, if that was as much.
    const counts = sql`(
      select product_id, variant_id, counted_at,
        round(found - iif(in_lots between min(found, 0) and max(found, 0), in_lots, 0), 6) as difference
      from (
        with since as materialized ${corrections}
        select line.product_id, line.variant_id, counted_at,
          round(difference - total(iif(is_lot, 0, since.quantity)), 6) as found,
          total(iif(is_lot, since.quantity, 0)) as in_lots
        from (
          select product_id, variant_id, difference, counted_at, max(id) from ${InventoryItemsTable}
          where inventory_id = ${id} and counted_quantity is not null
          group by product_id, variant_id
        ) as line
        left join since
          on since.product_id = line.product_id and since.variant_id is line.variant_id and since.created_at > counted_at
            and entered_at <= counted_at
        where not exists (
          select 1 from ${InventoryItemsTable} as other join ${InventoriesTable} on ${InventoriesTable.id} = inventory_id
          where other.product_id = line.product_id and other.variant_id is line.variant_id and other.difference = 0
            and other.counted_at > line.counted_at and status = 'completed'
        )
        group by line.product_id, line.variant_id having max(ifnull(seen_at > counted_at and not is_lot, 0)) = 0
      ) where difference <> 0
    ) as counts`
    const isCounted = sql`${StockTable.productId} = counts.product_id and ${StockTable.variantId} is counts.variant_id`
    // What had no stock yet was sold without one.
    this.db.run(sql`
      insert into ${StockTable} (product_id, variant_id, quantity)
      select product_id, variant_id, (
        select coalesce(sum(quantity), 0) from ${StockMovementsTable} as sold
        where sold.product_id = counts.product_id and sold.variant_id is counts.variant_id and created_at > counted_at
      )
      from ${counts} where not exists (select 1 from ${StockTable} where ${isCounted})`)
    const moved = this.db.all<{ id: number }>(sql`
      insert into ${StockMovementsTable}
        (product_id, variant_id, type, quantity, quantity_before, quantity_after, reference, notes, user_id)
      select counts.product_id, counts.variant_id, 'adjustment', difference, quantity, round(quantity + difference, 6),
        ${reference}, 'Ajustement inventaire', ${currentUserId()}
      from ${counts} join ${StockTable} on ${isCounted}
      returning product_id as id`)
    this.db.run(sql`
      update ${StockTable} set quantity = round(quantity + difference, 6), last_updated_at = ${new Date()}
      from ${counts} where ${isCounted}`)

    for (const { id } of moved) queueRowUpdate(this.db, 'products', id)
  }

  /** The counts stay to be read. */
  cancel(id: number): void {
    this.demandStatus(id, 'in_progress')
    this.update(id, { status: 'cancelled' })
  }

  /** Asked inside the transaction that takes the step: a second tap or a second page doesn't take it again. */
  private demandStatus(id: number, status: 'draft' | 'in_progress'): Inventory {
    const inventory = this.find(id)
    if (!inventory) throw new Refused("Cet inventaire n'existe plus.")
    if (inventory.status !== status) throw new Refused(refusals[inventory.status] ?? inventory.status)
    return inventory
  }

  private update(id: number, changes: InventoriesCompanion): void {
    this.db.update(InventoriesTable, changes, eq(InventoriesTable.id, id))
  }
}

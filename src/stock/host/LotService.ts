import { and, asc, desc, eq, gt, isNull, lt, type SQL, sql } from 'drizzle-orm'
import { daysBetween, startOfDay } from '../../common/days'
import { formatDate } from '../../common/format'
import { quantityTolerance, withoutDust } from '../../common/quantities'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import {
  type ProductBatch,
  ProductBatchesTable,
  ProductsTable,
  type SaleItemBatch,
  SaleItemBatchesTable,
  StockMovementsTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { isLotExpired, noticeDays } from '../expiry'
import { quantityThere } from '../quantityThere'
import { climb, linksAbove } from './packLinks'
import { SellableStock } from './SellableStock'
import { StockRepository } from './StockRepository'

export interface LotSummary {
  usable: number
  expired: number
  firstExpiredLot: ProductBatch | null
}

export interface ExpiringLot extends Pick<ProductBatch, 'id' | 'productId' | 'batchNumber' | 'quantity'> {
  expiryDate: Date
  productName: string
  costPrice: number
  /** Whole days to its date; negative once it has passed. */
  daysLeft: number
}

export type Urgency = 'expired' | 'thisWeek' | 'later'

/** What is still in stock under a number. */
export interface LotRest extends Pick<ProductBatch, 'id' | 'productId' | 'quantity'> {
  productName: string
}

/** How many lots of one urgency there are, and what they have cost. */
export interface ExpiringTotal {
  urgency: Urgency
  count: number
  value: number
}

export interface ExpiredStockIssue {
  productId: number
  productName: string
  requested: number
  summary: LotSummary
}

/** What a delivery has brought of a lot; `lotId` when it was entered as that one. */
export interface DeliveredLot extends Pick<NewLot, 'quantity' | 'batchNumber' | 'expiryDate'> {
  lotId?: number
}

export interface NewLot {
  productId: number
  quantity: number
  batchNumber?: string | null
  expiryDate?: Date | null
  purchaseId?: number | null
  /** Goods that the stock doesn't count yet. */
  isNewGoods?: boolean
  userId?: number
}

/**
 * The lots of the products that follow them. They lie beside the stock: what no lot holds of it is its untracked rest.
 */
export class LotService {
  private readonly stock: StockRepository
  private readonly sellable: SellableStock

  constructor(private readonly db: AppDatabase) {
    this.stock = new StockRepository(db)
    this.sellable = new SellableStock(db)
  }

  /** First to expire, first out; lots without a date come last. */
  lotsOf(productId: number, includeEmpty = false): ProductBatch[] {
    const { expiryDate, quantity, id } = ProductBatchesTable
    return this.db
      .select()
      .from(ProductBatchesTable)
      .where(and(eq(ProductBatchesTable.productId, productId), includeEmpty ? undefined : gt(quantity, 0)))
      .orderBy(isNull(expiryDate), asc(expiryDate), asc(id))
      .all()
  }

  lotSummary(productId: number): LotSummary {
    const lots = this.lotsOf(productId)
    const expired = lots.filter(lot => isLotExpired(lot))
    const untracked = this.stock.stockQuantityOf(productId) - total(lots)
    return {
      usable: total(lots) - total(expired) + Math.max(0, untracked),
      expired: total(expired),
      firstExpiredLot: expired[0] ?? null,
    }
  }

  /** The part of the stock that no lot holds; negative when the lots hold more than there is. */
  untrackedQuantity(productId: number): number {
    return this.stock.stockQuantityOf(productId) - total(this.lotsOf(productId))
  }

  setLotQuantity(lot: Pick<ProductBatch, 'id' | 'productId'>, quantity: number): void {
    this.db.update(
      ProductBatchesTable,
      { quantity: Math.max(0, withoutDust(quantity)) },
      eq(ProductBatchesTable.id, lot.id),
    )
  }

  /** Takes the quantity out of the lots, and tells how much of each. What they don't cover is for the caller to see. */
  consumeLots(productId: number, quantity: number, includeExpired = true): { lot: ProductBatch; taken: number }[] {
    const lots = this.lotsOf(productId)
    const usable = lots.filter(lot => !isLotExpired(lot))
    const parts: { lot: ProductBatch; taken: number }[] = []
    let remaining = quantity
    for (const lot of includeExpired ? [...usable, ...lots.filter(lot => isLotExpired(lot))] : usable) {
      if (remaining <= 0) break
      const taken = Math.min(remaining, lot.quantity)
      this.setLotQuantity(lot, lot.quantity - taken)
      remaining = withoutDust(remaining - taken)
      parts.push({ lot, taken })
    }
    return parts
  }

  /**
   * Puts the quantity, which the stock counts again, back into the good lot that lasts longest. Without one it stays in
   * the untracked rest.
   */
  returnToLots(productId: number, quantity: number, stockNow: number): void {
    const lot = this.lotsOf(productId, true).findLast(lot => !isLotExpired(lot))
    if (!lot) return
    this.setLotQuantity(lot, lot.quantity + quantity)
    this.takeSoldAhead(productId, quantity, stockNow - quantity)
  }

  /**
   * Puts back what a sale's line took, into the lots that it came from, the last used first. What is sold without
   * looking at its lots took nothing out of them.
   */
  restoreSaleItemLots(productId: number, saleItemId: number, quantity: number, stockNow: number): void {
    const soldLots = this.db
      .select()
      .from(SaleItemBatchesTable)
      .where(eq(SaleItemBatchesTable.saleItemId, saleItemId))
      .orderBy(desc(SaleItemBatchesTable.id))
      .all()
    if (soldLots.length === 0 && this.followsLots(productId)) this.returnToLots(productId, quantity, stockNow)
    let remaining = quantity
    let inLots = 0
    for (const sold of soldLots) {
      const given = Math.min(remaining, withoutDust(sold.quantity - sold.returnedQuantity))
      if (given <= 0) continue
      const lot = this.findLot(sold.batchId)
      if (lot) {
        this.setLotQuantity(lot, lot.quantity + given)
        inLots += given
      }
      this.db.update(
        SaleItemBatchesTable,
        { returnedQuantity: withoutDust(sold.returnedQuantity + given) },
        eq(SaleItemBatchesTable.id, sold.id),
      )
      remaining = withoutDust(remaining - given)
    }
    this.takeSoldAhead(productId, inLots, stockNow - inLots)
  }

  followsLots(productId: number): boolean {
    const { id, trackStock, tracksBatches } = ProductsTable
    const follows = and(eq(id, productId), eq(trackStock, true), eq(tracksBatches, true))
    return this.db.select({ id }).from(ProductsTable).where(follows).get() !== undefined
  }

  /** What each line of the sale was taken from, in the order in which it was. */
  lotsOfSale(saleId: number): SaleItemBatch[] {
    const { saleId: sale, id } = SaleItemBatchesTable
    return this.db.select().from(SaleItemBatchesTable).where(eq(sale, saleId)).orderBy(asc(id)).all()
  }

  findLot(lotId: number): ProductBatch | undefined {
    return this.db.select().from(ProductBatchesTable).where(eq(ProductBatchesTable.id, lotId)).get()
  }

  addLot({ productId, quantity, batchNumber, expiryDate, purchaseId, isNewGoods, userId = 0 }: NewLot): number {
    if (!(quantity > 0)) throw new Refused('Quantité invalide')
    const number = trimmedOrNull(batchNumber)
    const stockBefore = isNewGoods ? this.stock.stockBeforeDelivery(productId, quantity) : 0
    const lotId = this.db.insert(ProductBatchesTable, {
      productId,
      batchNumber: number,
      expiryDate: expiryDate ?? null,
      quantity,
      initialQuantity: quantity,
      purchaseId: purchaseId ?? null,
    })
    if (isNewGoods) {
      const notes = ['Nouveau lot', number].filter(Boolean).join(' ')
      this.takeSoldAhead(productId, quantity, stockBefore)
      this.stock.adjustStock({ productId, type: 'adjustment', userId, quantity, notes, reference: `lot:${lotId}` })
    }
    return lotId
  }

  /** Goods sold before they were entered left the stock below zero: what comes in then is no longer in its lots. */
  takeSoldAhead(productId: number, entered: number, stockBefore: number): void {
    if (stockBefore < 0) this.consumeLots(productId, Math.min(entered, -stockBefore))
  }

  /**
   * Empties the lot, and takes what is there of it out of the stock as a loss, unless it had left before: thrown away,
   * then corrected. Answers the lot's quantity.
   */
  writeOffLot(lotId: number, userId: number, isStillThere = true): number {
    const lot = this.findLot(lotId)
    if (!lot) throw new Refused("Ce lot n'existe plus.")
    const { productId, quantity, batchNumber, expiryDate } = lot
    if (quantity <= 0) return 0
    const expiry = expiryDate && `(périmé le ${formatDate(expiryDate)})`
    const notes = ['Retrait lot', batchNumber, expiry].filter(Boolean).join(' ')
    const movement = { productId, userId, notes, reference: `lot:${lotId}` }
    const there = quantityThere(quantity, total(this.lotsOf(productId)), this.stock.stockQuantityOf(productId))
    if (isStillThere && there > 0) this.stock.removeStock({ ...movement, type: 'expired', quantity: there })
    this.setLotQuantity(lot, 0)
    return quantity
  }

  /** What else there is under its number: opened, in whole boxes, or from another delivery. */
  restOfLot(lotId: number): LotRest[] {
    const lot = this.findLot(lotId)
    return lot ? this.sameLots(lot).filter(({ id, quantity }) => id !== lotId && quantity > 0) : []
  }

  /** The number of the lot that these were sold from, if it was taken out of the stock: they mustn't go back on sale. */
  withdrawnLotOf(saleItemId: number): string | undefined {
    const isOfItem = eq(SaleItemBatchesTable.saleItemId, saleItemId)
    const sold = this.db.select().from(SaleItemBatchesTable).where(isOfItem).all()
    return sold.find(lot => this.sameLots(lot).some(same => this.wasWithdrawn(same)))?.batchNumber ?? undefined
  }

  private wasWithdrawn({ id, productId }: LotRest): boolean {
    const { productId: ofProduct, type, reference } = StockMovementsTable
    const isWithdrawal = and(eq(ofProduct, productId), eq(type, 'expired'), eq(reference, `lot:${id}`))
    return this.db.select().from(StockMovementsTable).where(isWithdrawal).get() !== undefined
  }

  private sameLots(lot: Pick<ProductBatch, 'productId' | 'batchNumber'>): LotRest[] {
    if (!lot.batchNumber) return []
    const { id, productId, batchNumber, quantity } = ProductBatchesTable
    const alike = this.db
      .select({ id, productId, productName: ProductsTable.name, quantity })
      .from(ProductBatchesTable)
      .innerJoin(ProductsTable, eq(ProductsTable.id, productId))
      .where(eq(batchNumber, lot.batchNumber))
      .orderBy(asc(id))
      .all()
    const links = linksAbove(this.db, [lot.productId, ...alike.map(other => other.productId)])
    const boxOf = (product: number) => climb(product, links).at(-1)?.parentId ?? product
    return alike.filter(other => boxOf(other.productId) === boxOf(lot.productId))
  }

  /** Lots in stock that have expired or will within these days, the most urgent first: `count` of them, from one place on. */
  expiringLots(from: number, count: number, asOf = new Date(), days = noticeDays): ExpiringLot[] {
    const { id, productId, batchNumber, quantity, expiryDate } = ProductBatchesTable
    const lots = this.db.all<Omit<ExpiringLot, 'expiryDate' | 'daysLeft'> & { expiryDate: number }>(sql`
      select ${id}, ${productId} as productId, ${batchNumber} as batchNumber, ${quantity}, ${expiryDate} as expiryDate,
        name as productName, cost_price as costPrice
      from ${ProductBatchesTable} join ${ProductsTable} on ${ProductsTable.id} = ${productId}
      where ${expiresWithin(asOf, days)}
      order by ${expiryDate}, ${id} limit ${count} offset ${from}`)
    return lots.map(lot => {
      const expiryDate = new Date(lot.expiryDate * 1000)
      return { ...lot, expiryDate, daysLeft: daysBetween(asOf, expiryDate) }
    })
  }

  /** Of all of those, for each urgency that has any. */
  expiringTotals(asOf = new Date()): ExpiringTotal[] {
    const { expiryDate, quantity, productId } = ProductBatchesTable
    const isExpired = sql`${expiryDate} < ${startOfDay(asOf)}`
    const isWithinWeek = sql`${expiryDate} < ${startOfDay(asOf, 8)}`
    return this.db.all(sql`
      select case when ${isExpired} then 'expired' when ${isWithinWeek} then 'thisWeek' else 'later' end as urgency,
        count(*) as count, sum(${quantity} * cost_price) as value
      from ${ProductBatchesTable} join ${ProductsTable} on ${ProductsTable.id} = ${productId}
      where ${expiresWithin(asOf, noticeDays)}
      group by urgency`)
  }

  /** Which products of a cart could only be served out of expired lots. */
  checkExpiredStock(quantities: Map<number, number>): ExpiredStockIssue[] {
    const { id, name, tracksBatches } = ProductsTable
    const products = this.db
      .select({ id, name })
      .from(ProductsTable)
      .where(and(sql`${id} ${amongIds([...quantities.keys()])}`, eq(tracksBatches, true)))
      .all()
    return products.flatMap(product => {
      const summary = this.lotSummary(product.id)
      const requested = quantities.get(product.id) as number
      if (summary.expired <= 0 || requested <= summary.usable + quantityTolerance) return []
      if (requested <= summary.usable + this.sellable.openableUnits(product.id) + quantityTolerance) return []
      return { productId: product.id, productName: product.name, requested, summary }
    })
  }
}

function total(lots: ProductBatch[]): number {
  return lots.reduce((sum, { quantity }) => sum + quantity, 0)
}

/** Sales take nothing out of the lots of a product that no longer follows them: what these say is long past. */
function expiresWithin(asOf: Date, days: number): SQL | undefined {
  const { expiryDate, quantity } = ProductBatchesTable
  const { deletedAt, tracksBatches } = ProductsTable
  return and(gt(quantity, 0), lt(expiryDate, startOfDay(asOf, days + 1)), isNull(deletedAt), eq(tracksBatches, true))
}

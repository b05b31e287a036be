import { eq, sql } from 'drizzle-orm'
import { sum } from '../../common/amounts'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type ProductBatch, ProductBatchesTable, SaleItemBatchesTable, StockMovementsTable } from '../../data/db/tables'
import { type DeliveredLot, LotService } from './LotService'
import { climb, linksAbove } from './packLinks'
import { type StockChange, StockRepository } from './StockRepository'

/** Stands beside what a correction takes off or adds, where the stock had it already. */
export const stockWasRight = 'Stock déjà juste'

/** What counts of the article have found since the delivery. */
interface Counted {
  /** Of the difference, what the stock has already. */
  known: number
  missing?: number
}

type LotTexts = Pick<ProductBatch, 'batchNumber' | 'expiryDate'>

/** The lots of a delivery, which is put right after they have been sold, counted or thrown away. */
export class DeliveredLots {
  private readonly lots: LotService
  private readonly stock: StockRepository

  constructor(private readonly db: AppDatabase) {
    this.lots = new LotService(db)
    this.stock = new StockRepository(db)
  }

  /**
   * Gives them what the delivery has really brought, and the stock the difference, unless it was counted or thrown away
   * since. What was sold stays sold: where these lots lack it now, it was taken out of the others.
   */
  correct(purchaseId: number, lots: DeliveredLot[], change: StockChange, { known, missing = 0 }: Counted): void {
    const { productId } = change
    this.stock.stockBeforeDelivery(productId, change.quantity)
    const excess = Math.max(0, this.quantityInLotsAlone(productId))
    const { entered, added } = this.compare(productId, purchaseId, lots)
    const lost = sum(entered.map(({ lot, right }) => this.lostOfDifference(lot, right.quantity, missing)))
    for (const { lot, right } of entered) this.correctLot(lot, right)
    for (const lot of added) this.lots.addLot({ ...lot, productId, purchaseId })
    const noMoreThan = change.quantity < 0 ? Math.max : Math.min
    // Who counted the shelf has missed what was thrown away as well.
    const isThere = known === 0 ? lost : noMoreThan(change.quantity, known + lost)
    // That is written down too, the larger first: the journal tells of both, and never falls below zero.
    const movements = [change, { ...change, quantity: -isThere, notes: stockWasRight }]
    for (const movement of movements.sort((a, b) => b.quantity - a.quantity))
      if (movement.quantity !== 0) this.stock.adjustStock(movement)
    const tooMany = this.quantityInLotsAlone(productId) - Math.max(0, excess + known)
    if (!this.lots.followsLots(productId)) return
    const [taken] = this.lots.consumeLots(productId, tooMany, false)
    for (const { lot, right } of entered) {
      this.giveBack(lot, right.quantity)
      // It never came: what was sold or opened of it is of another lot.
      if (right.quantity === 0 && taken)
        for (const one of [lot, ...this.unitLotsOf(lot)]) this.renameLot(one, taken.lot)
    }
  }

  /** Those that were entered with what they should have been, and those that were forgotten. */
  private compare(productId: number, purchaseId: number, lots: DeliveredLot[]) {
    const delivered = this.lotsOf(productId, purchaseId)
    // A line that was taken out, and entered anew, is the same lot.
    const added = lots.filter(({ lotId }) => !delivered.some(({ id }) => id === lotId))
    const entered = delivered.map(lot => ({
      lot,
      right: lots.find(({ lotId }) => lotId === lot.id) ?? added.shift() ?? { ...lot, quantity: 0 },
    }))
    return { entered, added }
  }

  /** Whether what these lots lack may be what was thrown away of them: only who was there knows. */
  mayHaveBeenThrownAway(productId: number, purchaseId: number, lots: DeliveredLot[]): boolean {
    return this.compare(productId, purchaseId, lots).entered.some(({ lot, right }) => {
      const lacking = Math.max(0, lot.initialQuantity - right.quantity)
      return Math.min(lacking, this.thrownAway(lot)) > -this.lostOfDifference(lot, right.quantity, 0)
    })
  }

  /** Or given back to whom they came from. */
  wereThrownAway(productId: number, purchaseId: number): boolean {
    return this.lotsOf(productId, purchaseId).some(lot => this.thrownAway(lot) > 0)
  }

  /** What had left the shelf unsold of the difference, when a lot has really brought this much. */
  private lostOfDifference(lot: ProductBatch, brought: number, missing: number): number {
    const gone = Math.max(0, lot.initialQuantity - lot.quantity)
    const thrownAway = this.thrownAway(lot)
    const lost = thrownAway + Math.min(missing, Math.max(0, gone - thrownAway - this.sold(lot)))
    const used = Math.max(0, gone - lost)
    const lostOf = (quantity: number) => Math.min(lost, Math.max(0, quantity - used))
    return lostOf(brought) - lostOf(lot.initialQuantity)
  }

  /** Of a lot that somebody had put right by hand, the same goods were taken off twice: they would be in none. */
  private giveBack(lot: ProductBatch, brought: number): void {
    const takenOff = lot.initialQuantity - brought
    const { quantity } = this.lots.findLot(lot.id)!
    const lacking = brought - this.sold(lot) - quantity
    const given = Math.min(takenOff, lacking, this.lots.untrackedQuantity(lot.productId))
    if (given > 0) this.lots.setLotQuantity(lot, quantity + given)
  }

  private sold({ id }: ProductBatch): number {
    const { quantity } = this.db.get<{ quantity: number }>(sql`
      select total(quantity - returned_quantity) as quantity from ${SaleItemBatchesTable} where batch_id = ${id}`)!
    return quantity
  }

  /** What an earlier correction has taken off is none of the lot any more. */
  private thrownAway(lot: ProductBatch): number {
    const { id, productId } = lot
    const { quantity } = this.db.get<{ quantity: number }>(sql`
      select -total(quantity) as quantity from ${StockMovementsTable}
      where product_id = ${productId} and type in ('expired', 'destruction') and reference = ${`lot:${id}`}`)!
    return Math.min(quantity, Math.max(0, lot.initialQuantity - lot.quantity - this.sold(lot)))
  }

  private lotsOf(productId: number, purchaseId: number): ProductBatch[] {
    return this.lots.lotsOf(productId, true).filter(lot => lot.purchaseId === purchaseId)
  }

  /** What was sold of the lot, or opened, is still of it: under its right number and date. */
  private correctLot(lot: ProductBatch, { quantity, batchNumber, expiryDate = null }: DeliveredLot): void {
    const texts = { batchNumber: trimmedOrNull(batchNumber), expiryDate }
    for (const one of [lot, ...this.unitLotsOf(lot)]) this.renameLot(one, texts)
    this.db.update(ProductBatchesTable, { initialQuantity: quantity }, eq(ProductBatchesTable.id, lot.id))
    this.lots.setLotQuantity(lot, quantity === 0 ? 0 : lot.quantity + quantity - lot.initialQuantity)
  }

  private renameLot({ id }: ProductBatch, { batchNumber, expiryDate }: LotTexts): void {
    this.db.update(ProductBatchesTable, { batchNumber, expiryDate }, eq(ProductBatchesTable.id, id))
    this.db.update(SaleItemBatchesTable, { batchNumber, expiryDate }, eq(SaleItemBatchesTable.batchId, id))
  }

  /** Of the units that came out of its boxes. */
  private unitLotsOf({ productId, purchaseId, batchNumber, expiryDate }: ProductBatch): ProductBatch[] {
    const delivered = this.db
      .select()
      .from(ProductBatchesTable)
      .where(eq(ProductBatchesTable.purchaseId, purchaseId!))
      .all()
      .filter(lot => lot.batchNumber === batchNumber && lot.expiryDate?.getTime() === expiryDate?.getTime())
    const links = linksAbove(
      this.db,
      delivered.map(lot => lot.productId),
    )
    return delivered.filter(lot => climb(lot.productId, links).some(({ parentId }) => parentId === productId))
  }

  /** What the lots hold and the stock doesn't, such as what a count found missing. */
  private quantityInLotsAlone(productId: number): number {
    const inLots = sum(this.lots.lotsOf(productId).map(({ quantity }) => quantity))
    return inLots - Math.max(0, this.stock.stockQuantityOf(productId))
  }
}

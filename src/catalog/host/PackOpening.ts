/*
 * Turns boxes in stock into the units sold out of them, by hand with openPack and closePack or as
 * a sale needs it with openBoxesForSale. checkPackStock works out on a map in memory what a cart
 * would need and writes nothing. Both the check and the sale climb from a unit to its box and on
 * to larger boxes, since a box can itself be the unit of another. Stock quantities and lot
 * quantities are written separately, so a change to one has to be matched in the other.
 */
import { formatQuantity, plural } from '../../common/format'
import { divisionDust } from '../../common/quantities'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { Refused } from '../../link/Refused'
import { LotService } from '../../stock/host/LotService'
import { linksAbove, orderByPackDepth, type PackLink } from '../../stock/host/packLinks'
import { SellableStock } from '../../stock/host/SellableStock'
import { StockRepository } from '../../stock/host/StockRepository'
import { MedicineRepository } from './MedicineRepository'
import { PackService } from './PackService'
import { ProductRepository } from './ProductRepository'

/** What a box held of a lot, and the lot of its units that this went to. */
export interface OpenedLot {
  lotId: number
  unitLotId: number
  /**
   * In boxes, not units: 1 taken at a factor of 10 stands for 10 units in the unit lot.
   */
  taken: number
}

const unitsAreSold = 'Des unités de cette boîte ont déjà été vendues.'

/** Opens boxes into the units that are sold out of them, and tells what that can cover. */
export class PackOpening {
  private readonly products: ProductRepository
  private readonly medicines: MedicineRepository
  private readonly packs: PackService
  private readonly stock: StockRepository
  private readonly sellable: SellableStock
  private readonly lots: LotService

  constructor(private readonly db: AppDatabase) {
    this.products = new ProductRepository(db)
    this.medicines = new MedicineRepository(db)
    this.packs = new PackService(db)
    this.stock = new StockRepository(db)
    this.sellable = new SellableStock(db)
    this.lots = new LotService(db)
  }

  /** What a cart asks of sale units beyond what the rest of it leaves, boxes included: one sentence for each. */
  checkPackStock(quantities: Map<number, number>): string[] {
    const links = linksAbove(this.db, [...quantities.keys()])
    if (links.size === 0) return []
    // What the cart has not yet claimed of each product, read from the stock on first use. It goes
    // below zero for a box that is sold beyond its stock.
    const left = new Map<number, number>()
    const leftOf = (id: number) => left.get(id) ?? this.supplyOf(id)

    // Serves a quantity from what is left, then by opening boxes, climbing as far as needed. With
    // 2 units left, 15 asked and 10 per box, 13 are lacking, so 2 boxes are taken and 7 units
    // stay. Each level is written only once the level above has succeeded, so a failed attempt
    // leaves the map as it was.
    const take = (id: number, quantity: number): boolean => {
      const available = leftOf(id)
      const link = links.get(id)
      if (quantity <= available) {
        left.set(id, available - quantity)
        return true
      }
      if (!link || !this.products.findLiveProduct(link.parentId)) return false
      const boxes = boxesFor(quantity - available, link.factor)
      if (!take(link.parentId, boxes)) return false
      left.set(id, available + boxes * link.factor - quantity)
      return true
    }

    const leftWithBoxes = (id: number): number => {
      const link = links.get(id)
      const boxes = link && this.products.findLiveProduct(link.parentId) ? leftWithBoxes(link.parentId) : 0
      // An oversold box counts as zero rather than reducing the units, and part of a box can't be
      // opened, hence the floor.
      return Math.max(0, leftOf(id)) + Math.floor(boxes) * (link?.factor ?? 1)
    }

    // Boxes come before their units, so those sold whole are set aside first. Of 3 boxes with 2
    // sold whole, one is left to open: 15 units at 10 per box are then refused, with 10 reported
    // as left.
    return orderByPackDepth([...quantities.keys()], links).flatMap(id => {
      const quantity = quantities.get(id) as number
      if (take(id, quantity)) return []
      if (links.has(id)) return this.shortage(id, leftWithBoxes(id), quantity)
      // The cart takes it all the same: what it lacks is no longer there to be opened.
      left.set(id, leftOf(id) - quantity)
      return []
    })
  }

  /** What isn't counted never runs out. */
  private supplyOf(productId: number): number {
    // A product that isn't found counts as followed, so it doesn't get an endless supply.
    const isCounted = this.products.findLiveProduct(productId)?.trackStock !== false
    return isCounted ? this.sellable.sellableQuantity(productId) : Number.POSITIVE_INFINITY
  }

  private shortage(productId: number, available: number, quantity: number): string {
    const name = this.products.findLiveProduct(productId)?.name ?? 'Article'
    return `« ${name} » : il en reste ${formatQuantity(available)} à vendre, boîtes comprises, pour ${formatQuantity(quantity)} au panier.`
  }

  /** Opens boxes: they leave the stock, their units enter it, and their lots go along. */
  openPack(pack: PackLink, count: number, userId: number, reference?: string): OpenedLot[] {
    if (count <= 0) return []
    const { parentId, productId, factor } = pack
    const parent = this.products.findLiveProduct(parentId)
    const unit = this.products.findLiveProduct(productId)
    if (!parent || !unit) throw new Refused('Article introuvable.')
    this.packs.refuseNarcotic(parentId)
    // A box whose stock isn't followed passes for any count; its units still enter the stock
    // below, but nothing is taken from the box.
    if (count > this.supplyOf(parentId)) {
      throw new Refused(`Il ne reste pas assez de « ${parent.name} ».`)
    }
    const origin = `${count} × ${parent.name} ouvert${plural(count)} (${factor} par conditionnement)`
    const movement = { userId, reference }
    if (parent.trackStock) {
      this.stock.removeStock({
        ...movement,
        productId: parentId,
        type: 'split_out',
        quantity: count,
        notes: `Ouvert pour ${unit.name}`,
      })
    }
    this.stock.emptyLotsWithoutStock(productId)
    this.stock.adjustStock({ ...movement, productId, type: 'split_in', quantity: count * factor, notes: origin })
    // Without batches the list is empty, and closePack then puts back quantities alone.
    const openedLots = parent.tracksBatches ? this.moveLots(pack, count) : []
    this.packs.syncPackChildren(parentId)
    return openedLots
  }

  /**
   * Takes the boxes out of their lots and puts the units in a lot of the same batch and expiry,
   * adding one if there is none. A unit lot of 4 that receives one box of 10 ends at 14.
   */
  private moveLots({ parentId, productId, factor }: PackLink, count: number): OpenedLot[] {
    return this.lots.consumeLots(parentId, count, false).map(({ lot, taken }) => {
      const { batchNumber, expiryDate, purchaseId } = lot
      // Looked up again for each box lot, so that two of them with the same batch and expiry end
      // in one unit lot. Dates are compared by time because two Date objects are never equal by
      // reference; two missing dates match.
      const known = this.lots
        .lotsOf(productId, true)
        .find(own => own.batchNumber === batchNumber && own.expiryDate?.getTime() === expiryDate?.getTime())
      if (known) this.lots.setLotQuantity(known, known.quantity + taken * factor)
      const unitLotId =
        known?.id ?? this.lots.addLot({ productId, batchNumber, expiryDate, purchaseId, quantity: taken * factor })
      return { lotId: lot.id, unitLotId, taken }
    })
  }

  /** Takes back the opening of one box, as long as all its units are there. */
  closePack({ parentId, productId, factor }: PackLink, openedLots: OpenedLot[], userId: number): void {
    const parent = this.products.findLiveProduct(parentId)
    if (!parent) throw new Refused('Article introuvable.')
    // Closing is for one box, so a box of 10 needs at least 10 units in stock.
    if (this.stock.stockQuantityOf(productId) < factor) throw new Refused(unitsAreSold)
    for (const { lotId, unitLotId, taken } of openedLots) {
      const [lot, unitLot] = [lotId, unitLotId].map(id => this.lots.findLot(id))
      // The unit lot may also hold units from elsewhere; it only has to contain as many as the box
      // brought.
      if (!lot || !unitLot || unitLot.quantity < taken * factor) throw new Refused(unitsAreSold)
      this.lots.setLotQuantity(unitLot, unitLot.quantity - taken * factor)
      this.lots.setLotQuantity(lot, lot.quantity + taken)
    }
    const movement = { userId, notes: 'Ouverture annulée' }
    // Uses the movement types of the opening with the signs reversed, so that the two cancel out
    // in the sums for each type.
    this.stock.adjustStock({ ...movement, productId, type: 'split_in', quantity: -factor })
    if (parent.trackStock) this.stock.adjustStock({ ...movement, productId: parentId, type: 'split_out', quantity: 1 })
  }

  /**
   * Opens the boxes that a sale needs for its units, inside the sale's transaction. What no box can cover
   * is sold all the same: the goods are on the counter.
   */
  openBoxesForSale(quantities: Map<number, number>, reference: string, userId: number): void {
    const links = linksAbove(this.db, [...quantities.keys()])
    if (links.size === 0) return
    // A copy, because the demand for boxes is raised for a while below and the caller's quantities
    // must not change.
    const demand = new Map(quantities)
    const demandOf = (id: number) => demand.get(id) ?? 0

    // Opens what one product lacks, larger boxes first. For 12 tablets, with 10 to a strip, 3
    // strips to a box and one box in stock: 2 strips are needed, so the box is opened into 3
    // strips, 2 of those into 20 tablets, and 1 strip stays.
    const openFor = (id: number): void => {
      const link = links.get(id)
      const need = link ? demandOf(id) - this.supplyOf(id) : 0
      if (!link || need <= 0 || !this.products.findLiveProduct(id)) return
      const { parentId, factor } = link
      const boxes = boxesFor(need, factor)
      const soldWhole = demandOf(parentId)
      // The box's own turn has to cover both those sold whole and those about to be opened. The
      // demand is put back afterwards, or the boxes to open would count as sold as well.
      demand.set(parentId, soldWhole + boxes)
      openFor(parentId)
      demand.set(parentId, soldWhole)
      // Boxes sold whole are held back. With 3 in stock, 2 sold whole and 25 units asked at 10 per
      // box, 3 would be needed but only 1 is opened.
      const opened = Math.min(boxes, Math.floor(this.supplyOf(parentId) - soldWhole))
      // openPack refuses a narcotic by throwing, which would stop the sale; here the box simply
      // stays closed.
      if (opened > 0 && !this.medicines.isNarcotic(parentId)) this.openPack(link, opened, userId, reference)
    }
    for (const id of orderByPackDepth([...quantities.keys()], links)) openFor(id)
  }
}

/**
 * Rounds up to whole boxes: 12 units at 10 per box need 2. The dust is taken off first so that a
 * quotient a hair above a whole number, from floating point division, doesn't cost one box more.
 */
function boxesFor(units: number, factor: number): number {
  return Math.ceil(units / factor - divisionDust)
}

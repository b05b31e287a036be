import { and, asc, eq, isNull, sql } from 'drizzle-orm'
import { Refused } from '../../app/Refused'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Product, type ProductPack, ProductPacksTable, ProductsTable, UnitsTable } from '../../data/db/tables'
import { LotService } from '../../stock/host/LotService'
import { SellableStock } from '../../stock/host/SellableStock'
import { StockRepository } from '../../stock/host/StockRepository'
import { formatQuantity } from '../../ui/format'
import { firstFree } from '../firstFree'
import { normalizeScanCode } from '../normalizeScanCode'
import { longestName, longestSku } from '../ProductDraft'
import { unitShare } from '../unitShare'
import { MedicineRepository } from './MedicineRepository'
import { ProductRepository } from './ProductRepository'

export interface SaleUnitInfo {
  pack: ProductPack
  product: Product
  price: number
  /** What can be sold without opening a box. */
  sellable: number
  /** The same, with what the boxes hold. */
  available: number
}

export interface NewSaleUnit {
  parentId: number
  label: string
  factor: number
  price: number
  barcode: string
}

type PackLink = Pick<ProductPack, 'id' | 'parentId' | 'productId' | 'factor'>

/** Roots and depths are looked for through at most this many links. */
const mostLinksClimbed = 5

/**
 * Articles sold by the box and by smaller units. Each unit is a product of its own; its stock comes from opening boxes,
 * and the lots follow.
 */
export class PackService {
  private readonly products: ProductRepository
  private readonly medicines: MedicineRepository
  private readonly stock: StockRepository
  private readonly sellable: SellableStock
  private readonly lots: LotService

  constructor(private readonly db: AppDatabase) {
    this.products = new ProductRepository(db)
    this.medicines = new MedicineRepository(db)
    this.stock = new StockRepository(db)
    this.sellable = new SellableStock(db)
    this.lots = new LotService(db)
  }

  listPacks(): ProductPack[] {
    return this.db.select().from(ProductPacksTable).all()
  }

  findPack(id: number): ProductPack | undefined {
    return this.db.select().from(ProductPacksTable).where(eq(ProductPacksTable.id, id)).get()
  }

  /** The link to the box that the product comes out of. */
  packOf(productId: number): ProductPack | undefined {
    return this.db.select().from(ProductPacksTable).where(eq(ProductPacksTable.productId, productId)).get()
  }

  /** The units that come out of the product, the largest first: those that a box holds fewest of. */
  packsOfProduct(productId: number): ProductPack[] {
    return this.unitsOf(productId).map(({ pack }) => pack)
  }

  saleUnitsOf(productId: number): SaleUnitInfo[] {
    return this.unitsOf(productId).flatMap(({ pack, product }) => {
      const sellable = this.sellable.sellableQuantity(product.id)
      const available = sellable + this.sellable.openableUnits(product.id)
      const price = this.products.retailPriceOf(product.id) ?? 0
      return [{ pack, product, price, sellable, available }, ...this.saleUnitsOf(product.id)]
    })
  }

  /** Without the units that have been deleted: their link stays, and must stand in nobody's way. */
  private unitsOf(productId: number): { pack: ProductPack; product: Product }[] {
    return this.db
      .select({ pack: ProductPacksTable, product: ProductsTable })
      .from(ProductPacksTable)
      .innerJoin(ProductsTable, eq(ProductsTable.id, ProductPacksTable.productId))
      .where(and(eq(ProductPacksTable.parentId, productId), isNull(ProductsTable.deletedAt)))
      .orderBy(asc(ProductPacksTable.factor), asc(ProductPacksTable.id))
      .all()
  }

  /** The box that everything above the product comes out of; the product itself when that is none. */
  rootProduct(productId: number): Product | undefined {
    const [, rootId] = this.climb(productId, this.linksAbove([productId]))
    return this.products.findLiveProduct(rootId)
  }

  /** Boxes first, then what comes out of them. */
  orderByPackDepth(productIds: number[], links = this.linksAbove(productIds)): number[] {
    const depths = new Map(productIds.map(id => [id, this.climb(id, links)[0]]))
    return [...productIds].sort((a, b) => (depths.get(a) as number) - (depths.get(b) as number))
  }

  private climb(productId: number, links: Map<number, PackLink>): [depth: number, topId: number] {
    let [depth, topId] = [0, productId]
    for (let link = links.get(topId); link && depth < mostLinksClimbed; link = links.get(topId)) {
      topId = link.parentId
      depth++
    }
    return [depth, topId]
  }

  /** The links of these products and of all that they come out of, by product. */
  private linksAbove(productIds: number[]): Map<number, PackLink> {
    if (productIds.length === 0) return new Map()
    const links = this.db.all<PackLink>(sql`
      with recursive links as (
        select id, parent_id, product_id, factor from ${ProductPacksTable} where product_id in ${productIds}
        union
        select above.id, above.parent_id, above.product_id, above.factor
        from ${ProductPacksTable} above join links on above.product_id = links.parent_id
      )
      select id, parent_id as parentId, product_id as productId, factor from links`)
    return new Map(links.map(link => [link.productId, link]))
  }

  /** What a cart asks of sale units beyond what there is, boxes included: one sentence for each. */
  checkPackStock(quantities: Map<number, number>): string[] {
    const links = this.linksAbove([...quantities.keys()])
    if (links.size === 0) return []
    const left = new Map<number, number>()
    const leftOf = (id: number) => left.get(id) ?? this.sellable.sellableQuantity(id)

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

    return this.orderByPackDepth([...quantities.keys()], links).flatMap(id => {
      const quantity = quantities.get(id) as number
      if (take(id, quantity)) return []
      if (links.has(id)) return this.shortage(id, quantity)
      // The cart takes it all the same: what it lacks is no longer there to be opened.
      left.set(id, leftOf(id) - quantity)
      return []
    })
  }

  private shortage(productId: number, quantity: number): string {
    const name = this.products.findLiveProduct(productId)?.name ?? 'Article'
    const available = this.sellable.sellableQuantity(productId) + this.sellable.openableUnits(productId)
    return `« ${name} » : il en reste ${formatQuantity(available)} à vendre, boîtes comprises, pour ${formatQuantity(quantity)} au panier.`
  }

  /** Opens boxes: they leave the stock, their units enter it, and their lots go along. */
  openPack(pack: PackLink, count: number, userId: number, reference?: string): void {
    if (count <= 0) return
    this.db.transaction(() => {
      const { parentId, productId, factor } = pack
      const parent = this.products.findLiveProduct(parentId)
      const unit = this.products.findLiveProduct(productId)
      if (!parent || !unit) throw new Refused('Article introuvable.')
      this.refuseNarcotic(parentId)
      if (count > this.sellable.sellableQuantity(parentId)) {
        throw new Refused(`Il ne reste pas assez de « ${parent.name} ».`)
      }
      const origin = `${count} × ${parent.name} ouvert${count > 1 ? 's' : ''} (${factor} par conditionnement)`
      const movement = { userId, reference }
      this.stock.removeStock({
        ...movement,
        productId: parentId,
        type: 'split_out',
        quantity: count,
        notes: `Ouvert pour ${unit.name}`,
      })
      this.stock.adjustStock({ ...movement, productId, type: 'split_in', quantity: count * factor, notes: origin })
      if (parent.tracksBatches) this.moveLots(pack, count)
      this.syncPackChildren(parentId)
    })
  }

  private moveLots({ parentId, productId, factor }: PackLink, count: number): void {
    for (const { lot, taken } of this.lots.consumeLots(parentId, count, false)) {
      const { batchNumber, expiryDate, purchaseId } = lot
      const known = this.lots
        .lotsOf(productId, true)
        .find(own => own.batchNumber === batchNumber && own.expiryDate?.getTime() === expiryDate?.getTime())
      if (known) this.lots.setLotQuantity(known, known.quantity + taken * factor)
      else this.lots.addLot({ productId, batchNumber, expiryDate, purchaseId, quantity: taken * factor })
    }
  }

  /**
   * Opens the boxes that a sale needs for its units, inside the sale's transaction. What no box can cover
   * is sold all the same: the goods are on the counter.
   */
  openBoxesForSale(quantities: Map<number, number>, reference: string, userId: number): void {
    const links = this.linksAbove([...quantities.keys()])
    if (links.size === 0) return
    const demand = new Map(quantities)
    const demandOf = (id: number) => demand.get(id) ?? 0

    const openFor = (id: number): void => {
      const link = links.get(id)
      const need = link ? demandOf(id) - this.sellable.sellableQuantity(id) : 0
      if (!link || need <= 0 || !this.products.findLiveProduct(id)) return
      const { parentId, factor } = link
      const boxes = boxesFor(need, factor)
      const soldWhole = demandOf(parentId)
      demand.set(parentId, soldWhole + boxes)
      openFor(parentId)
      demand.set(parentId, soldWhole)
      const opened = Math.min(boxes, Math.floor(this.sellable.sellableQuantity(parentId) - soldWhole))
      if (opened > 0 && !this.isNarcotic(parentId)) this.openPack(link, opened, userId, reference)
    }
    for (const id of this.orderByPackDepth([...quantities.keys()], links)) openFor(id)
  }

  /** A unit follows its box in all but name, codes, price and stock. */
  syncPackChildren(parentId: number): void {
    const parent = this.products.findLiveProduct(parentId)
    if (!parent) return
    const { categoryId, taxRateId, tracksBatches, costPrice } = parent
    const medicine = this.medicines.medicineOf(parentId)
    for (const { productId, factor } of this.packsOfProduct(parentId)) {
      this.products.updateProduct(productId, {
        categoryId,
        taxRateId,
        tracksBatches,
        costPrice: unitShare(costPrice, factor),
      })
      if (medicine) this.medicines.copyMedicine(medicine, productId, factor)
      else this.medicines.deleteForProduct(productId)
      this.syncPackChildren(productId)
    }
  }

  createSaleUnit({ parentId, factor, price, ...texts }: NewSaleUnit): number {
    const label = texts.label.trim()
    const barcode = normalizeScanCode(texts.barcode) || null
    return this.db.transaction(() => {
      if (!label) throw new Refused("Indiquez l'unité vendue.")
      refuseFactor(factor)
      refusePrice(price)
      const parent = this.products.findLiveProduct(parentId)
      if (!parent) throw new Refused('Article introuvable.')
      if (!parent.trackStock) throw new Refused("Le stock de cet article n'est pas suivi.")
      this.refuseNarcotic(parentId)
      if (this.packsOfProduct(parentId).some(pack => pack.label.toLowerCase() === label.toLowerCase())) {
        throw new Refused(`« ${label} » existe déjà pour cet article.`)
      }
      if (barcode && this.products.findByBarcode(barcode)) throw new Refused('Ce code-barres est déjà utilisé.')

      const productId = this.products.insertProduct({
        name: unitName(this.rootProduct(parentId) ?? parent, label),
        sku: firstFree(`${parent.sku}-D${factor}`, longestSku, sku => this.products.findBySku(sku) !== undefined),
        barcode,
        unitId: this.countedUnitId(),
        lowStockThreshold: 0,
      })
      this.products.setPrice(productId, 1, price)
      this.db.insert(ProductPacksTable, { parentId, productId, label, factor })
      this.syncPackChildren(parentId)
      return productId
    })
  }

  private countedUnitId(): number | null {
    const { id, allowDecimals } = UnitsTable
    return this.db.select({ id }).from(UnitsTable).where(eq(allowDecimals, false)).limit(1).get()?.id ?? null
  }

  /** A price left out stays as it is. */
  updateSaleUnit(packId: number, factor: number, price?: number): void {
    this.db.transaction(() => {
      const { productId, parentId, factor: oldFactor } = this.existingPack(packId)
      if (price !== undefined) refusePrice(price)
      refuseFactor(factor)
      if (factor !== oldFactor && this.sellable.sellableQuantity(productId) > 0) {
        throw new Refused("Vendez d'abord les unités en stock avant de changer le nombre d'unités.")
      }
      if (price !== undefined) this.products.setPrice(productId, 1, price)
      this.db.update(ProductPacksTable, { factor }, eq(ProductPacksTable.id, packId))
      this.syncPackChildren(parentId)
    })
  }

  removeSaleUnit(packId: number): void {
    this.db.transaction(() => {
      const { productId } = this.existingPack(packId)
      if (this.stock.stockQuantityOf(productId) > 0) {
        throw new Refused('Il reste des unités en stock : vendez-les ou corrigez leur stock.')
      }
      if (this.packsOfProduct(productId).length > 0) throw new Refused("Retirez d'abord les unités plus petites.")
      this.products.deleteProduct(productId)
      this.db.delete(ProductPacksTable, eq(ProductPacksTable.id, packId))
    })
  }

  private existingPack(id: number): ProductPack {
    const pack = this.findPack(id)
    if (!pack) throw new Refused('Cette unité n’existe plus.')
    return pack
  }

  private isNarcotic(productId: number): boolean {
    return this.medicines.medicineOf(productId)?.prescriptionList === 'narcotic'
  }

  private refuseNarcotic(productId: number): void {
    if (this.isNarcotic(productId)) throw new Refused("Un stupéfiant ne se vend pas à l'unité ici.")
  }
}

function boxesFor(units: number, factor: number): number {
  return Math.ceil(units / factor - 0.000000001)
}

function unitName(root: Product, label: string): string {
  const ending = ` · ${label}`
  return (root.name.slice(0, Math.max(0, longestName - ending.length)) + ending).slice(0, longestName)
}

function refuseFactor(factor: number): void {
  if (!(factor >= 2)) throw new Refused('Il faut au moins 2 unités par conditionnement.')
}

function refusePrice(price: number): void {
  if (!(price > 0)) throw new Refused('Indiquez le prix de vente.')
}

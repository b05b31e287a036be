/*
 * Keeps the links between a box and the smaller units sold out of it. A link joins two product
 * rows and says how many of the one come out of the other; a unit can in turn have units, so most
 * walks here recurse through `packsOfProduct`. Creating or changing a unit runs all its refusals
 * first, then writes, and ends by letting `syncPackChildren` carry the box's values down.
 */
import { and, asc, eq, sql } from 'drizzle-orm'
import { firstFree } from '../../common/firstFree'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import { type Product, type ProductPack, ProductPacksTable, ProductsTable, UnitsTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { climb, linksAbove } from '../../stock/host/packLinks'
import { RequestedArticles } from '../../stock/host/RequestedArticles'
import { SellableStock } from '../../stock/host/SellableStock'
import { StockRepository } from '../../stock/host/StockRepository'
import { normalizeScanCode } from '../normalizeScanCode'
import { longestName, longestSku } from '../ProductDraft'
import { unitShare } from '../unitShare'
import { MedicineRepository } from './MedicineRepository'
import { ProductRepository } from './ProductRepository'

export interface SaleUnitInfo {
  pack: ProductPack
  product: Omit<Product, 'costPrice'>
  price: number
  /** What can be sold without opening a box. */
  sellable: number
  /** The same, with what the boxes hold. */
  available: number
}

export interface NewSaleUnit {
  parentId: number
  label: string
  /**
   * How many come out of one parent, not out of the topmost box. With 2, a parent that costs 50
   * gives units that cost 25.
   */
  factor: number
  price: number
  barcode: string
}

/** Articles sold by the box and by smaller units. Each unit is a product of its own, which follows its box. */
export class PackService {
  private readonly products: ProductRepository
  private readonly medicines: MedicineRepository
  private readonly stock: StockRepository
  private readonly sellable: SellableStock
  private readonly requested: RequestedArticles

  constructor(private readonly db: AppDatabase) {
    this.products = new ProductRepository(db)
    this.medicines = new MedicineRepository(db)
    this.stock = new StockRepository(db)
    this.sellable = new SellableStock(db)
    this.requested = new RequestedArticles(db, this.products)
  }

  findPack(id: number): ProductPack | undefined {
    return this.db.select().from(ProductPacksTable).where(eq(ProductPacksTable.id, id)).get()
  }

  /** The link to the box that the product comes out of. */
  packOf(productId: number): ProductPack | undefined {
    return this.db.select().from(ProductPacksTable).where(eq(ProductPacksTable.productId, productId)).get()
  }

  /**
   * The units that come out of the product, the largest first: those that a box holds fewest of. Without those that
   * have been deleted: their link stays, and must stand in nobody's way.
   */
  packsOfProduct(productId: number): ProductPack[] {
    // The link outlives a deleted product, so the product row itself is asked. The bare
    // `deleted_at` belongs to the products table of the inner select.
    const { parentId, factor, id } = ProductPacksTable
    const isLive = sql`exists (
      select 1 from ${ProductsTable} where ${ProductsTable.id} = ${ProductPacksTable.productId} and deleted_at is null
    )`
    return this.db
      .select()
      .from(ProductPacksTable)
      .where(and(eq(parentId, productId), isLive))
      .orderBy(asc(factor), asc(id))
      .all()
  }

  /** These and all that comes out of them. */
  withUnits(productIds: number[]): number[] {
    // Goes down one level per call and ends at a level without live units. This needs links
    // without loops, which holds because `createSaleUnit` only ever links a product it has just
    // inserted.
    const units = productIds.flatMap(id => this.packsOfProduct(id)).map(({ productId }) => productId)
    // The set keeps a product once when both a box and its unit are given. With 2 under 1 and 3
    // under 2, [1, 2] gives [1, 2, 3].
    return [...new Set([...productIds, ...(units.length > 0 ? this.withUnits(units) : [])])]
  }

  /**
   * Depth first: each unit is followed by its own smaller units before the next unit of the same
   * box.
   */
  saleUnitsOf(productId: number): SaleUnitInfo[] {
    return this.packsOfProduct(productId).flatMap(pack => {
      // The row is sure to exist, since `packsOfProduct` only returns links with a live product.
      // The cost price is taken out here so that it doesn't travel with the answer.
      const { costPrice, ...product } = this.products.productRowById(pack.productId)!
      const sellable = this.sellable.sellableQuantity(product.id)
      const available = sellable + this.sellable.openableUnits(product.id)
      // A unit without a written retail price shows as 0.
      const price = this.products.retailPriceOf(product.id) ?? 0
      return [{ pack, product, price, sellable, available }, ...this.saleUnitsOf(product.id)]
    })
  }

  /** The box that everything above the product comes out of; the product itself when that is none. */
  rootProduct(productId: number): Product | undefined {
    // The last link is the topmost one. Without links the product is its own root; a root that has
    // been deleted gives undefined.
    const links = climb(productId, linksAbove(this.db, [productId]))
    return this.products.findLiveProduct(links.at(-1)?.parentId ?? productId)
  }

  /**
   * Those of the given products that have at least one link below them. Unlike `packsOfProduct`,
   * this counts links to deleted units too.
   */
  boxesAmong(productIds: number[]): number[] {
    const { parentId } = ProductPacksTable
    const packs = this.db.all<{ parentId: number }>(sql`
      select distinct parent_id as parentId from ${ProductPacksTable} where ${parentId} ${amongIds(productIds)}`)
    return packs.map(pack => pack.parentId)
  }

  /** A unit follows its box in all but name, codes, price and stock. */
  syncPackChildren(parentId: number): void {
    const parent = this.products.findLiveProduct(parentId)
    if (!parent) return
    const { categoryId, taxRateId, tracksBatches, costPrice } = parent
    const medicine = this.medicines.medicineOf(parentId)
    // Only the direct units are written at this level, each with its share by its own factor.
    for (const { productId, factor } of this.packsOfProduct(parentId)) {
      this.products.updateProduct(productId, {
        categoryId,
        taxRateId,
        tracksBatches,
        costPrice: unitShare(costPrice, factor),
      })
      // The medicine is mirrored both ways: copied when the box has one, removed from the unit
      // when the box has none.
      if (medicine) this.medicines.copyMedicine(medicine, productId, factor)
      else this.medicines.deleteForProduct(productId)
      // Must come after the update above: the next level reads this unit's new cost price from the
      // database and divides that. A box at 50 with factor 2 gives 25, and a factor of 5 below it
      // then gives 5.
      this.syncPackChildren(productId)
    }
  }

  /**
   * Answers the id of the new product, not that of its link. Every refusal comes before the first
   * write, so a refused unit leaves no rows behind.
   */
  createSaleUnit({ parentId, factor, price, ...texts }: NewSaleUnit): number {
    const label = texts.label.trim()
    // An empty code becomes null, which skips the search for a duplicate below.
    const barcode = normalizeScanCode(texts.barcode) || null
    if (!label) throw new Refused("Indiquez l'unité vendue.")
    refuseFactor(factor)
    refusePrice(price)
    const parent = this.products.findLiveProduct(parentId)
    if (!parent) throw new Refused('Article introuvable.')
    if (!parent.trackStock) throw new Refused("Le stock de cet article n'est pas suivi.")
    this.refuseNarcotic(parentId)
    // Labels are compared without regard to case, among live units of this parent alone. The label
    // of a deleted unit can be used again.
    if (this.packsOfProduct(parentId).some(pack => pack.label.toLowerCase() === label.toLowerCase())) {
      throw new Refused(`« ${label} » existe déjà pour cet article.`)
    }
    if (barcode && this.products.findByBarcode(barcode)) throw new Refused('Ce code-barres est déjà utilisé.')

    // The name starts from the topmost box, so a unit of a unit doesn't collect every label on the
    // way. The SKU of a unit of 2 from `DOL` starts as `DOL-D2`; deleted products count as taken,
    // because `findBySku` finds them. Category, tax rate and cost price are still missing here and
    // arrive with the sync.
    const productId = this.products.insertProduct({
      name: unitName(this.rootProduct(parentId) ?? parent, label),
      sku: firstFree(`${parent.sku}-D${factor}`, longestSku, sku => this.products.findBySku(sku) !== undefined),
      barcode,
      unitId: this.countedUnitId(),
      lowStockThreshold: 0,
    })
    // Price type 1 is the one that `retailPriceOf` reads.
    this.products.setPrice(productId, 1, price)
    // The link has to stand before the sync, which finds the units of a box through it.
    this.db.insert(ProductPacksTable, { parentId, productId, label, factor })
    this.syncPackChildren(parentId)
    this.requested.recogniseIn(productId)
    return productId
  }

  /**
   * Any unit of measure that allows no decimals will do; null when there is none.
   */
  private countedUnitId(): number | null {
    const { id, allowDecimals } = UnitsTable
    return this.db.select({ id }).from(UnitsTable).where(eq(allowDecimals, false)).limit(1).get()?.id ?? null
  }

  /** A price left out stays as it is. */
  updateSaleUnit(packId: number, factor: number, price?: number): void {
    const { productId, parentId, factor: oldFactor } = this.existingPack(packId)
    if (price !== undefined) refusePrice(price)
    refuseFactor(factor)
    // Loose units were counted as shares of a box by the old factor: 7 units are 7/10 of a box of
    // 10, but only 7/20 of a box of 20. A change of price alone passes, since the factor is then
    // the same.
    if (factor !== oldFactor && this.sellable.sellableQuantity(productId) > 0) {
      throw new Refused("Vendez d'abord les unités en stock avant de changer le nombre d'unités.")
    }
    if (price !== undefined) this.products.setPrice(productId, 1, price)
    this.db.update(ProductPacksTable, { factor }, eq(ProductPacksTable.id, packId))
    // Starts from the parent, because the unit's cost price is derived from the parent's cost and
    // the new factor.
    this.syncPackChildren(parentId)
  }

  removeSaleUnit(packId: number): void {
    const { productId } = this.existingPack(packId)
    if (this.stock.stockQuantityOf(productId) > 0) {
      throw new Refused('Il reste des unités en stock : vendez-les ou corrigez leur stock.')
    }
    // Smaller units would otherwise stay linked to a parent that is gone.
    if (this.packsOfProduct(productId).length > 0) throw new Refused("Retirez d'abord les unités plus petites.")
    this.products.deleteProduct(productId)
    this.db.delete(ProductPacksTable, eq(ProductPacksTable.id, packId))
  }

  /**
   * Finding the link is not enough, as it can remain after its product was deleted.
   */
  private existingPack(id: number): ProductPack {
    const pack = this.findPack(id)
    if (!pack || !this.products.findLiveProduct(pack.productId)) throw new Refused("Cette unité n'existe plus.")
    return pack
  }

  refuseNarcotic(productId: number): void {
    if (this.medicines.isNarcotic(productId)) throw new Refused("Un stupéfiant ne se vend pas à l'unité ici.")
  }
}

function unitName(root: Product, label: string): string {
  // The label stays whole and the root's name gives way. If `longestName` is 200, ` · Plaquette`
  // takes 12 characters and leaves 188 for the name. `Math.max` prevents a negative end, which
  // `slice` would count from the back; the outer cut only matters when the ending alone is too
  // long.
  const ending = ` · ${label}`
  return (root.name.slice(0, Math.max(0, longestName - ending.length)) + ending).slice(0, longestName)
}

function refuseFactor(factor: number): void {
  // Written as a negation so that NaN is refused too: `factor < 2` would let it through.
  if (!(factor >= 2)) throw new Refused('Il faut au moins 2 unités par conditionnement.')
}

function refusePrice(price: number): void {
  // The negated form catches NaN here as well.
  if (!(price > 0)) throw new Refused('Indiquez le prix de vente.')
}

/*
 * Turns the draft of a product form into rows for the product, its prices, medicine, stock and
 * photo. `save` checks the draft and stores the photo, then `write` compares the draft with what
 * `edited` read beforehand and writes the parts in a fixed order. Changes to a box are passed on
 * to the units sold out of it through `PackService`, and deletion takes the same units along.
 */
import { sql } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { trimmedOrNull } from '../../common/trimmedOrNull'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { amongIds } from '../../data/db/amongIds'
import {
  type Medicine,
  type Product,
  ProductsTable,
  StockTable,
  SupplierOrderItemsTable,
  SupplierOrdersTable,
} from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { refuseNegative } from '../../link/refuseNegative'
import { RequestedArticles } from '../../stock/host/RequestedArticles'
import { StockRepository } from '../../stock/host/StockRepository'
import { normalizeScanCode } from '../normalizeScanCode'
import { type MedicineDraft, type ProductDraft, productFaults } from '../ProductDraft'
import { CategoryRepository } from './CategoryRepository'
import { MedicineRepository } from './MedicineRepository'
import { PackService } from './PackService'
import type { ProductPhotos } from './ProductPhotos'
import { ProductRepository } from './ProductRepository'
import { ProductReviewService } from './ProductReviewService'

export interface EditedProduct {
  product: Product
  /**
   * A price type without a written price is absent, not 0.
   */
  prices: { priceTypeId: number; price: number }[]
  stockQuantity: number
  medicine: Medicine | null
  isUnderReview: boolean
}

export interface StillExpected {
  name: string
  stock: number
  /**
   * Pieces still to come from orders that are draft, sent or partial.
   */
  ordered: number
}

/** Creating, editing and deleting products. */
export class ProductCalls {
  private readonly products: ProductRepository
  private readonly categories: CategoryRepository
  private readonly medicines: MedicineRepository
  private readonly packs: PackService
  private readonly reviews: ProductReviewService
  private readonly stock: StockRepository
  private readonly requested: RequestedArticles

  constructor(
    private readonly db: AppDatabase,
    private readonly photos: ProductPhotos,
  ) {
    this.products = new ProductRepository(db)
    this.categories = new CategoryRepository(db)
    this.medicines = new MedicineRepository(db)
    this.packs = new PackService(db)
    this.reviews = new ProductReviewService(db)
    this.stock = new StockRepository(db)
    this.requested = new RequestedArticles(db, this.products)
  }

  /** What the form opens with. */
  edited(id: number): EditedProduct {
    const product = this.products.findLiveProduct(id)
    if (!product) throw new Refused('Article introuvable.')
    return {
      product,
      prices: this.products.pricesOf(id),
      stockQuantity: this.stock.stockQuantityOf(id),
      medicine: this.medicines.medicineOf(id) ?? null,
      isUnderReview: this.reviews.isPending(id),
    }
  }

  inactiveProducts(): Pick<Product, 'id' | 'name' | 'sku'>[] {
    return this.products.inactiveProducts()
  }

  nextInternalBarcode(): string {
    return this.products.nextInternalBarcode()
  }

  /** Gives codes of the shop's own to those of these products that have none. */
  assignInternalBarcodes(ids: number[]): number {
    return this.products.assignInternalBarcodes(ids)
  }

  /** Writes the product and all that belongs to it, or nothing. Answers its id. */
  save(draft: ProductDraft): number {
    // Only the first fault is told, even when there are several.
    const [fault] = productFaults(draft)
    if (fault) throw new Refused(fault.message)
    refuseNegative(draft.costPrice, draft.medicine?.referencePrice, ...draft.prices.values())
    // What is sold without leaving the stock would be missing in the register.
    if (draft.medicine?.list === 'narcotic' && !draft.trackStock) {
      throw new Refused('Stupéfiant : son stock doit être suivi.')
    }
    // Three cases pass through: undefined leaves the photo alone, null removes it, and bytes are
    // stored and become the path for the row. The file is written before any row, so a refused
    // image changes nothing in the database.
    const photo = draft.photo && this.photos.store(draft.photo)
    try {
      return this.write(draft, photo)
    } catch (error) {
      // A rollback doesn't reach the disk, so the new file is removed by hand. The old photo has
      // not been touched at this point.
      if (photo) this.photos.deleteProductPhoto(photo)
      // Thrown on so that a transaction around the call is rolled back.
      throw error
    }
  }

  private write(draft: ProductDraft, image: string | null | undefined): number {
    // Read before anything is written, because the later steps compare with it: the list, the
    // active state, the open review and the old image. It also refuses an id whose product was
    // deleted.
    const old = draft.id === undefined ? undefined : this.edited(draft.id)
    // An undefined `image` or `costPrice` leaves that column as it is.
    const values = { ...this.productValues(draft), image }
    const list = draft.medicine?.list ?? null
    // A new row needs its id before prices, medicine and stock can point to it.
    const id = old ? old.product.id : this.products.insertProduct(values)
    if (old) this.products.updateProduct(id, { ...values, updatedAt: new Date() })
    // Off sale is off sale, by the strip too. Those can be switched on again by themselves.
    if (old && old.product.isActive !== values.isActive)
      for (const unitId of this.packs.withUnits([id]))
        this.products.updateProduct(unitId, { isActive: values.isActive })
    // Only the types in the map are touched: 0 removes a price, and a type that is missing keeps
    // its own.
    for (const [priceTypeId, price] of draft.prices) {
      if (price > 0) this.products.setPrice(id, priceTypeId, price)
      else this.products.removePrice(id, priceTypeId)
    }
    // Keyed by the unit's product id; type 1 is the retail price.
    for (const [unitId, price] of draft.unitPrices ?? []) this.products.setPrice(unitId, 1, price)
    // Before the medicine itself: the journal names the list that stood until now.
    if (old?.isUnderReview && draft.isListVerified) {
      this.reviews.applyReview([id], list, currentUserId())
    } else if (old?.medicine?.prescriptionList === 'narcotic' && list !== 'narcotic') {
      // Leaving the narcotic list is journalled even when no verified review is being answered.
      // When one is, `applyReview` runs instead, never both.
      this.reviews.journalList({ id, name: values.name, oldList: 'narcotic' }, list, currentUserId())
    }
    this.writeMedicine(id, draft.medicine, old?.medicine)
    // After the medicine: the first stock of a narcotic belongs to its register.
    this.writeStock(id, draft.stockChange, old)
    // A product that is itself a unit is synced from its parent, so a category, tax rate or cost
    // price typed into the unit's own form gives way to the box's. Otherwise the sync starts at
    // the product and goes down.
    this.packs.syncPackChildren(this.packs.packOf(id)?.parentId ?? id)
    this.requested.recogniseIn(id)
    // Not before the commit: after a rollback the row would still name the old file. A new product
    // has no old image, and null deletes nothing.
    if (image !== undefined) this.db.afterCommit(() => this.photos.deleteProductPhoto(old?.product.image ?? null))
    return id
  }

  private productValues(draft: ProductDraft) {
    // Normalized first, since `findByBarcode` compares codes exactly as they are given.
    const barcode = normalizeScanCode(draft.barcode) || null
    // The product being edited is excepted, or it would clash with its own code. Only live
    // products are searched, so the barcode of a deleted one can be used again.
    const sameBarcode = barcode && this.products.findByBarcode(barcode, draft.id)
    if (sameBarcode) throw new Refused(`Ce code-barres est déjà utilisé par « ${sameBarcode.name} ».`)
    // A blank SKU gets a generated one, on an edit as well.
    const sku = draft.sku.trim() || this.products.newSku()
    // Unlike the barcode search, this finds deleted products too. There is no exception for the
    // product itself, hence the comparison of ids below.
    const sameSku = this.products.findBySku(sku)
    if (sameSku && sameSku.id !== draft.id) {
      const isGone = sameSku.deletedAt ? ' Ce produit est supprimé mais garde son code : choisissez-en un autre.' : ''
      throw new Refused(`Ce code SKU est déjà utilisé par « ${sameSku.name} ».${isGone}`)
    }
    // Batches can't be tracked without stock, so `tracksBatches` falls to false with `trackStock`,
    // whatever the draft says.
    return {
      name: draft.name.trim(),
      sku,
      barcode,
      description: trimmedOrNull(draft.description),
      // It may have been deleted while the form was open.
      categoryId: draft.categoryId && this.categories.liveCategory(draft.categoryId) ? draft.categoryId : null,
      unitId: draft.unitId,
      taxRateId: draft.taxRateId,
      costPrice: draft.costPrice,
      lowStockThreshold: draft.lowStockThreshold,
      isActive: draft.isActive,
      isFeatured: draft.isFeatured,
      trackStock: draft.trackStock,
      tracksBatches: draft.trackStock && draft.tracksBatches,
    }
  }

  private writeStock(id: number, stockChange: number | undefined, old: EditedProduct | undefined): void {
    // Undefined means the field was not touched. A 0 goes on: an edit passes it to `correctStock`,
    // while a new product gets no movement for it.
    if (stockChange === undefined) return
    // Looks at the list before this save, so changing the list and the stock together is refused
    // too. A new narcotic has no old list and may receive its first stock.
    if (old?.medicine?.prescriptionList === 'narcotic') {
      throw new Refused('Stupéfiant : modifiez-le dans le registre')
    }
    const userId = currentUserId()
    // The change is added to the present stock, so sales made while the form was open still count.
    if (old) this.stock.correctStock(id, userId, stockChange)
    else if (stockChange > 0) {
      this.stock.adjustStock({
        productId: id,
        type: 'initial',
        userId,
        quantity: stockChange,
        notes: 'Stock initial',
      })
    }
  }

  private writeMedicine(id: number, medicine: MedicineDraft | null, old: Medicine | null | undefined): void {
    // A draft without a medicine removes the one that was there.
    if (!medicine) return this.medicines.deleteForProduct(id)
    // Only an undefined price falls back on the stored one, so a form that doesn't send it can't
    // erase it.
    const { referencePrice = old?.referencePrice } = medicine
    this.medicines.saveMedicine(id, { ...medicine, referencePrice })
  }

  /** Those of which the shop still has some, or has ordered some. */
  stillExpected(ids: number[]): StillExpected[] {
    // A product can have several stock rows; they are added up before the join so that it appears
    // once.
    const stocked = sql`select product_id, sum(quantity) as stock from ${StockTable} group by product_id`
    // The cut at 0 is made per order line: a line with 6 received of 5 must not take away from
    // what another line still expects.
    const ordered = sql`
      select product_id, sum(max(quantity - received_quantity, 0)) as ordered from ${SupplierOrderItemsTable}
      where order_id in (select id from ${SupplierOrdersTable} where status in ('draft', 'sent', 'partial'))
      group by product_id`
    // The units of the given products are included. A product without stock or open orders has
    // null on both sides, which fails both comparisons and leaves it out.
    return this.db.all<StillExpected>(sql`
      select name, ifnull(stock, 0) as stock, ifnull(ordered, 0) as ordered from ${ProductsTable}
      left join (${stocked}) as stocked on stocked.product_id = ${ProductsTable.id}
      left join (${ordered}) as ordered on ordered.product_id = ${ProductsTable.id}
      where ${ProductsTable.id} ${amongIds(this.packs.withUnits(ids))} and (stock > 0 or ordered > 0) order by name`)
  }

  /** All of them or none, and what is sold out of them. */
  deleteProducts(ids: number[]): void {
    // The list is complete before the first deletion. `deleteProduct` only marks the rows, so
    // links and stock remain.
    for (const id of this.packs.withUnits(ids)) this.products.deleteProduct(id)
  }
}

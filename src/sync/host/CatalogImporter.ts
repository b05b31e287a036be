/*
 * Writes one portal product at a time into the shop's tables. importItem looks for the product by
 * its remote id and then by its codes, updates or creates it, and passes the id on to the steps
 * for prices, medicine data, stock and lots. Stock and lots are for new products only. The
 * medicine step depends on whether the list still awaits a review: if so the portal's list is
 * taken over, otherwise a stricter one merely raises a flag.
 */
import { eq } from 'drizzle-orm'
import { currentUserId } from '../../auth/host/demandRight'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { ProductReviewService } from '../../catalog/host/ProductReviewService'
import { PrescriptionList } from '../../catalog/PrescriptionList'
import { longestName, longestSku } from '../../catalog/ProductDraft'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type Medicine, type Product, ProductsTable } from '../../data/db/tables'
import { LotService } from '../../stock/host/LotService'
import { RequestedArticles } from '../../stock/host/RequestedArticles'
import { StockRepository } from '../../stock/host/StockRepository'
import { isCalled } from '../../stock/isCalled'
import type { CatalogItem, CatalogPharmacyInfo } from '../CatalogItem'
import { CatalogLookups } from './CatalogLookups'

/**
 * Brings products of the shop's portal into the catalogue. What the shop has written itself stays: the portal fills the
 * gaps, and never changes the list of a medicine that a pharmacist has confirmed.
 */
export class CatalogImporter {
  private readonly lookups: CatalogLookups
  private readonly products: ProductRepository
  private readonly medicines: MedicineRepository
  private readonly reviews: ProductReviewService
  private readonly packs: PackService
  private readonly stock: StockRepository
  private readonly requested: RequestedArticles
  private readonly lots: LotService

  constructor(private readonly db: AppDatabase) {
    this.lookups = new CatalogLookups(db)
    this.products = new ProductRepository(db)
    this.medicines = new MedicineRepository(db)
    this.reviews = new ProductReviewService(db)
    this.packs = new PackService(db)
    this.stock = new StockRepository(db)
    this.requested = new RequestedArticles(db, this.products)
    this.lots = new LotService(db)
  }

  /** Says whether it has created a product. */
  importItem(item: CatalogItem): 'added' | 'updated' {
    // All steps share one transaction, so an item that fails halfway leaves no product without its
    // prices or stock.
    return this.db.transaction(() => {
      const existing = this.findExisting(item)
      const isNew = existing === undefined
      const id = existing ? this.update(existing, item) : this.create(item)
      this.setPrices(id, item, isNew)
      this.applyPharmacy(id, item.pharmacy, isNew)
      // Importing the same item again must not book its initial stock a second time.
      if (isNew) {
        this.putInStock(id, item)
        this.importLots(id, item)
      }
      this.packs.syncPackChildren(id)
      this.requested.recogniseIn(id)
      return isNew ? 'added' : 'updated'
    })
  }

  private findExisting(item: CatalogItem): Product | undefined {
    const known = this.products.findByRemoteId(item.remoteId)
    if (known && !known.deletedAt) return known
    // No two products can have the same: a deleted one gives it up.
    if (known) this.db.update(ProductsTable, { remoteId: null }, eq(ProductsTable.id, known.id))
    // Reached when no live product has the remote id. A product found by code that has no remote
    // id is taken whatever its name; one that has another remote id is taken only if it goes by
    // the item's name.
    const sameCodes = this.products.findByCodes(item)
    // The portal may have two articles with one code: the second must not take the place of the first.
    const isOther = sameCodes?.remoteId && !isCalled(sameCodes, item.name)
    return isOther ? undefined : sameCodes
  }

  /**
   * The defaults apply where valuesOf gives undefined, that is when the portal names no unit or
   * tax rate. A barcode that another product has is left out, and the product is created without
   * it.
   */
  private create(item: CatalogItem): number {
    const {
      unitId = this.lookups.defaultUnitId(),
      taxRateId = this.lookups.defaultTaxRateId(),
      ...values
    } = this.valuesOf(item)
    return this.products.insertProduct({
      ...values,
      unitId,
      taxRateId,
      barcode: item.barcode && this.products.findByBarcode(item.barcode) ? undefined : item.barcode,
      sku: this.uniqueSku(item.sku),
    })
  }

  private uniqueSku(wanted?: string): string {
    // Cut before the lookup, so that the text compared is the one that would be stored. A code
    // that is taken or missing is replaced by a new one.
    const sku = wanted?.slice(0, longestSku)
    return sku && !this.products.findBySku(sku) ? sku : this.products.newSku()
  }

  /** Its codes stay, and its barcode is filled in unless another product has it. */
  private update({ id, barcode }: Product, item: CatalogItem): number {
    // The product's own id goes along with the lookup, which is about other products. A barcode
    // that the shop has entered is not replaced.
    const isMissing = !barcode && item.barcode && !this.products.findByBarcode(item.barcode, id)
    this.products.updateProduct(id, {
      ...this.valuesOf(item),
      barcode: isMissing ? item.barcode : undefined,
      updatedAt: new Date(),
    })
    return id
  }

  /** What the portal doesn't say is left as it is. */
  private valuesOf({ name, remoteId, category, unit, taxRate, costPrice }: CatalogItem) {
    // Undefined stands for "leave as it is" here. The name is cut to the longest that a product
    // may have, and a missing category, unit or tax rate is created by the lookup.
    return {
      name: name.slice(0, longestName),
      remoteId,
      categoryId: category ? this.lookups.categoryIdFor(category) : undefined,
      unitId: unit ? this.lookups.unitIdFor(unit) : undefined,
      taxRateId: taxRate === undefined ? undefined : this.lookups.taxRateIdFor(taxRate),
      costPrice,
    }
  }

  private setPrices(id: number, item: CatalogItem, isNew: boolean): void {
    // A new product gets a retail price of 0 when the portal gives none; an existing one keeps its
    // own. The other two are set only when given.
    const prices = [
      ['detail', item.detailPrice ?? (isNew ? 0 : undefined)],
      ['demi-gros', item.semiWholesalePrice],
      ['gros', item.wholesalePrice],
    ] as const
    for (const [slug, price] of prices) {
      // A price whose type the shop doesn't have is skipped.
      const priceTypeId = this.lookups.priceTypeId(slug)
      if (priceTypeId !== undefined && price !== undefined) this.products.setPrice(id, priceTypeId, price)
    }
  }

  /** A list that nobody in the shop has confirmed yet follows the portal; any other is only called into question. */
  private applyPharmacy(id: number, pharmacy: CatalogPharmacyInfo, isNew: boolean): void {
    const { list } = pharmacy
    const medicine = this.medicines.medicineOf(id)
    if (isNew || this.reviews.isPending(id)) {
      // Null counts as an answer here: it says that the product is no medicine. Only undefined
      // leads on to the review.
      if (list !== undefined) return this.classify(id, list, pharmacy, medicine)
      this.reviews.flagReview(id, 'import')
      // Without this test a product of which the portal says nothing would get a medicine record
      // of its own.
      if (saysAnything(pharmacy)) this.mergeMedicine(id, pharmacy, medicine)
      return
    }
    // A product without medicine data counts as "none", so any list that stands later in
    // PrescriptionList raises the flag. The list itself isn't changed, and a freer one is passed
    // over.
    if (list && strictness(list) > strictness(medicine?.prescriptionList)) this.reviews.flagReview(id, 'conflict', list)
    if (medicine) this.mergeMedicine(id, pharmacy, medicine)
  }

  private classify(
    id: number,
    list: PrescriptionList | null,
    pharmacy: CatalogPharmacyInfo,
    medicine?: Medicine,
  ): void {
    // The portal has settled the list, so the open review goes, whether the product is a medicine
    // or not.
    this.reviews.clearReview(id)
    if (!list) return this.medicines.deleteForProduct(id)
    this.mergeMedicine(id, pharmacy, medicine)
    // Has to follow the merge, which saves the list that the medicine had before, or "none", and
    // would otherwise overwrite this one.
    this.medicines.setList(id, list)
    this.products.updateProduct(id, { tracksBatches: true })
  }

  private mergeMedicine(id: number, pharmacy: CatalogPharmacyInfo, medicine?: Medicine): void {
    // The shop's text wins even when it is empty, since only null and undefined give way. The
    // portal's is cut to the length allowed for the field.
    const merged = (field: keyof typeof longest) => medicine?.[field] ?? pharmacy[field]?.slice(0, longest[field])
    this.medicines.saveMedicine(id, {
      list: medicine?.prescriptionList ?? 'none',
      dci: merged('dci'),
      dosage: merged('dosage'),
      form: merged('form'),
      laboratory: merged('laboratory'),
      registrationNumber: merged('registrationNumber'),
      therapeuticClass: merged('therapeuticClass'),
      posology: merged('posology'),
      storage: medicine && medicine.storage !== 'ambient' ? medicine.storage : pharmacy.storage,
      reimbursable: medicine?.reimbursable || pharmacy.reimbursable,
      referencePrice: medicine?.referencePrice ?? pharmacy.referencePrice,
    })
  }

  private putInStock(productId: number, { initialStock = 0 }: CatalogItem): void {
    const notes = 'Stock initial (import du portail)'
    if (initialStock > 0)
      this.stock.adjustStock({ productId, type: 'initial', userId: currentUserId(), quantity: initialStock, notes })
  }

  /** They only describe the stock: together they never hold more than there is. */
  private importLots(productId: number, { initialStock = 0, lots }: CatalogItem): void {
    if (lots.length === 0) return
    // With an initial stock of 10 and lots of 6, 6 and 3, the first holds 6, the second 4, and the
    // third is skipped. Without an initial stock no lot is added.
    let left = initialStock
    for (const { batchNumber, expiryDate, quantity } of lots) {
      const held = Math.min(quantity, left)
      if (held <= 0) continue
      this.lots.addLot({ productId, batchNumber: batchNumber?.slice(0, 60), expiryDate, quantity: held })
      left -= held
    }
    // Batches are tracked as soon as the portal lists lots, even if none of them could be added.
    this.products.updateProduct(productId, { tracksBatches: true })
  }
}

/**
 * The longest text for each field. Its keys also decide which fields saysAnything looks at.
 */
const longest = {
  dci: 200,
  dosage: 60,
  form: 60,
  laboratory: 100,
  registrationNumber: 60,
  therapeuticClass: 100,
  posology: 500,
}

const saysAnything = (pharmacy: CatalogPharmacyInfo) =>
  pharmacy.reimbursable ||
  pharmacy.storage ||
  Object.keys(longest).some(field => pharmacy[field as keyof typeof longest])

/** The lists are written down from the freest to the strictest. */
const strictness = (list: PrescriptionList = 'none') => Object.keys(PrescriptionList).indexOf(list)

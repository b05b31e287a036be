import type { Category, TaxRate, Unit } from '../data/db/tables'
import { prescriptionListOf } from './PrescriptionList'
import { type ProductBundle, type ProductPharmacyInfo, usualPrice } from './ProductBundle'
import { storageConditionFromName } from './StorageCondition'

type Flag = 0 | 1

/**
 * Products as they cross the link: lists of values instead of objects, in the order that `CatalogueReader` selects.
 * Dates are in seconds.
 */
export interface CatalogueRows {
  products: [
    id: number,
    name: string,
    sku: string,
    barcode: string | null,
    categoryId: number | null,
    unitId: number | null,
    taxRateId: number | null,
    image: string | null,
    isActive: Flag,
    isFeatured: Flag,
    trackStock: Flag,
    tracksBatches: Flag,
    deletedAt: number | null,
    costPrice: number,
    lowStockThreshold: number,
  ][]
  variants: [productId: number, id: number, name: string][]
  prices: [productId: number, priceTypeId: number, price: number][]
  stock: [productId: number, quantity: number][]
  openableUnits: [productId: number, units: number][]
  medicines: [
    productId: number,
    dci: string | null,
    dosage: string | null,
    form: string | null,
    laboratory: string | null,
    prescriptionList: string,
    storage: string,
    reimbursable: Flag,
    referencePrice: number | null,
  ][]
  reviews: [productId: number][]
  lots: [
    productId: number,
    usable: number,
    expired: number,
    nearestBatchNumber: string | null,
    nearestExpiry: number | null,
  ][]
}

export interface CatalogueLookups {
  categories: Category[]
  units: Unit[]
  taxRates: TaxRate[]
}

/** One bundle per product, in the order of the products. */
export function productBundles(rows: CatalogueRows, lookups: CatalogueLookups): ProductBundle[] {
  const categories = byId(lookups.categories)
  const units = byId(lookups.units)
  const taxRates = byId(lookups.taxRates)
  const variants = grouped(rows.variants, ([, id, name]) => ({ id, name }))
  const prices = grouped(rows.prices, ([, priceTypeId, price]) => ({ priceTypeId, price }))
  const stock = new Map(rows.stock)
  const openableUnits = new Map(rows.openableUnits)
  const pharmacy = pharmacyInfoByProduct(rows)

  return rows.products.map(
    ([
      id,
      name,
      sku,
      barcode,
      categoryId,
      unitId,
      taxRateId,
      image,
      isActive,
      isFeatured,
      trackStock,
      tracksBatches,
      deletedAt,
      costPrice,
      lowStockThreshold,
    ]) => {
      const ownPrices = prices.get(id) ?? []
      return {
        product: {
          id,
          name,
          sku,
          barcode,
          categoryId,
          unitId,
          taxRateId,
          image,
          isActive: isActive === 1,
          isFeatured: isFeatured === 1,
          trackStock: trackStock === 1,
          tracksBatches: tracksBatches === 1,
          isDeleted: deletedAt !== null,
        },
        category: categories.get(categoryId) ?? null,
        unit: units.get(unitId) ?? null,
        taxRate: taxRates.get(taxRateId) ?? null,
        variants: variants.get(id) ?? [],
        prices: ownPrices,
        stockQuantity: stock.get(id) ?? 0,
        sellingPrice: ownPrices.find(({ priceTypeId }) => priceTypeId === 1)?.price ?? usualPrice(costPrice),
        costPrice,
        lowStockThreshold,
        openableUnits: openableUnits.get(id) ?? 0,
        pharmacy: pharmacy(id),
      }
    },
  )
}

const noPharmacyInfo: ProductPharmacyInfo = {
  medicine: null,
  underReview: false,
  nearestLot: null,
  usableLotQuantity: 0,
  expiredLotQuantity: 0,
}

function pharmacyInfoByProduct({ medicines, reviews, lots }: CatalogueRows) {
  const medicinesById = new Map(medicines.map(row => [row[0], row]))
  const lotsById = new Map(lots.map(row => [row[0], row]))
  const reviewed = new Set(reviews.flat())

  return (productId: number): ProductPharmacyInfo => {
    const medicine = medicinesById.get(productId)
    const lot = lotsById.get(productId)
    const underReview = reviewed.has(productId)
    if (!medicine && !lot && !underReview) return noPharmacyInfo
    const [, usableLotQuantity, expiredLotQuantity, batchNumber, expiry] = lot ?? [0, 0, 0, null, null]
    return {
      medicine: medicine ? medicineOf(medicine) : null,
      underReview,
      nearestLot:
        usableLotQuantity > 0 ? { batchNumber, expiryDate: expiry === null ? null : new Date(expiry * 1000) } : null,
      usableLotQuantity,
      expiredLotQuantity,
    }
  }
}

function medicineOf(row: CatalogueRows['medicines'][number]): ProductPharmacyInfo['medicine'] {
  const [, dci, dosage, form, laboratory, prescriptionList, storage, reimbursable, referencePrice] = row
  return {
    dci,
    dosage,
    form,
    laboratory,
    prescriptionList: prescriptionListOf(prescriptionList),
    storage: storageConditionFromName(storage),
    reimbursable: reimbursable === 1,
    referencePrice,
  }
}

function byId<Row extends { id: number }>(rows: Row[]): Map<number | null, Row> {
  return new Map(rows.map(row => [row.id, row]))
}

function grouped<Row extends [productId: number, ...unknown[]], Item>(rows: Row[], item: (row: Row) => Item) {
  const groups = new Map<number, Item[]>()
  for (const row of rows) {
    const group = groups.get(row[0])
    if (group) group.push(item(row))
    else groups.set(row[0], [item(row)])
  }
  return groups
}

import type { Category, PriceType, TaxRate, Unit } from '../data/db/tables'
import { prescriptionListFromName } from './PrescriptionList'
import { type ProductBundle, usualPrice } from './ProductBundle'
import { storageConditionFromName } from './StorageCondition'

/**
 * Products as they cross the link: JSON text that the database itself writes, each product a list of values
 * without names. It takes a tenth of the time and size of as many objects.
 */
export interface CatalogueRows {
  json: Uint8Array
  /** Of those that come out of a box. */
  openableUnits: Map<number, number>
}

/** The short tables that products name. */
export interface CatalogueLookups {
  /** Deleted ones too, since a product may still name one. */
  categories: Category[]
  units: Unit[]
  taxRates: TaxRate[]
  priceTypes: PriceType[]
}

type Flag = 0 | 1

/** In the order in which `CatalogueReader` selects them. Dates are in seconds. */
type ProductRow = [
  id: number,
  name: string,
  sku: string,
  barcode: string | null,
  categoryId: number | null,
  unitId: number | null,
  taxRateId: number | null,
  image: string | null,
  isActive: Flag,
  isDeleted: Flag,
  isFeatured: Flag,
  trackStock: Flag,
  tracksBatches: Flag,
  costPrice: number,
  lowStockThreshold: number,
  stockQuantity: number,
  prices: [priceTypeId: number, price: number][],
  variants: [id: number, name: string][],
  medicine:
    | [
        dci: string | null,
        dosage: string | null,
        form: string | null,
        laboratory: string | null,
        list: string,
        storage: string,
        reimbursable: Flag,
        referencePrice: number | null,
      ]
    | null,
  underReview: Flag,
  lots: [usable: number | null, expired: number | null, batchNumber: string | null, expiryDate: number | null],
  /** Of a product without a retail price: what it sells for is worked out from it. */
  costOfUnpriced: number | null,
  hasSaleUnits: Flag,
]

export function productBundles({ json, openableUnits }: CatalogueRows, lookups: CatalogueLookups): ProductBundle[] {
  const categories = byId(lookups.categories)
  const units = byId(lookups.units)
  const taxRates = byId(lookups.taxRates)
  const rows = JSON.parse(new TextDecoder().decode(json)) as ProductRow[]

  return rows.map(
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
      isDeleted,
      isFeatured,
      trackStock,
      tracksBatches,
      costPrice,
      lowStockThreshold,
      stockQuantity,
      priceRows,
      variants,
      medicine,
      underReview,
      lots,
      costOfUnpriced,
      hasSaleUnits,
    ]) => {
      const prices = priceRows.map(([priceTypeId, price]) => ({ priceTypeId, price }))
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
          isDeleted: isDeleted === 1,
          isFeatured: isFeatured === 1,
          trackStock: trackStock === 1,
          tracksBatches: tracksBatches === 1,
        },
        category: categories.get(categoryId) ?? null,
        unit: units.get(unitId) ?? null,
        taxRate: taxRates.get(taxRateId) ?? null,
        variants: variants.map(([id, name]) => ({ id, name })),
        prices,
        stockQuantity,
        sellingPrice: prices.find(({ priceTypeId }) => priceTypeId === 1)?.price ?? usualPrice(costOfUnpriced ?? 0),
        costPrice,
        lowStockThreshold,
        isSaleUnit: openableUnits.has(id),
        hasSaleUnits: hasSaleUnits === 1,
        openableUnits: openableUnits.get(id) ?? 0,
        pharmacy: { medicine: medicine && medicineOf(medicine), underReview: underReview === 1, ...lotFigures(lots) },
      }
    },
  )
}

function medicineOf(row: NonNullable<ProductRow[18]>): ProductBundle['pharmacy']['medicine'] {
  const [dci, dosage, form, laboratory, list, storage, reimbursable, referencePrice] = row
  return {
    dci,
    dosage,
    form,
    laboratory,
    prescriptionList: prescriptionListFromName(list),
    storage: storageConditionFromName(storage),
    reimbursable: reimbursable === 1,
    referencePrice,
  }
}

function lotFigures([usable, expired, batchNumber, seconds]: ProductRow[20]) {
  const expiryDate = seconds === null ? null : new Date(seconds * 1000)
  return {
    nearestLot: usable ? { batchNumber, expiryDate } : null,
    usableLotQuantity: usable ?? 0,
    expiredLotQuantity: expired ?? 0,
  }
}

function byId<Row extends { id: number }>(rows: Row[]): Map<number | null, Row> {
  return new Map(rows.map(row => [row.id, row]))
}

import { taxOn } from '../common/amounts'
import { foldSearchText, searchableText } from '../common/foldSearchText'
import { roundHalfAway } from '../common/roundHalfAway'
import type { Category, Medicine, Product, ProductBatch, ProductVariant, TaxRate, Unit } from '../data/db/tables'
import type { PrescriptionList } from './PrescriptionList'
import type { StorageCondition } from './StorageCondition'

/** One product with everything that showing, pricing and selling it takes. */
export interface ProductBundle {
  product: Pick<
    Product,
    | 'id'
    | 'name'
    | 'sku'
    | 'barcode'
    | 'categoryId'
    | 'unitId'
    | 'taxRateId'
    | 'image'
    | 'isActive'
    | 'isFeatured'
    | 'trackStock'
    | 'tracksBatches'
  > & { isDeleted: boolean }
  category: Category | null
  unit: Unit | null
  taxRate: TaxRate | null
  /** The active ones. */
  variants: Pick<ProductVariant, 'id' | 'name'>[]
  prices: { priceTypeId: number; price: number }[]
  stockQuantity: number
  sellingPrice: number
  costPrice: number
  lowStockThreshold: number
  /** Comes out of a box, which fills its stock. */
  isSaleUnit: boolean
  /** Is sold by smaller units too. */
  hasSaleUnits: boolean
  /** What opening the boxes above this product would give. */
  openableUnits: number
  pharmacy: ProductPharmacyInfo
}

interface ProductPharmacyInfo {
  medicine:
    | (Pick<Medicine, 'dci' | 'dosage' | 'form' | 'laboratory' | 'reimbursable' | 'referencePrice'> & {
        prescriptionList: PrescriptionList
        storage: StorageCondition
      })
    | null
  /** Not for sale until somebody has said which list it belongs to. */
  underReview: boolean
  /** The usable lot that expires first. */
  nearestLot: Pick<ProductBatch, 'batchNumber' | 'expiryDate'> | null
  usableLotQuantity: number
  expiredLotQuantity: number
}

/** The price of an article that has none: its cost and a margin of 30 %. */
export function usualPrice(costPrice: number): number {
  return costPrice * 1.3
}

export function priceFor(bundle: ProductBundle, priceTypeId: number): number {
  return bundle.prices.find(price => price.priceTypeId === priceTypeId)?.price ?? bundle.sellingPrice
}

/** What one costs at the counter, with its tax. */
export const counterPrice = ({ sellingPrice, taxRate }: ProductBundle) => priceWithTax(sellingPrice, taxRate?.rate ?? 0)

export function priceWithTax(unitPrice: number, taxRate: number): number {
  const price = roundHalfAway(unitPrice)
  return price + taxOn(price, taxRate)
}

export function hasBarcode({ product }: ProductBundle): boolean {
  return Boolean(product.barcode?.trim())
}

/** Where a search looks. The name stands first as it is, for what begins with the search. */
export function searchText({ product, pharmacy: { medicine } }: ProductBundle): string {
  const { name, sku, barcode } = product
  const texts = [name, medicine?.dci, medicine?.dosage, medicine?.form, medicine?.laboratory]
  return `${foldSearchText(name)}\n${searchableText([texts.join('')], [sku, barcode])}`
}

/** "Amoxicilline · 500 mg · Gélule" */
export function medicineSummaryLine(medicine: Pick<Medicine, 'dci' | 'dosage' | 'form'>): string {
  return [medicine.dci, medicine.dosage, medicine.form].filter(text => text?.trim()).join(' · ')
}

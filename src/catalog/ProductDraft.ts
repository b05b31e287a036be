import type { PrescriptionList } from './PrescriptionList'
import type { StorageCondition } from './StorageCondition'

export const longestName = 200
export const longestSku = 50

/**
 * A product as the form hands it over. What the user hasn't touched is left out where the form shows it rounded
 * or somebody else may have changed it meanwhile: the cost, the prices, the stock, the photo.
 */
export interface ProductDraft {
  /** None for a new product. */
  id?: number
  name: string
  /** Found for the user when empty. */
  sku: string
  barcode: string
  description: string
  categoryId: number | null
  unitId: number | null
  taxRateId: number | null
  costPrice?: number
  /** By price type. With 0 the product has none of this type any more. */
  prices: Map<number, number>
  /** New ones of the sale units that follow its own, by product. */
  unitPrices?: Map<number, number>
  /** The first stock of a new product; of another, how much more was counted than the form showed. */
  stockChange?: number
  lowStockThreshold: number
  isActive: boolean
  isFeatured: boolean
  trackStock: boolean
  tracksBatches: boolean
  /** Null for what is no medicine. */
  medicine: MedicineDraft | null
  /** Answers the review of an imported product with the list given here. */
  isListVerified?: boolean
  /** A JPEG file; null takes the photo away. */
  photo?: Uint8Array | null
}

export interface MedicineDraft {
  list: PrescriptionList
  dci: string
  dosage: string
  form: string
  laboratory: string
  registrationNumber: string
  storage: StorageCondition
  reimbursable: boolean
  /** Left out when untouched; null when emptied. */
  referencePrice?: number | null
  therapeuticClass: string
  posology: string
}

type ProductFault = { field: 'name' | 'sku' | 'dci'; message: string }

/** What must be put right before the product can be saved, each fault to be shown under its field. */
export function productFaults({ name, sku, medicine }: ProductDraft): ProductFault[] {
  const faults: ProductFault[] = []
  const refuse = (field: ProductFault['field'], message: string) => faults.push({ field, message })
  if (!name.trim()) refuse('name', 'Le nom est requis')
  if (name.trim().length > longestName) refuse('name', `Le nom ne peut pas dépasser ${longestName} caractères`)
  if (sku.trim().length > longestSku) refuse('sku', `Le code SKU ne peut pas dépasser ${longestSku} caractères`)
  if (medicine && !medicine.dci.trim()) refuse('dci', 'La molécule est requise pour un médicament')
  return faults
}

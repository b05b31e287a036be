/*
 * Builds a whole product bundle from the few fields a test names. Stock, prices and the threshold
 * aren't parameters: tests spread the result and put their own figures over it.
 */
import type { ProductBundle } from './ProductBundle'

type Medicine = NonNullable<ProductBundle['pharmacy']['medicine']>

/** For tests: a product of which only what matters to them is given. */
export function testBundle(product: Partial<ProductBundle['product']>, medicine?: Partial<Medicine>): ProductBundle {
  // As it stands, the product is tracked with a stock of 0, so its level is "out". Given product
  // fields come last and replace the defaults; without `medicine` there is no medicine data at
  // all.
  return {
    product: {
      id: 1,
      name: 'Article',
      sku: 'SKU',
      barcode: null,
      categoryId: null,
      unitId: null,
      taxRateId: null,
      image: null,
      isActive: true,
      isDeleted: false,
      isFeatured: false,
      trackStock: true,
      tracksBatches: false,
      ...product,
    },
    category: null,
    unit: null,
    taxRate: null,
    variants: [],
    prices: [],
    stockQuantity: 0,
    sellingPrice: 0,
    costPrice: 0,
    lowStockThreshold: 10,
    isSaleUnit: false,
    hasSaleUnits: false,
    openableUnits: 0,
    pharmacy: {
      medicine: medicine ? { ...noMedicineData, ...medicine } : null,
      underReview: false,
      nearestLot: null,
      usableLotQuantity: 0,
      expiredLotQuantity: 0,
    },
  }
}

const noMedicineData: Medicine = {
  dci: null,
  dosage: null,
  form: null,
  laboratory: null,
  prescriptionList: 'none',
  storage: 'ambient',
  reimbursable: false,
  referencePrice: null,
}

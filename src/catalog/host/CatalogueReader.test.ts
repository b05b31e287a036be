/*
 * Exercises the catalogue against a database set up afresh before each test. Products and what
 * belongs to them are written through repositories, services or plain inserts, then read back as
 * bundles, from `CatalogueReader` directly or through `CatalogueCalls`, whose rows must first pass
 * through `productBundles` with the lookups. Calls of `CatalogueCalls` run inside `actingAs`,
 * because the costs they return depend on the user. The last two tests check how
 * `ProductRepository` numbers barcodes.
 */
import { beforeEach, expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { addTestUser } from '../../auth/host/addTestUser'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { ProductPricesTable, ProductReviewsTable, ProductVariantsTable, StockTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { productBundles } from '../CatalogueRows'
import { CatalogueCalls } from './CatalogueCalls'
import { CatalogueReader } from './CatalogueReader'
import { MedicineRepository } from './MedicineRepository'
import { PackService } from './PackService'
import { ProductRepository } from './ProductRepository'

let db: AppDatabase
let reader: CatalogueReader
let products: ProductRepository

beforeEach(() => {
  db = testDatabase()
  reader = new CatalogueReader(db)
  products = new ProductRepository(db)
})

test('a product comes with all that belongs to it', () => {
  const productId = products.insertProduct({
    name: 'Insuline',
    sku: 'INS',
    unitId: 1,
    costPrice: 1000,
    tracksBatches: true,
  })
  // This price belongs to a variant, so `setPrice` below adds a row for type 1 instead of
  // replacing it. Rows come back by id, and the first of type 1, 1500, becomes the selling price.
  db.insert(ProductPricesTable, { productId, priceTypeId: 1, price: 1500, variantId: 4 })
  products.setPrice(productId, 1, 1400)
  products.setPrice(productId, 2, 1200.5)
  db.insert(ProductVariantsTable, { productId, name: 'Stylo', sku: 'INS-S' })
  db.insert(ProductVariantsTable, { productId, name: 'Ancien', sku: 'INS-A', isActive: false })
  // Stock is summed over the product's rows, whatever their variant: 3 + 9 = 12.
  db.insert(StockTable, { productId, variantId: 4, quantity: 3 })
  new StockRepository(db).setStockTo(productId, 1, 9)
  new MedicineRepository(db).saveMedicine(productId, { list: 'list1', dci: 'Insuline', storage: 'cold' })
  db.insert(ProductReviewsTable, { productId })
  const lots = new LotService(db)
  const expiryDate = new Date(2040, 5, 1)
  // Without a date this lot is usable but goes after the dated ones, so L1 is nearest. Usable are
  // 1 + 2 + 4 = 7; the expired L0 gives the 0.5.
  lots.addLot({ productId, batchNumber: 'sans', quantity: 1 })
  lots.addLot({ productId, batchNumber: 'L2', expiryDate: new Date(2041, 5, 1), quantity: 2 })
  lots.addLot({ productId, batchNumber: 'L1', expiryDate, quantity: 4 })
  lots.addLot({ productId, batchNumber: 'L0', expiryDate: new Date(2020, 5, 1), quantity: 0.5 })

  expect(reader.loadProductBundle(productId)).toMatchObject({
    product: { name: 'Insuline', sku: 'INS', isActive: true, isDeleted: false, trackStock: true, tracksBatches: true },
    category: null,
    unit: { id: 1 },
    variants: [{ name: 'Stylo' }],
    prices: [1500, 1400, 1200.5].map(price => ({ price })),
    stockQuantity: 12,
    sellingPrice: 1500,
    costPrice: 1000,
    pharmacy: {
      medicine: { dci: 'Insuline', prescriptionList: 'list1', storage: 'cold', reimbursable: false },
      underReview: true,
      nearestLot: { batchNumber: 'L1', expiryDate },
      usableLotQuantity: 7,
      expiredLotQuantity: 0.5,
    },
  })
  // The lot query asks for `tracks_batches`, so its sums are now null, which `lotFigures` turns
  // into no nearest lot and 0.
  products.updateProduct(productId, { tracksBatches: false })
  expect(reader.loadProductBundle(productId)?.pharmacy).toMatchObject({ nearestLot: null, expiredLotQuantity: 0 })
})

test('a product without a price sells at its cost and a third', () => {
  // With no price of type 1 the query hands over the cost, and `usualPrice` adds 30 %: 1000 × 1.3
  // = 1300.
  const id = products.insertProduct({ name: 'Savon', sku: 'SAV', costPrice: 1000 })
  expect(reader.loadProductBundle(id)).toMatchObject({
    sellingPrice: 1300,
    stockQuantity: 0,
    pharmacy: { nearestLot: null },
  })
})

test('purchase prices stay on the host for whoever may not see them, what they sell for does not', () => {
  const [unpriced, priced] = ['U', 'P'].map(sku => products.insertProduct({ name: sku, sku, costPrice: 1000 }))
  products.setPrice(priced!, 1, 1700)
  const seenBy = (userId: number) =>
    [unpriced!, priced!].map(id => {
      const bundle = actingAs(userId, () => new CatalogueCalls(db).loadProductBundle(id))!
      return [bundle.costPrice, bundle.sellingPrice]
    })
  expect(seenBy(1)).toEqual([
    [1000, 1300],
    [1000, 1700],
  ])
  // This user gets 0 as the cost, while U still sells at 1300, worked out from the real one.
  expect(seenBy(addTestUser(db))).toEqual([
    [0, 1300],
    [0, 1700],
  ])
})

test('the catalogue holds active products, in portions for the page', () =>
  actingAs(1, () => {
    const add = (name: string, changes = {}) => products.insertProduct({ name, sku: name, ...changes })
    const ids = ['Zinc', 'aspirine', 'Éosine', 'Coton'].map(name => add(name))
    add('Inactif', { isActive: false })
    products.deleteProduct(add('Supprimé'))
    const calls = new CatalogueCalls(db)
    const { lookups } = calls.opening()
    const idsOf = (rows: Parameters<typeof productBundles>[0]) =>
      productBundles(rows, lookups).map(({ product }) => product.id)
    // The orders by name in `opening` only choose the products; they are expected here by id.
    expect(idsOf(calls.opening().products)).toEqual(ids)
    const portionAfter = (id: number) => {
      const { products, last } = calls.productsAfter(id)
      return [idsOf(products), last]
    }
    expect(portionAfter(0)).toEqual([ids, ids[3]])
    expect(portionAfter(ids[1]!)).toEqual([ids.slice(2), ids[3]])
    // The inactive and the deleted product have higher ids than Coton, so null shows that they are
    // passed over.
    expect(portionAfter(ids[3]!)).toEqual([[], null])
  }))

test('a box that changes brings the units that come out of it, a unit its box', () =>
  actingAs(1, () => {
    const calls = new CatalogueCalls(db)
    const boxId = products.insertProduct({ name: 'Boîte', sku: 'B' })
    const unit = { factor: 10, price: 50, barcode: '' }
    const stripId = new PackService(db).createSaleUnit({ ...unit, parentId: boxId, label: 'Plaquette' })
    const tabletId = new PackService(db).createSaleUnit({ ...unit, parentId: stripId, label: 'Comprimé' })
    new StockRepository(db).setStockTo(boxId, 1, 2)
    const bundles = productBundles(calls.productsWithUnits([boxId]), calls.lookups())
    const figures = bundles.map(bundle => [
      bundle.product.id,
      bundle.isSaleUnit,
      bundle.hasSaleUnits,
      bundle.openableUnits,
    ])
    // Only the box was asked for; the recursion over packs brings the others. Two boxes of 10
    // strips give 20, and 10 tablets from each give 200.
    expect(figures).toEqual([
      [boxId, false, true, 0],
      [stripId, true, true, 20],
      [tabletId, true, false, 200],
    ])
    products.deleteProduct(boxId)
    expect(productBundles(calls.productsWithUnits([boxId]), calls.lookups()).map(({ product }) => product.id)).toEqual([
      stripId,
      tabletId,
    ])

    // From a unit the query goes up to its parent, here the strip, whose only sale unit is now
    // deleted.
    products.deleteProduct(tabletId)
    const strip = productBundles(calls.productsWithUnits([tabletId]), calls.lookups())
    expect(strip.map(({ product, hasSaleUnits }) => [product.id, hasSaleUnits])).toEqual([[stripId, false]])
  }))

test('a code finds the active product, then the SKU in any case', () =>
  actingAs(1, () => {
    const add = (sku: string, barcode: string, isActive: boolean) =>
      products.insertProduct({ name: sku, sku, barcode, isActive })
    // Two products carry 111, and the active one wins; 222 has only an inactive one, which is
    // found.
    add('ANCIEN', '111', false)
    add('NOUVEAU', '111', true)
    add('SEUL', '222', false)
    const found = (code: string) => new CatalogueCalls(db).findProductByCode(code)?.product.name
    expect(['111', '222', 'nouveau', '333'].map(found)).toEqual(['NOUVEAU', 'SEUL', 'NOUVEAU', undefined])
  }))

test("the shop's own barcodes go on from the highest, deleted products included", () => {
  // The last digit is the EAN-13 check digit: for number 1 the weighted sum is 2 + 3 × 1 = 5, and
  // 10 − 5 = 5.
  expect(products.nextInternalBarcode()).toBe('2000000000015')
  products.deleteProduct(products.insertProduct({ name: 'A', sku: 'A', barcode: '2000000000428' }))
  products.insertProduct({ name: 'B', sku: 'B', barcode: '2009999999999' })
  expect(products.nextInternalBarcode()).toBe('2000000000435')
})

test('products without a barcode get one, also when the last number is taken', () => {
  // The second holds the highest number, so free ones are sought lower down: 1 is taken by the
  // fourth, 2 and 3 are given out.
  const [first, second] = ['', '2009999999997', ' ', '2000000000015'].map((barcode, index) =>
    products.insertProduct({ name: `P${index}`, sku: `P${index}`, barcode }),
  )
  // The third product's id is two after the first's; 999 belongs to no product and isn't counted.
  const ids = [first!, second!, first! + 2, 999]
  expect(products.assignInternalBarcodes(ids)).toBe(2)
  expect(ids.slice(0, 3).map(id => products.productRowById(id)?.barcode)).toEqual([
    '2000000000022',
    '2009999999997',
    '2000000000039',
  ])
})

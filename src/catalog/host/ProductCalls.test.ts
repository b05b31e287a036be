/*
 * Exercises `ProductCalls` on a test database and photo folder that are set up again before each
 * test. Most tests save a draft, edit it and read the result back through `edited`; others look at
 * the tables or the disk for what must or must not remain. Two tests at the end cover how stored
 * photo paths are resolved and what is reported before a deletion.
 */
import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { beforeEach, expect, test, vi } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  ActivityLogsTable,
  ProductPricesTable,
  ProductReviewsTable,
  ProductsTable,
  StockMovementsTable,
  type SupplierOrder,
  SupplierOrderItemsTable,
  SupplierOrdersTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { testFolder } from '../../data/testFolder'
import { StockRepository } from '../../stock/host/StockRepository'
import type { MedicineDraft, ProductDraft } from '../ProductDraft'
import { CategoryRepository } from './CategoryRepository'
import { MedicineRepository } from './MedicineRepository'
import { PackService } from './PackService'
import { ProductCalls } from './ProductCalls'
import { ProductPhotos } from './ProductPhotos'
import { ProductRepository } from './ProductRepository'

const userId = 1
let db: AppDatabase
let calls: ProductCalls
let folder: string

beforeEach(() => {
  folder = testFolder()
  db = testDatabase()
  calls = new ProductCalls(db, new ProductPhotos(folder))
})

/**
 * The spaces in the name and the barcode are there to be removed, and the price of 0 for type 2 to
 * be left out. The first test expects `Doliprane`, `34009300` and a price of type 1 alone.
 */
const draft: ProductDraft = {
  name: ' Doliprane ',
  sku: 'DOL',
  barcode: '3400 9300',
  description: '',
  categoryId: null,
  unitId: null,
  taxRateId: null,
  costPrice: 36.67,
  prices: new Map([
    [1, 83.5],
    [2, 0],
  ]),
  stockChange: 12,
  lowStockThreshold: 10,
  isActive: true,
  isFeatured: false,
  trackStock: true,
  tracksBatches: true,
  medicine: null,
}
/**
 * What an edit sends when cost, prices and stock were not touched: undefined and an empty map mean
 * "leave it", which is not the same as 0.
 */
const untouched = { ...draft, costPrice: undefined, prices: new Map(), stockChange: undefined }
const medicine: MedicineDraft = {
  list: 'list2',
  dci: 'Paracétamol',
  dosage: '500 mg',
  form: '',
  laboratory: '',
  registrationNumber: '',
  storage: 'ambient',
  reimbursable: true,
  therapeuticClass: '',
  posology: '',
}
/**
 * The three fixed bytes are those `ProductPhotos` checks; the rest only tells one photo from
 * another.
 */
const jpeg = (...bytes: number[]) => new Uint8Array([0xff, 0xd8, 0xff, ...bytes])

/**
 * With an `id` among the changes this is an edit, without one a new product. `actingAs` supplies
 * the user that saving asks for.
 */
const save = (changes: Partial<ProductDraft> = {}, base = draft) =>
  actingAs(userId, () => calls.save({ ...base, ...changes }))
const edited = (id: number) => actingAs(userId, () => calls.edited(id))
const photoOf = (id: number) =>
  new ProductPhotos(folder).resolveProductImagePath(new ProductRepository(db).productRowById(id)!.image)
/**
 * Searches the subfolders too, since photos are stored one level below `folder`.
 */
const photoFiles = () => readdirSync(folder, { recursive: true }).filter(file => String(file).endsWith('.jpg')).length

test('a product is written with its price, its first stock and its photo', () => {
  const id = save({ photo: jpeg(1) })
  expect(edited(id)).toMatchObject({
    product: { name: 'Doliprane', barcode: '34009300', costPrice: 36.67, description: null },
    prices: [{ priceTypeId: 1, price: 83.5 }],
    stockQuantity: 12,
    medicine: null,
  })
  expect(db.select().from(StockMovementsTable).all()).toMatchObject([
    { type: 'initial', notes: 'Stock initial', userId },
  ])
  expect(existsSync(photoOf(id)!.path)).toBe(true)
})

test('an edit leaves alone what the user has not touched', () => {
  const id = save({ medicine: { ...medicine, referencePrice: 41.5 } })
  // This draft carries no reference price, so the 41.5 of the first save must be kept while the
  // dosage changes.
  save({ id, medicine: { ...medicine, dosage: '1 g' } }, untouched)
  expect(edited(id)).toMatchObject({
    product: { costPrice: 36.67 },
    prices: [{ priceTypeId: 1, price: 83.5 }],
    stockQuantity: 12,
    medicine: { dosage: '1 g', referencePrice: 41.5 },
  })
  // Still the first stock alone: the edit has written no movement.
  expect(db.select().from(StockMovementsTable).all()).toHaveLength(1)
})

test('a category that was deleted while the form was open is none', () => {
  const categories = new CategoryRepository(db)
  const [kept, gone] = ['Soins', 'Bébé'].map(name => categories.insertCategory({ name, slug: name }))
  categories.deleteCategory(gone!)
  // Each call saves a new product. SKU and barcode are blank so that the second doesn't clash with
  // the first.
  const categoryOf = (categoryId: number) => edited(save({ sku: '', barcode: '', categoryId })).product.categoryId
  expect([kept, gone].map(id => categoryOf(id!))).toEqual([kept, null])
})

test('what is sold out of a box follows it', () => {
  const id = save()
  const sheet = { parentId: id, label: 'Plaquette', factor: 2, price: 50, barcode: '' }
  const sheetId = new PackService(db).createSaleUnit(sheet)
  // A box at 50 with factor 2 makes a sheet at 25.
  save({ id, taxRateId: 1, costPrice: 50 }, untouched)
  expect(edited(sheetId).product).toMatchObject({ taxRateId: 1, costPrice: 25 })
  save({ id, isActive: false }, untouched)
  expect(edited(sheetId).product.isActive).toBe(false)
  // Only the box is named; the sheet has to go with it.
  calls.deleteProducts([id])
  expect(() => edited(sheetId)).toThrow('Article introuvable.')
})

test('an emptied price goes, and no other', () => {
  const id = save({ prices: new Map([1, 2, 3].map(type => [type, type * 100])) })
  // Type 2 is sent as 0 and goes; types 1 and 3 are not in the map and stay.
  save({ id, prices: new Map([[2, 0]]) }, untouched)
  expect(edited(id).prices.map(({ priceTypeId }) => priceTypeId)).toEqual([1, 3])
})

test('a corrected stock keeps what has been sold since it was counted', () => {
  const id = save()
  new StockRepository(db).removeStock({ productId: id, type: 'sale', userId, quantity: 3 })
  // The stock is sent as a difference, not as a count: 12 − 3 sold − 2 corrected = 7.
  save({ id, stockChange: -2 }, untouched)
  expect(edited(id).stockQuantity).toBe(7)
})

test('a save that fails half-way leaves nothing, and can be tried again', () => {
  // By the time the stock is written, the photo, the product and its price already are, so this
  // failure comes late enough to leave traces. It strikes once, which lets the last save succeed.
  vi.spyOn(StockRepository.prototype, 'adjustStock').mockImplementationOnce(() => {
    throw new Error('disque plein')
  })
  // The transaction takes back the rows, but not the photo file: `save` removes that itself.
  expect(() => db.transaction(() => save({ photo: jpeg(1) }))).toThrow('disque plein')
  expect([db.select().from(ProductsTable).all(), db.select().from(ProductPricesTable).all()]).toEqual([[], []])
  expect(photoFiles()).toBe(0)
  // The same SKU and barcode are free again.
  expect(save()).toBeGreaterThan(0)
})

test('the old photo goes once the new one is saved, and stays when the save fails', () => {
  const id = save({ photo: jpeg(1) })
  const first = photoOf(id)!.path
  // Another product takes barcode 99, so that the next save is refused after its photo has been
  // stored.
  save({ sku: 'AUTRE', barcode: '99' })
  expect(() => save({ id, barcode: '99', photo: jpeg(2) }, untouched)).toThrow(
    'Ce code-barres est déjà utilisé par « Doliprane ».',
  )
  // The new file is gone and the old one is still there.
  expect([existsSync(first), photoFiles()]).toEqual([true, 1])
  save({ id, photo: jpeg(2) }, untouched)
  expect([existsSync(first), photoFiles()]).toEqual([false, 1])
  // Null removes the photo, while the saves without `photo` leave it alone.
  save({ id, photo: null }, untouched)
  expect([photoOf(id), photoFiles()]).toEqual([undefined, 0])
})

// The name and SKU are each one character over their limit. The last case lacks the opening bytes
// of a JPEG.
test.each([
  [{ name: ' ' }, 'Le nom est requis'],
  [{ name: 'a'.repeat(201) }, 'Le nom ne peut pas dépasser 200 caractères'],
  [{ sku: 'a'.repeat(51) }, 'Le code SKU ne peut pas dépasser 50 caractères'],
  [{ sku: 'PRIS' }, 'Ce code SKU est déjà utilisé par « Ancien ».'],
  [{ medicine: { ...medicine, dci: ' ' } }, 'La molécule est requise pour un médicament'],
  [
    { medicine: { ...medicine, list: 'narcotic' as const }, trackStock: false },
    'Stupéfiant : son stock doit être suivi.',
  ],
  [{ photo: new Uint8Array([60, 115, 118, 103]) }, "Format d'image non reconnu. Utilisez une photo JPG ou PNG."],
])('refuses %o', (fault, message) => {
  // A deleted product keeps its SKU, so `PRIS` is still refused. The real message goes on after
  // the text given above, as `toThrow` only looks for a part of it.
  db.insert(ProductsTable, { name: 'Ancien', sku: 'PRIS', deletedAt: new Date() })
  expect(() => save(fault)).toThrow(message)
})

test('the stock of a narcotic is changed in its register alone', () => {
  const id = save({ medicine: { ...medicine, list: 'narcotic' } })
  // The draft moves the product to another list in the same save, yet the refusal stands: what
  // counts is the list before the save.
  expect(() => save({ id, stockChange: 5, medicine }, untouched)).toThrow('Stupéfiant : modifiez-le dans le registre')
})

test('the answer to a review names the list that stood before the save', () => {
  const id = save()
  new MedicineRepository(db).setList(id, 'list1')
  db.insert(ProductReviewsTable, { productId: id })
  // Without `isListVerified` the review stays open, although the list is rewritten to `list2`.
  save({ id, medicine }, untouched)
  expect(edited(id).isUnderReview).toBe(true)
  // Back to `list1`, so that the answer has an old list that differs from the new one.
  new MedicineRepository(db).setList(id, 'list1')
  // Stock tracking is switched off here, which must switch off batches too, though the draft still
  // asks for them.
  save({ id, medicine, isListVerified: true, trackStock: false }, untouched)
  expect(edited(id)).toMatchObject({
    product: { tracksBatches: false },
    isUnderReview: false,
    medicine: { prescriptionList: 'list2' },
  })
  expect(db.select().from(ActivityLogsTable).all()).toMatchObject([
    {
      action: 'medicine_reviewed',
      activityUserId: userId,
      oldValues: '{"list":"Liste I"}',
      newValues: '{"name":"Doliprane","list":"Liste II"}',
    },
  ])
})

test('only image files inside the photo folder are served', () => {
  // Only the path is worked out; none of these files has to exist.
  const file = (image: string) => new ProductPhotos(folder).resolveProductImagePath(image)?.path
  expect(file('/data/user/0/files/product_images/a.jpg')).toBe(join(folder, 'product_images/a.jpg'))
  expect(file('C:\\photos\\a.PNG')).toBe(join(folder, 'product_images/a.PNG'))
  // The first three have no image extension once the path is cut off; the last has one but is a
  // web address.
  for (const image of ['../../documents/korvalo.db', '..', '/etc/passwd', 'https://exemple.test/a.jpg']) {
    expect(file(image), image).toBeUndefined()
  }
})

test('before products are deleted, what is left and what is on order of them is known', () => {
  const products = new ProductRepository(db)
  const [left, ordered, gone] = ['Amoxilane', 'Bandes', 'Coton'].map(name =>
    products.insertProduct({ name, sku: name }),
  )
  new StockRepository(db).setStockTo(left!, userId, 19)
  // Each order is for 5 pieces. The status and product in the reference keep the references apart.
  const order = (status: SupplierOrder['status'], productId: number, receivedQuantity: number) => {
    const orderId = db.insert(SupplierOrdersTable, { reference: `${status}${productId}`, supplierId: 1, status })
    db.insert(SupplierOrderItemsTable, { orderId, productId, productName: '', quantity: 5, receivedQuantity })
  }
  // 5 − 1 leaves 4 to come.
  order('partial', ordered!, 1)
  order('received', gone!, 1)
  // 6 received of 5 counts as 0, not −1. The other order of this product is closed, so it drops
  // out of the answer.
  order('sent', gone!, 6)
  expect(calls.stillExpected([left!, ordered!, gone!])).toEqual([
    { name: 'Amoxilane', stock: 19, ordered: 0 },
    { name: 'Bandes', stock: 0, ordered: 4 },
  ])
})

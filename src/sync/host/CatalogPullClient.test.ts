/*
 * Exercises what an article of the portal does to the shop's own products, prices, stock, lots,
 * medicine data and reviews. Most tests hand plain JSON through the parser to an importer and then
 * read the tables. The last one runs the pull client against a test server, to check where reading
 * starts, what is kept and which failures are told apart. Each test takes a database of its own,
 * so the first product has id 1, and the expectations count on it.
 */
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { FeedNoticeCalls } from '../../catalog/host/FeedNoticeCalls'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { ProductReviewService } from '../../catalog/host/ProductReviewService'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { SyncServerTable } from '../../data/db/ownTables'
import {
  ProductBatchesTable,
  ProductReviewsTable,
  ProductsTable,
  StockMovementsTable,
  TaxRatesTable,
  UnitsTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { catalogItemFromJson } from '../CatalogItem'
import { CatalogImporter } from './CatalogImporter'
import { CatalogPullClient } from './CatalogPullClient'
import { ServerClient } from './ServerClient'
import { testServer } from './testServer'

/**
 * Several values need tidying before they are stored: spaces around the name and inside the
 * barcode, a negative semi-wholesale price, a unit in capitals, an expiry that is no date. The
 * lots add up to 15, more than the initial stock of 10.
 */
const doliprane = {
  id: 'r1',
  name: ' Doliprane 500 ',
  sale_price: 1500,
  semi_wholesale_price: -1300,
  wholesale_price: 1200,
  cost_price: 900,
  barcode: '3400 9300',
  sku: 'DOL',
  category: 'Antalgiques',
  unit: 'BOÎTE ',
  tax_rate: 5.5,
  initial_stock: 10,
  pharmacy: { kind: 'medicine', list: 'list2', dci: 'Paracétamol', storage: 'cold' },
  lots: [
    { number: 'A', expiry: '2027-05-31', quantity: 6 },
    { number: 'B', expiry: 'bientôt', quantity: 6 },
    { number: 'C', quantity: 3 },
  ],
}

/**
 * Acts as user 1, whose id is then expected on the stock movement. Going through
 * catalogItemFromJson means that the parsing is tested along with the import.
 */
const importInto = (db: AppDatabase, item: object) =>
  actingAs(1, () => new CatalogImporter(db).importItem(catalogItemFromJson(item)))
const productsOf = (db: AppDatabase) => db.select().from(ProductsTable).all()
const reviewsOf = (db: AppDatabase) => db.select().from(ProductReviewsTable).all()

test('a new product comes with its prices, stock, lots and list', () => {
  const db = testDatabase()
  expect(importInto(db, doliprane)).toBe('added')

  const [product] = productsOf(db)
  // The name loses its outer spaces and the barcode its inner one, and 'BOÎTE ' finds the unit
  // 'Boîte' in spite of its capitals. Having lots makes the product track batches.
  expect(product).toMatchObject({
    name: 'Doliprane 500',
    sku: 'DOL',
    barcode: '34009300',
    costPrice: 900,
    remoteId: 'r1',
    categoryId: 1,
    unitId: db.select().from(UnitsTable).where(eq(UnitsTable.name, 'Boîte')).get()!.id,
    tracksBatches: true,
  })
  expect(db.select().from(TaxRatesTable).where(eq(TaxRatesTable.id, product!.taxRateId!)).get()?.name).toBe('TVA 5.5 %')
  // The semi-wholesale price of -1300 leaves no row at all, neither a negative price nor a zero.
  expect(new ProductRepository(db).pricesOf(1)).toEqual([
    { priceTypeId: 1, price: 1500 },
    { priceTypeId: 3, price: 1200 },
  ])
  expect(db.select().from(StockMovementsTable).all()).toMatchObject([
    { type: 'initial', quantity: 10, userId: 1, notes: 'Stock initial (import du portail)' },
  ])
  // Lots share out the initial stock in their order: A takes 6 of the 10, B only the 4 that are
  // left although it names 6, and C gets no row. An unreadable expiry becomes null without costing
  // the lot. Month 4 is May, as Date counts months from 0.
  expect(db.select().from(ProductBatchesTable).all()).toMatchObject([
    { batchNumber: 'A', expiryDate: new Date(2027, 4, 31), quantity: 6 },
    { batchNumber: 'B', expiryDate: null, quantity: 4 },
  ])
  expect(new MedicineRepository(db).medicineOf(1)).toMatchObject({
    prescriptionList: 'list2',
    dci: 'Paracétamol',
    storage: 'cold',
  })
  // The portal named a list that is known, so nothing is left for anybody to confirm.
  expect(reviewsOf(db)).toEqual([])
})

test('a known product keeps what the shop has written, and is found by its codes', () => {
  const db = testDatabase()
  const products = new ProductRepository(db)
  // Only the barcode can lead to this product: the SKU differs and no remoteId is set yet. It is
  // stored without the space that the portal's barcode has, so the match also depends on tidying
  // the code first.
  products.insertProduct({ name: 'Ancien', sku: 'MIEN', barcode: '34009300', taxRateId: 1 })
  products.setPrice(1, 1, 1400)
  new MedicineRepository(db).saveMedicine(1, { list: 'list1', dci: 'Paracétamol 500' })
  // Leaves out price and tax rate, to show that a missing field doesn't wipe the 1400 and the rate
  // 1 set here.
  const { sale_price, tax_rate, ...withoutPrice } = doliprane

  expect(importInto(db, withoutPrice)).toBe('updated')
  // The name follows the portal, while SKU and tax rate stay. The product is now tied to 'r1' and
  // can be found by that from here on.
  expect(productsOf(db)).toMatchObject([{ name: 'Doliprane 500', sku: 'MIEN', taxRateId: 1, remoteId: 'r1' }])
  expect(products.retailPriceOf(1)).toBe(1400)
  // The portal's initial stock of 10 counts for new products only; booking it here would add to
  // what the shop has already counted.
  expect(db.select().from(StockMovementsTable).all()).toEqual([])
  expect(new MedicineRepository(db).medicineOf(1)).toMatchObject({ prescriptionList: 'list1', dci: 'Paracétamol 500' })
  // A stricter list is for the pharmacist to decide.
  expect(reviewsOf(db)).toMatchObject([{ reason: 'conflict', suggestedList: 'list2' }])

  // This time the remote id alone finds the product. The barcode '999' doesn't replace the one
  // that is there, and without pharmacy data the open review turns from a conflict into a plain
  // 'import'. It stays a single row.
  importInto(db, { id: 'r1', name: 'Doliprane', barcode: '999' })
  expect(productsOf(db)).toMatchObject([{ name: 'Doliprane', barcode: '34009300' }])
  expect(reviewsOf(db)).toMatchObject([{ reason: 'import', suggestedList: null }])
})

test('two articles of the portal with the same codes stay two; one that it lists anew is the one that was here', () => {
  const db = testDatabase()
  importInto(db, doliprane)
  // Same barcode and SKU as the first product, but another id, name and kind. Equal codes alone
  // must not merge the two.
  const soap = { id: 'r2', name: 'Savon', barcode: doliprane.barcode, sku: 'DOL', pharmacy: { kind: 'other' } }
  expect(importInto(db, soap)).toBe('added')
  expect(importInto(db, { ...doliprane, id: 'r3' })).toBe('updated')
  // The relisted article moves the first product from 'r1' to 'r3' instead of adding a third row.
  // The soap can't have codes that are taken, so it gets a generated SKU and no barcode.
  expect(productsOf(db)).toMatchObject([
    { name: 'Doliprane 500', barcode: '34009300', remoteId: 'r3' },
    { name: 'Savon', sku: expect.stringMatching(/^PRD/), barcode: null, remoteId: 'r2' },
  ])
})

test('a category and a unit whose names are too long are created once', () => {
  const db = testDatabase()
  // The names come to 160 and 115 characters. If the second import looked for the full name while
  // a shortened one was stored, it would miss the row that the first had created.
  const item = { name: 'Gel', category: 'Soins du visage '.repeat(10), unit: 'Boîte de vingt flacons '.repeat(5) }
  for (const id of ['r1', 'r2']) importInto(db, { ...item, id })
  const [first, second] = productsOf(db)
  expect([second?.categoryId, second?.unitId]).toEqual([first?.categoryId, first?.unitId])
})

test('a product deleted here comes back as a new one', () => {
  const db = testDatabase()
  importInto(db, doliprane)
  new ProductRepository(db).deleteProduct(1)
  expect(importInto(db, doliprane)).toBe('added')
  // The deleted product keeps its row but gives up its remote id, so 'r1' no longer leads to it.
  // The new row gets a generated SKU instead of 'DOL'.
  expect(productsOf(db)).toMatchObject([{ remoteId: null }, { remoteId: 'r1', sku: expect.stringMatching(/^PRD/) }])
})

// Without pharmacy data there is a review and no medicine row. An unknown list is stored as 'none'
// and reviewed, so that it doesn't pass for a decision. An article of another kind needs neither,
// even with a dci.
test.each([
  [undefined, 'import', undefined],
  [{ kind: 'medicine', list: 'liste 9', dci: 'Codéine' }, 'import', 'none'],
  [{ kind: 'other', dci: 'Savon' }, undefined, undefined],
])('of a new product, the portal saying %j leaves the review %s and the list %s', (pharmacy, reason, list) => {
  const db = testDatabase()
  importInto(db, { id: 'r1', name: 'Neuf', pharmacy })
  expect(reviewsOf(db)[0]?.reason).toBe(reason)
  expect(new MedicineRepository(db).medicineOf(1)?.prescriptionList).toBe(list)
  // Once the portal names both kind and list, nothing may be left pending, whatever the first
  // import had opened.
  importInto(db, { id: 'r1', name: 'Neuf', pharmacy: { kind: 'medicine', list: 'none' } })
  expect(new ProductReviewService(db).isPending(1)).toBe(false)
})

test('pages are read from where the last one ended, and one that fails is read again', async () => {
  const db = testDatabase()
  // The position is saved by an update, so the row has to be there beforehand.
  db.insert(SyncServerTable, { url: 'x', resentAt: 0 })
  // Keyed by the position that the client asks from. The blank name of 'r2' and the price of 'r4',
  // a text instead of a number, are the two kinds of bad item: the first is passed over, the
  // second fails its page.
  const pages: Record<string, unknown> = {
    0: {
      success: true,
      items: [
        { id: 'r1', name: 'Un' },
        { id: 'r2', name: ' ' },
      ],
      next_since: 7,
    },
    7: {
      success: true,
      items: [
        { id: 'r3', name: 'Trois' },
        { id: 'r4', name: 'Quatre', sale_price: '12' },
      ],
      next_since: 9,
    },
  }
  const server = await testServer({
    '/catalog/pull': ({ path }: { path: string }) => pages[/since=(\d+)&limit=500$/.exec(path)![1]!],
  })
  const client = new CatalogPullClient(db, new ServerClient(server.url, 'key', 'device'))
  const notices = new FeedNoticeCalls()
  // Imports are announced without going through this object, so the counts can hold those of
  // earlier tests until they are dismissed.
  notices.dismiss('imported')
  await expect(client.pull()).rejects.toThrow('sale_price')
  // 'Trois' is missing although it precedes the faulty item: a page is parsed whole before its
  // first product is imported.
  expect(productsOf(db).map(({ name }) => name)).toEqual(['Un'])
  expect(notices.current().imported).toEqual({ added: 1, updated: 0 })
  // Page 0 was finished and handed on 7. The failed page must not move this to 9, or its products
  // would never be asked for again.
  expect(db.select().from(SyncServerTable).get()?.cataloguePosition).toBe(7)

  // The next pull asks from 7 again and finds the page mended. Page 9 has no items, which ends the
  // reading.
  pages[7] = { success: true, items: [{ id: 'r3', name: 'Trois' }], next_since: 9 }
  pages[9] = { success: true }
  await client.pull()
  expect(productsOf(db).map(({ name }) => name)).toEqual(['Un', 'Trois'])
  // A wrong status, a body that is no JSON, and JSON without success each have their own message.
  // All three fail before the position is touched, so each pull asks from 9 again.
  for (const [answer, cause] of [
    [503, 'HTTP 503'],
    ['<html>', 'réponse non JSON'],
    [[], 'réponse inattendue'],
  ]) {
    pages[9] = answer
    await expect(client.pull()).rejects.toThrow(String(cause))
  }
})

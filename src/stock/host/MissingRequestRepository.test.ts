/*
 * Runs the repository of missing requests through noting, matching to an article, sharing out
 * stock, closing and reopening. One database serves the whole file, so rows of earlier tests stay:
 * each test looks up its own requests by id and works with products of its own. Requests are
 * mostly written through `record`, as user 1, and read back through `listed`, which has the shares
 * of stock worked out anew at each call.
 */
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { CustomersTable, MissingRequestsTable, SupplierOrdersTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { hasArrived } from '../MissingRequestView'
import { MissingRequestRepository, type NewMissingRequest } from './MissingRequestRepository'
import { RequestedArticles } from './RequestedArticles'
import { StockRepository } from './StockRepository'

const db = testDatabase()
const products = new ProductRepository(db)
const missing = new MissingRequestRepository(db, products)
/**
 * The name of one space and the empty phone stand for fields left blank: they are to be stored as
 * null.
 */
const anonymous = { productId: null, quantity: 1, customerId: null, contactName: ' ', phone: '' }
/**
 * `record` stores the current user with the request, so it has to run inside `actingAs`.
 */
const record = (request: Partial<NewMissingRequest> & { label: string }) =>
  actingAs(1, () => missing.record({ ...anonymous, ...request })).id
/**
 * A closed request is found only with `closed` set, an open or ordered one only without it. What
 * is sellable for a request depends on the older ones, hence the whole list is read and not one
 * row.
 */
const listed = (id: number, closed = false) => missing.list(closed).find(({ request }) => request.id === id)!

test('what is asked for by the tablet is wanted, and arrives, by the box', () => {
  const boxId = products.insertProduct({ name: 'Doliprane', sku: 'D' })
  const sheet = { label: 'Plaquette', factor: 3, price: 9, barcode: '' }
  const sheetId = new PackService(db).createSaleUnit({ ...sheet, parentId: boxId })
  const tabletId = new PackService(db).createSaleUnit({ ...sheet, label: 'Comprimé', factor: 10, parentId: sheetId })
  // Rounded up at each level: 31 tablets at 10 a sheet are 4 sheets, and 4 sheets at 3 a box are 2
  // boxes.
  const id = record({ label: 'Doliprane · Comprimé', productId: tabletId, quantity: 31 })
  expect(listed(id)).toMatchObject({
    request: { label: 'Doliprane', productId: boxId, quantity: 2, contactName: null, userId: 1 },
  })

  const stock = new StockRepository(db)
  // One box is short of the 2 asked for, two are enough. Once closed, the request no longer counts
  // as arrived, though both boxes are still there.
  const arrivedWith = [1, 2].map(quantity => {
    stock.setStockTo(boxId, 1, quantity)
    return hasArrived(listed(id))
  })
  missing.close(id)
  expect([...arrivedWith, hasArrived(listed(id, true))]).toEqual([false, true, false])
})

test('the same goods are there for one customer only, the first who asked', () => {
  const productId = products.insertProduct({ name: 'Sirop Nalio', sku: 'NALIO' })
  // Of the 4 in stock the first request takes 3. The second needs 3, finds 1 and takes nothing, so
  // that 1 is left for the third.
  const ids = [3, 3, 1].map(quantity => record({ label: 'Sirop Nalio', productId, quantity }))
  new StockRepository(db).setStockTo(productId, 1, 4)
  const arrived = () => ids.map(id => hasArrived(listed(id)))
  expect(arrived()).toEqual([true, false, true])
  // Telling her changes no share: nothing has been sold since, so her 3 stay set aside.
  missing.markNotified(ids[0]!)
  expect(arrived()).toEqual([true, false, true])
  const sell = (quantity: number) =>
    new StockRepository(db).removeStock({ productId, type: 'sale', quantity, userId: 1 })
  // 1 sold is less than the 3 she asked for, so she isn't taken to have come. The 3 that remain
  // are hers, and the others find 0.
  sell(1)
  expect(arrived(), 'bought by a passer-by: the rest is hers').toEqual([true, false, false])
  // Now 3 have been sold since she was told, which counts as fetched, and her request takes
  // nothing more. Stock is 4 - 3 + 3 = 4: the second request takes 3 and the third the last 1.
  sell(2)
  new StockRepository(db).adjustStock({ productId, type: 'purchase', quantity: 3, userId: 1 })
  expect(arrived(), 'fetched, and delivered again').toEqual([true, true, true])
})

test('what is noted by the whole name or code of one article is that article, also when its record comes later', () => {
  const product = { name: 'Zinc  15 mg', sku: 'ZN-15', barcode: '3400930000042' }
  // Noted before the product exists, so both start without an article. `recogniseIn` then gives it
  // to the first only: 'Zinc' is just a part of the name.
  const early = ['zinc 15 mg', 'Zinc'].map(label => record({ label }))
  const id = products.insertProduct(product)
  new RequestedArticles(db, products).recogniseIn(id)
  const later = ['ZINC 15 MG', 'zn-15', '3400 9300 00042', 'Zinc 15'].map(label => record({ label }))
  const productIds = [...early, ...later].map(request => listed(request).request.productId)
  expect(productIds).toEqual([id, null, id, id, id, null])

  // Two articles now bear the same name, so the name no longer tells which is meant and the
  // request stays without one.
  products.insertProduct({ ...product, sku: 'ZN-16', barcode: null })
  expect(listed(record({ label: 'Zinc 15 mg' })).request.productId).toBeNull()
})

test('what was noted in other words is the article that somebody says it is, once', () => {
  const boxId = products.insertProduct({ name: 'Vitalor sirop enfant 150 ml', sku: 'VIT' })
  const unit = { label: 'Dose', factor: 10, price: 1, barcode: '', parentId: boxId }
  const doseId = new PackService(db).createSaleUnit(unit)
  new StockRepository(db).setStockTo(boxId, 1, 3)
  const [bottles, doses] = [2, 5].map(quantity => record({ label: 'Vitalor enfant', quantity, phone: '0708' }))
  missing.chooseArticle(bottles!, boxId)
  // 5 doses at 10 a box round up to 1 box. The older request takes 2 of the 3 boxes in stock,
  // which leaves 1 for this one.
  missing.chooseArticle(doses!, doseId)
  expect([bottles, doses].map(id => listed(id!))).toMatchObject([
    { request: { label: 'Vitalor sirop enfant 150 ml', productId: boxId, quantity: 2 }, sellable: 3, phone: '0708' },
    { request: { label: 'Vitalor sirop enfant 150 ml', productId: boxId, quantity: 1 }, sellable: 1 },
  ])
  expect(() => missing.chooseArticle(doses!, doseId)).toThrow('a déjà été choisi')
})

test("the customer's own record gives the name, what was typed the phone", () => {
  const customerId = db.insert(CustomersTable, { code: 'CLI0002', name: 'Awa Koné', phone: '0708' })
  // An empty phone falls back on the customer's 0708, while a typed 0102 wins over it. For the
  // name it is the other way round: 'Awa' gives way to the record.
  const contacts = ['', '0102'].map(phone => listed(record({ label: 'Sirop', customerId, contactName: 'Awa', phone })))
  expect(contacts).toMatchObject([
    { contactName: 'Awa Koné', phone: '0708' },
    { contactName: 'Awa Koné', phone: '0102' },
  ])
})

test('a request opened again is to be ordered anew; that the customer was told stays', () => {
  const orderId = db.insert(SupplierOrdersTable, { reference: 'CF1', supplierId: 1 })
  // Inserted directly, since `MissingRequestRepository` itself has no method that makes a request
  // 'ordered'.
  const id = db.insert(MissingRequestsTable, { label: 'Gants', status: 'ordered', orderId })
  expect(listed(id).orderReference).toBe('CF1')
  // Marked before closing and reopening, to show that neither step clears `notifiedAt`.
  missing.markNotified(id)
  missing.close(id)
  missing.reopen(id)
  expect(listed(id)).toMatchObject({
    request: { status: 'open', orderId: null, closedAt: null, notifiedAt: expect.any(Date) },
    orderReference: null,
  })
})

test.each([
  ["Indiquez l'article demandé.", { label: '  ' }],
  ['Indiquez la quantité.', { label: 'Gants', quantity: 0 }],
])('refuses: %s', (message, request) => {
  expect(() => record(request)).toThrow(message)
})

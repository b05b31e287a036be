/*
 * Checks what `PrescriptionRenewals` puts into a cart when one prescription mixes medicines that
 * can be served, partly served or not served at all. Everything hangs on a single prescription in
 * a test database, and one call to `renewalOf` is compared with the expected items, names and
 * draft. The order of the inserts matters, because the expected lists follow it.
 */
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { startOfDay } from '../../common/days'
import {
  PrescriptionItemsTable,
  PrescriptionsTable,
  type ProductsCompanion,
  ReturnItemsTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { DutyPeriodsRepository } from './DutyPeriodsRepository'
import { PrescriptionRenewals } from './PrescriptionRenewals'

test('a renewal takes what can still be served, and names the rest', () => {
  const db = testDatabase()
  const products = new ProductRepository(db)
  const prescriptionId = db.insert(PrescriptionsTable, {
    number: 'O1',
    patientName: 'Awa',
    renewals: 3,
    customerId: 99,
  })
  // Each call prescribes 2 of a new listed medicine, so `stock` decides how much of that can be
  // served.
  const serve = (productName: string, stock: number, changes: ProductsCompanion = {}) => {
    const productId = products.insertProduct({ name: productName, sku: productName })
    new MedicineRepository(db).saveMedicine(productId, { list: 'list1' })
    new StockRepository(db).setStockTo(productId, 1, stock)
    if (Object.keys(changes).length > 0) products.updateProduct(productId, changes)
    const item = { prescriptionId, productId, productName, quantity: 2, prescriptionList: 'list1' as const }
    db.insert(PrescriptionItemsTable, item)
    return productId
  }
  const box = serve('there', 6)
  serve('short', 1)
  // Stock that isn't tracked counts as endless, so both are served from a stock of 0.
  serve('uncounted', 0, { trackStock: false })
  serve('switched off', 5, { isActive: false })
  serve('deleted', 5, { deletedAt: new Date() })
  const expired = serve('expired', 5, { tracksBatches: true })
  new LotService(db).addLot({ productId: expired, quantity: 5, expiryDate: startOfDay(new Date(), -1) })
  // A strip is a product of its own, a third of a box. No stock is set for it here; `servable`
  // adds what can be opened to what is in stock.
  const unit = { parentId: box, label: 'strip', factor: 3, price: 50, barcode: '' }
  const productId = actingAs(1, () => new PackService(db).createSaleUnit(unit))
  const strip = { productId, productName: 'in a box', quantity: 2, prescriptionList: 'list1' as const }
  db.insert(PrescriptionItemsTable, { ...strip, prescriptionId })

  // Prescribes 2 more of the box and returns some of them. The shared `saleItemId` ties the return
  // to its line.
  const bringBack = (productName: string, quantity: number, saleItemId: number, restockItem = true) => {
    const line = { productId: box, productName, saleItemId }
    db.insert(PrescriptionItemsTable, { ...line, quantity: 2, prescriptionId, prescriptionList: 'list1' })
    db.insert(ReturnItemsTable, { ...line, quantity, restockItem, returnId: 1, unitPrice: 0, subtotal: 0, total: 0 })
  }
  // One of 2 came back to the shelf, so 1 is left to renew.
  bringBack('one too many', 1, 8)
  // Both came back, so the line vanishes without being named as unavailable.
  bringBack('wrong', 2, 9)
  // Both came back but weren't restocked, and the line still counts in full.
  bringBack('recalled', 2, 10, false)

  const duty = new DutyPeriodsRepository(db)
  // From midnight to midnight, so the duty period covers the moment the test runs.
  const [startsAt, endsAt] = [startOfDay(new Date()), startOfDay(new Date(), 1)]
  duty.save({ startsAt, endsAt, kind: 'night', userId: null, notes: '' })
  duty.setFee(500)

  const renewals = new PrescriptionRenewals(db)
  const { items, unavailable, short, customer, draft } = actingAs(1, () => renewals.renewalOf(prescriptionId))
  // The fee is slipped in second, after the first article. The three lines of the box take 2 + 1 +
  // 2 = 5 of its 6. Names come from the catalogue, hence the strip's own name instead of `in a
  // box`.
  expect(items.map(({ bundle, quantity }) => [bundle.product.name, quantity])).toEqual([
    ['there', 2],
    ['Honoraire de garde', 1],
    ['short', 1],
    ['uncounted', 2],
    ['there · strip', 2],
    ['there', 1],
    ['there', 2],
  ])
  // `short` is in both lists: 1 of 2 is served and the other is missing.
  expect(unavailable).toEqual(['short', 'switched off', 'deleted', 'expired'])
  // Only the first medicine lacking is kept here, with the quantity missing: 2 − 1 = 1.
  expect(short).toMatchObject({ bundle: { product: { name: 'short' } }, quantity: 1 })
  // No customer 99 was inserted, and the renewal goes ahead without one.
  expect(customer).toBeNull()
  expect(draft).toMatchObject({ notes: 'Renouvellement 1/3', renewals: 0, parentId: prescriptionId, exempted: false })
})

/*
 * Plays a day in a shop, deed by deed, and checks that each field a deed changes is also named in
 * the queue of what the server has still to hear. everyField takes a picture of the synced records
 * before and after a deed, and isHeard looks up each difference in the queue. The deeds share one
 * database and build on each other, so their order is part of the test.
 */
import { mkdirSync } from 'node:fs'
import { sql } from 'drizzle-orm'
import { expect, onTestFinished, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { giveApproval } from '../../auth/host/approvals'
import type { ProductDraft } from '../../catalog/ProductDraft'
import { SaleRepository } from '../../checkout/host/SaleRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type SyncedTable, SyncQueueTable, syncedTables } from '../../data/db/ownTables'
import { SaleCoveragesTable } from '../../data/db/tables'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { runForPage } from '../../link/host/pages'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { recordsBefore } from '../../sync/host/SyncPayloads'
import { readConfig } from './config'
import { openShop } from './openShop'
import { createServices } from './services'

/**
 * The first product saved, so the deeds below call it product 1. Its stock of 10 has to last for
 * the packs, lots and sales that follow.
 */
const product: ProductDraft = {
  name: 'Boîte',
  sku: 'B',
  barcode: '',
  description: '',
  categoryId: null,
  unitId: 1,
  taxRateId: 1,
  costPrice: 100,
  prices: new Map([[1, 500]]),
  stockChange: 10,
  lowStockThreshold: 1,
  isActive: true,
  isFeatured: false,
  trackStock: true,
  tracksBatches: true,
  medicine: null,
}
const account = { name: 'Awa', email: 'awa@korvalo.test', roleId: 4, isActive: true, password: 'secret1', pin: '' }

/** What the server should know by now, field by field. The journal of the stock goes with full re-sends alone. */
function everyField(db: AppDatabase): Map<string, unknown> {
  // Gives a flat list of pairs, one for each field of each record, under a key such as 'products 1
  // name'. isHeard splits that key at the spaces, so neither table nor field names may contain
  // one.
  const fieldsOf = (table: SyncedTable) =>
    [...recordsBefore(db, table, 1e9, 1000)].flatMap(([id, record]) =>
      Object.entries(record).map(([field, value]) => [`${table} ${id} ${field}`, value] as const),
    )
  // The journal of the stock is left out, or each deed that moves stock would be reported as
  // unheard.
  return new Map(syncedTables.filter(table => table !== 'inventory_movements').flatMap(fieldsOf))
}

/**
 * An entry without a list of fields stands for the whole record, so any field of it counts as
 * heard. Otherwise the field has to be in the JSON list. Only the first entry of a record is
 * looked at, which relies on the queue holding one per record.
 */
function isHeard(db: AppDatabase, key: string): boolean {
  const [table, id, field] = key.split(' ')
  const entries = db.select().from(SyncQueueTable).all()
  const entry = entries.find(({ tableName, recordId }) => tableName === table && recordId === Number(id))
  return entry !== undefined && (entry.fields === null || JSON.parse(entry.fields).includes(field))
}

test('the server hears of whatever changes in a day', () => {
  // With a server address set, the shop behaves as one that has a server. Nothing is sent to it by
  // the deeds' own sync start, since none of them calls the opening service.
  const config = readConfig({ KORVALO_DATA: testFolder(), KORVALO_SERVER_URL: 'http://127.0.0.1:9/api' })
  mkdirSync(config.documents)
  const preferences = new PreferencesStore(config.support)
  const shop = openShop(config, preferences)
  // The shop is closed before the preferences, which its objects still hold.
  onTestFinished(() => shop.close().then(() => preferences.close()))
  const { db } = shop
  // No deed puts other data in place, so both functions may do nothing.
  const services = createServices(shop, { replaceDatabase: async () => undefined, beginAnew: async () => undefined })
  const sales = new SaleRepository(db)
  // Two boxes at 500 make 1000, of which 300 is paid by method 1 and 300 by the insurer, so 400
  // stays open as a credit. The sale goes straight to the repository, without the steps of
  // SaleCalls, and so its stock has to be recorded by hand.
  const sell = () => {
    const line = { productId: 1, variantId: null, productName: 'Boîte', variantName: null, sku: 'B', quantity: 2 }
    const items = [{ ...line, unitPrice: 500, costPrice: 100, taxRate: 0, notes: null }]
    const header = { cashRegisterId: null, customerId: 1, notes: null, priceTypeId: 1, userId: 1, paidByCreditNote: 0 }
    const insurers = new PaymentMethodRepository(db).findBySlug('tiers-payant')!.id
    const payments = [1, insurers].map(paymentMethodId => ({ paymentMethodId, amount: 300, reference: null }))
    sales.recordStockForSale(sales.createSale({ ...header, items, payments }), 1)
  }
  const day: Record<string, () => unknown> = {
    'a category': () => services.categories.save({ name: 'Soins', description: '', color: '#123456' }),
    'a product': () => services.products.save({ ...product, categoryId: 1 }),
    'another price': () => services.products.save({ ...product, id: 1, categoryId: 1, prices: new Map([[1, 600]]) }),
    'a sale unit': () =>
      services.packs.createSaleUnit({ parentId: 1, label: 'Plq', factor: 2, price: 300, barcode: '' }),
    'a box opened': () => services.packs.openPack(1),
    'the opening taken back': () => services.packs.closePack(1, []),
    'a lot added': () => services.lots.addLot({ productId: 1, quantity: 5, batchNumber: 'L', isNewGoods: true }),
    'a lot written off': () => services.lots.writeOffLot(1, true),
    'a sale on credit': sell,
    'a credit paid': () => services.credits.pay(1, { paymentMethodId: 2, amount: 100, reference: null }),
    'the payment taken back': () =>
      services.credits.revokePayment(1, services.credits.revocablePayments(1)[0]!.payment.id),
    'a part refused by an insurer': () => {
      // The insurer's part: 30 percent of 1000 is 300. The row is inserted here because sell
      // writes no coverage.
      const covered = { saleId: 1, insurerId: 1, patientName: 'Awa', rate: 30, baseAmount: 1000, amount: 300 }
      db.insert(SaleCoveragesTable, covered)
      sales.chargeRefusedShare({ id: 1, saleId: 1 }, 300)
    },
    'that refusal taken back': () => sales.takeBackRefusedShare({ id: 1, saleId: 1 }, { charged: 300, paid: 100 }),
    'a sale cancelled': () => {
      // The approval and the call carry the same key, 'cancel', and the page has user 1 signed in,
      // who is also the user of the approval.
      giveApproval(db, 1, 'sales.cancel', 1, { key: 'cancel' })
      runForPage({ id: 'page', userId: 1 }, () => services.cancellations.cancelSale(1, 'Erreur'), 'cancel')
    },
    'another sale': sell,
    'goods that come back': () => {
      // One of the two boxes of the second sale comes back and returns to the stock.
      const lines = [{ saleItemId: 2, quantity: 1, restock: true }]
      const texts = { reason: '', notes: '' }
      services.returns.createReturn({ ...texts, saleId: 2, lines, type: 'refund', refundMethod: 'cash', refund: 100 })
    },
    'a till opened': () => services.till.openRegister(1000),
    'a till closed': () => services.till.closeRegister(1, 900, services.till.sessionReport(1).expectedCash, 'Monnaie'),
    'an account': () => services.users.createUser(account),
    'an account switched off': () => services.users.setUserActive(2, false),
    'a category deleted': () => services.categories.delete(1),
    'a product deleted': () => services.products.deleteProducts([1]),
  }
  for (const [deed, carryOut] of Object.entries(day)) {
    const before = everyField(db)
    // Emptied after the first picture, so that an entry left by an earlier deed can't pass for one
    // of this deed.
    db.delete(SyncQueueTable, sql`true`)
    // Runs as user 1 and in one transaction. The void drops whatever the deed gives, so that the
    // transaction's function returns nothing.
    actingAs(1, () => db.transaction(() => void carryOut()))
    const after = everyField(db)
    // Keys of both pictures are compared, so added and deleted records count too: a field missing
    // on one side reads as undefined there.
    const changed = [...new Set([...before.keys(), ...after.keys()])].filter(key => before.get(key) !== after.get(key))
    // A deed that changed nothing would pass the next check without proving anything.
    expect(changed, deed).not.toEqual([])
    expect(
      changed.filter(key => !isHeard(db, key)),
      deed,
    ).toEqual([])
  }
})

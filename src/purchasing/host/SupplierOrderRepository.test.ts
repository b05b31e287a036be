/*
 * Runs supplier orders through their whole life against a real test database: drafted, sent,
 * received in parts, corrected, cancelled and closed. The tests share one database, two articles
 * and one supplier, so stock left by one test is still there in the next, while each test makes
 * its own orders. Deliveries go in through the purchasing repository and are undone or changed by
 * the cancellation and correction classes; the order is then loaded again to see whether its
 * status and received quantities followed.
 */
import { tmpdir } from 'node:os'
import { eq } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { MissingRequestsTable, PurchaseItemsTable, SupplierOrdersTable, UnitsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import type { PdfDocuments } from '../../printing/host/PdfDocuments'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { ShopIdentity } from '../../settings/host/ShopIdentity'
import type { KnownOrder } from '../Reception'
import { orderTotal } from '../SupplierOrderWithItems'
import { OrderSuggestions } from './OrderSuggestions'
import { PurchasingRepository } from './PurchasingRepository'
import { ReceptionCancellation } from './ReceptionCancellation'
import { ReceptionCorrection } from './ReceptionCorrection'
import { SupplierOrderRepository } from './SupplierOrderRepository'
import { SuppliersRepository } from './SuppliersRepository'

const db = testDatabase()
const products = new ProductRepository(db)
/**
 * The empty object is enough for the documents as long as no test here has one printed.
 */
const orders = new SupplierOrderRepository(
  db,
  new ShopIdentity(new SettingsRepository(db), tmpdir()),
  {} as PdfDocuments,
)
/**
 * Sugar needs a unit that allows decimals, because the tests receive parts such as 0.7 of it.
 */
const kilo = db.select().from(UnitsTable).where(eq(UnitsTable.allowDecimals, true)).get()!
const sugarId = products.insertProduct({ name: 'Sucre', sku: 'SUCRE', unitId: kilo.id })
const glovesId = products.insertProduct({ name: 'Gants', sku: 'GANTS' })
const supplierId = new SuppliersRepository(db).save({
  name: 'Grossiste',
  contactName: '',
  phone: '',
  email: '',
  address: '',
  notes: '',
})
const lineOf = (productId: number, quantity = 1) => ({ productId, productName: 'Article', quantity, unitCost: 500 })
const order = (...lines: ReturnType<typeof lineOf>[]) => actingAs(1, () => orders.createOrder(supplierId, lines))
const statusOf = (id: number) => orders.loadOrder(id)?.order.status

/**
 * The default for `receptions` is worked out at each call, so it stands for a form that knows all
 * deliveries of the order. Passing a lower count plays a form that has gone stale. Without an `id`
 * the delivery belongs to no order, and `earlier` names further orders that may take what the
 * first one didn't ask for.
 */
const receive = (
  id: number | undefined,
  productId: number,
  quantity: number,
  receptions = id === undefined ? 0 : orders.loadOrder(id)!.receptions.length,
  earlier: number[] = [],
) =>
  actingAs(1, () =>
    new PurchasingRepository(db).receive(
      {
        supplierId,
        invoiceNumber: '',
        notes: '',
        lines: [{ productId, quantity, unitCost: 500, batchNumber: '' }],
        payment: 'credit',
        partPaid: 0,
        paymentMethodId: null,
        paymentReference: '',
        cashRegisterId: null,
        updateCostPrice: true,
      },
      id === undefined ? undefined : { id, receptions },
      earlier,
    ),
  )
const cancel = (purchaseId: number) => actingAs(1, () => new ReceptionCancellation(db).cancel(purchaseId))

test('an order is complete once its parts have come, however they were weighed', () => {
  const id = order(lineOf(sugarId))
  orders.sendOrder(id, null)
  // In floating point 0.7 + 0.2 + 0.1 stays just below 1, so comparing the bare sum with the
  // ordered quantity would leave the order partial for ever.
  const statuses = [0.7, 0.2, 0.1].map(part => {
    receive(id, sugarId, part)
    return statusOf(id)
  })
  expect(statuses).toEqual(['partial', 'partial', 'received'])
  expect(orders.loadOrder(id)).toMatchObject({ receptions: [{ total: 350 }, { total: 100 }, { total: 50 }] })
  expect(() => receive(id, sugarId, 1)).toThrow("Cette commande n'attend pas de livraison.")
  expect(() => orders.closeOrder(id)).toThrow('Cette commande est déjà close.')
})

test('what a cancelled delivery had brought is awaited again, unless the rest was settled', () => {
  const id = order(lineOf(sugarId, 10))
  orders.sendOrder(id, null)
  const [first, second] = [receive(id, sugarId, 4), receive(id, sugarId, 6)]
  // 4 + 6 had completed the order. Taking the 4 away leaves 6 of 10, so it has to open again and
  // lose its closing time.
  cancel(first!)
  expect(orders.loadOrder(id)).toMatchObject({
    order: { status: 'partial', closedAt: null },
    items: [{ receivedQuantity: 6 }],
    receptions: [{ id: second }],
  })
  // The form was opened when both were known.
  const third = receive(id, sugarId, 1, 2)
  // Closing at 7 of 10 gives up the rest. Cancelling the 1 afterwards lowers the received quantity
  // to 6 but doesn't reopen the order.
  orders.closeOrder(id)
  cancel(third)
  expect([statusOf(id), orders.loadOrder(id)?.items[0]?.receivedQuantity]).toEqual(['received', 6])
})

test('an order follows what is corrected of its deliveries', () => {
  const id = order(lineOf(sugarId, 10))
  orders.sendOrder(id, null)
  const purchaseId = receive(id, sugarId, 4)
  const corrections = new ReceptionCorrection(db)
  const correct = (quantity: number) =>
    actingAs(1, () => {
      // Read anew for each correction, so that `known` matches what the previous one left behind.
      const { reception, ...known } = corrections.entered(purchaseId)
      const right = { ...reception, lines: [{ ...reception.lines[0]!, quantity }] }
      corrections.correct(known, right, false, { id, receptions: 1 })
      return [statusOf(id), orders.loadOrder(id)?.items[0]?.receivedQuantity, orders.loadOrder(id)?.receptions.length]
    })
  // A correction replaces the quantity instead of adding to it: 4 becomes 10, then 3, and the
  // order still counts one delivery.
  expect([10, 3].map(correct)).toEqual([
    ['received', 10, 1],
    ['partial', 3, 1],
  ])
  orders.closeOrder(id)
  // 5 of 10 would be partial, but the order was closed by hand and stays so.
  expect(correct(5)).toEqual(['received', 5, 1])
})

test('a delivery that was entered without its order, or with another, is booked on its own by a correction', () => {
  const ids = [1, 2].map(() => order(lineOf(sugarId, 10)))
  for (const id of ids) orders.sendOrder(id, null)
  const purchaseId = receive(undefined, sugarId, 10)
  const corrections = new ReceptionCorrection(db)
  const bookOn = (order?: KnownOrder) => {
    const { reception, ...known } = corrections.entered(purchaseId)
    actingAs(1, () => corrections.correct(known, reception, false, order))
    return [...ids.map(statusOf), corrections.entered(purchaseId).orderId]
  }
  expect(bookOn({ id: ids[0]!, receptions: 0 })).toEqual(['received', 'sent', ids[0]])
  // Moving the delivery gives the first order back its 10, so it is merely sent again.
  expect(bookOn({ id: ids[1]!, receptions: 0 })).toEqual(['sent', 'received', ids[1]])
  expect(bookOn()).toEqual(['sent', 'sent', undefined])
})

test('the rest of an order comes with a delivery of the next one, and follows what becomes of that', () => {
  const [id, next] = [order(lineOf(sugarId, 10), lineOf(glovesId, 10)), order(lineOf(sugarId, 8))]
  for (const each of [id, next]) orders.sendOrder(each, null)
  const state = () => [...orders.loadOrder(id)!.items.map(({ receivedQuantity }) => receivedQuantity), statusOf(id)]
  const corrections = new ReceptionCorrection(db)
  const correct = (purchaseId: number, quantity: number) => {
    const { reception, earlierOrders, ...known } = corrections.entered(purchaseId)
    const right = { ...reception, lines: [{ ...reception.lines[0]!, quantity }] }
    // The earlier orders are handed back as they were entered, so the corrected quantity still
    // reaches the older order.
    actingAs(1, () => corrections.correct(known, right, false, { id: next, receptions: 9 }, earlierOrders))
  }
  // The next order wants no gloves, so the one that comes goes to the older order.
  const gloves = receive(next, glovesId, 1, 0, [id])
  expect(state()).toEqual([0, 1, 'partial'])
  correct(gloves, 10)
  expect(state()).toEqual([0, 10, 'partial'])
  // What the next one has asked for too is its own first.
  const [, sugar] = [5, 5].map((quantity, index) => receive(next, sugarId, quantity, index + 1, [id]))
  // The next order wants 8: it takes the first 5 and 3 of the second, which leaves 2 for the older
  // one.
  expect(state()).toEqual([2, 10, 'partial'])
  receive(id, sugarId, 8)
  // Three deliveries, since the first 5 of sugar brought this order nothing.
  expect([...state(), orders.loadOrder(id)!.receptions.length]).toEqual([10, 10, 'received', 3])
  for (const purchaseId of [gloves, sugar!]) cancel(purchaseId)
  // Only the 8 that were received directly on this order remain.
  expect(state()).toEqual([8, 0, 'partial'])

  const newest = order(lineOf(glovesId, 10))
  const both = receive(next, glovesId, 12, 3, [newest, id])
  // The older order is filled first although it is named last: 10 of the 12 go to it and 2 to the
  // newest.
  expect([state()[1], statusOf(newest), orders.loadOrder(newest)!.items[0]!.receivedQuantity]).toEqual([
    10,
    'partial',
    2,
  ])
  cancel(both)
  // It had never been sent, so it falls back to a draft and not to sent.
  expect(statusOf(newest)).toBe('draft')
})

test('a delivery that two windows enter is not recorded twice unasked', () => {
  // The gloves keep the order open, so the refusal below comes from the outdated count and not
  // from a completed order.
  const id = order(lineOf(sugarId, 10), lineOf(glovesId))
  orders.sendOrder(id, null)
  receive(id, sugarId, 10, 0)
  expect(() => receive(id, sugarId, 10, 0)).toThrow('Une autre livraison de cette commande')
  receive(id, sugarId, 10, 1)
})

test('what customers asked for is ordered with its product, and wanted again when it will not come', () => {
  const requests = [sugarId, glovesId].map(productId =>
    db.insert(MissingRequestsTable, { productId, label: 'Demande', quantity: 2 }),
  )
  const states = () =>
    requests.map(id => db.select().from(MissingRequestsTable).where(eq(MissingRequestsTable.id, id)).get()?.status)

  expect(() => order(lineOf(sugarId, 0))).toThrow('Une quantité doit être supérieure à zéro.')
  const id = order(lineOf(sugarId), lineOf(glovesId), lineOf(glovesId, 4))
  const [gloves] = orders.loadOrder(id)!.items.filter(({ productId }) => productId === glovesId)
  // Two lines of the same article are merged: 1 + 4.
  expect(gloves?.quantity).toBe(5)
  expect(orderTotal(orders.loadOrder(id)!.items)).toBe(3000)
  expect(states()).toEqual(['ordered', 'ordered'])
  orders.editLine(gloves!.id, 0)
  expect(states()).toEqual(['ordered', 'open'])

  orders.sendOrder(id, null)
  expect(() => orders.editLine(orders.loadOrder(id)!.items[0]!.id, 3)).toThrow('Cette commande est déjà envoyée.')
  receive(id, sugarId, 0.5)
  // Half of the sugar has come, so the order can only be closed, no longer cancelled.
  expect(() => orders.cancelOrder(id)).toThrow('soldez-la')
  orders.closeOrder(id)
  expect([statusOf(id), ...states()]).toEqual(['received', 'open', 'open'])
})

test('the numbers of a day go on after 999', () => {
  const { reference } = orders.loadOrder(order(lineOf(glovesId)))!.order
  const day = reference.slice(0, -3)
  // Compared as text, 999 sorts after 1000 and the next number would be 1000 again.
  for (const number of ['999', '1000']) db.insert(SupplierOrdersTable, { reference: day + number, supplierId })
  expect(orders.loadOrder(order(lineOf(glovesId)))?.order.reference).toBe(`${day}1001`)
})

test('the suggestion covers what sells and what was asked for, less what is there and on its way', () => {
  const id = products.insertProduct({ name: 'Vitamine C', sku: 'VITC', lowStockThreshold: 12, costPrice: 300 })
  const suggested = () => new OrderSuggestions(db).suggestQuantities(15).find(({ productId }) => productId === id)
  expect(suggested()).toMatchObject({ quantity: 12, unitCost: 300, lastSupplierId: null })
  const orderId = order(lineOf(id, 4))
  // A draft already counts as on its way: 12 - 4.
  expect(suggested()).toMatchObject({ pending: 4, quantity: 8 })
  orders.sendOrder(orderId, null)
  receive(orderId, id, 3)
  // 3 in stock and 1 pending still cover 4 of the 12. The price is now the 500 paid, no longer the
  // product's 300.
  expect(suggested()).toMatchObject({ stock: 3, pending: 1, quantity: 8, unitCost: 500, lastSupplierId: supplierId })
  const free = receive(orderId, id, 1)
  // A delivery that cost nothing must not become the last price, so the 500 before it is used.
  db.update(PurchaseItemsTable, { unitCost: 0 }, eq(PurchaseItemsTable.purchaseId, free))
  expect(suggested()).toMatchObject({ stock: 4, unitCost: 500 })
  expect(new PurchasingRepository(db).lastPrice(id)).toBe(500)
  db.insert(MissingRequestsTable, { productId: id, label: 'Vitamine C', quantity: 2 })
  // 12 + 2 requested - 4 in stock.
  expect(suggested()).toMatchObject({ requested: 2, quantity: 10 })
})

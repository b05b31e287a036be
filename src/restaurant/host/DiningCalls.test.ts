/*
 * Runs the restaurant's order calls against a test database and printers that only record their
 * tickets. A test typically opens an order through `atTable`, changes the cart it gets and saves
 * or sends it; `kept` and `row` then tell what the host holds. Carts are plain values, so passing
 * an older one again plays a page that has not heard of later changes. The printing variables are
 * shared between the tests and the printing service, and are set anew before each test.
 */
import { tmpdir } from 'node:os'
import { eq } from 'drizzle-orm'
import { beforeEach, expect, test, vi } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { addTestUser } from '../../auth/host/addTestUser'
import { giveApproval } from '../../auth/host/approvals'
import { authoriserOf } from '../../auth/host/demandRight'
import { type Cart, type CartLine, emptyCart } from '../../cart/Cart'
import { SaleCalls } from '../../checkout/host/SaleCalls'
import { SaleCancellation } from '../../checkout/host/SaleCancellation'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { VoucherRequestsTable } from '../../data/db/ownTables'
import {
  type DiningOrder,
  DiningOrdersTable,
  DiningTablesTable,
  HeldSalesTable,
  PromotionsTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { runForPage } from '../../link/host/pages'
import type { PdfDocuments } from '../../printing/host/PdfDocuments'
import type { PrinterService } from '../../printing/host/PrinterService'
import type { PrinterConfig } from '../../printing/PrinterConfig'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { SettingsService } from '../../settings/host/SettingsService'
import { ShopIdentity } from '../../settings/host/ShopIdentity'
import { DiningCalls } from './DiningCalls'
import { DiningRoomRepository } from './DiningRoomRepository'
import { DiningStep } from './DiningStep'
import { RestaurantSettingsRepository } from './RestaurantSettingsRepository'

let db: AppDatabase
let dining: DiningCalls
let room: DiningRoomRepository
/** By the role of its printer. */
let printed: string[]
/**
 * Role of the printer whose tickets fail; undefined while they all come out.
 */
let broken: string | undefined
let printers: string[]
/**
 * Runs at the start of each print, before the ticket fails or is noted, so that a test can change
 * the order in between.
 */
let whilePrinting: () => void

beforeEach(() => {
  db = testDatabase()
  printed = []
  broken = undefined
  whilePrinting = () => {}
  printers = ['receipt', 'kitchen', 'bar']
  const service = {
    // Reads `printers` at each call, so a test can empty the list after the service was built.
    loadPrinters: () => printers.map(role => ({ role, paperSize: 'mm80' }) as PrinterConfig),
    defaultReceiptPrinter: () => ({ role: 'receipt', paperSize: 'mm80' }) as PrinterConfig,
    async print({ role }: PrinterConfig, ticket: Uint8Array, message: string) {
      whilePrinting()
      if (role === broken) return { success: false, message: 'hors ligne' }
      // Picks quantities and names out of the ticket's bytes, as in "0,5 x Pizza" or "-1 x Biere".
      // `\w` knows no accents, so a product called "Bière" would be cut to "Bi".
      const dishes =
        Buffer.from(ticket)
          .toString('latin1')
          .match(/-?[\d,]+ x \w+/g) ?? []
      printed.push([role, ...dishes].join(' | '))
      return { success: true, message }
    },
  } as unknown as PrinterService
  const documents = { draw: async (_: string, __: unknown, name: string) => ({ id: 'page', name }) } as unknown
  dining = new DiningCalls(
    db,
    new ShopIdentity(new SettingsRepository(db), tmpdir()),
    service,
    documents as PdfDocuments,
  )
  room = new DiningRoomRepository(db)
  owner(() => new SettingsService(db).setRestaurantMode(true))
})

/**
 * Acts as user 1; tests on missing rights add a waiter of their own.
 */
const owner = <Answer>(work: () => Answer) => actingAs(1, work)
/**
 * The product's id is also its category, so a station set for category 2 gets the beer. Each dish
 * costs 1000, from which the totals below follow.
 */
const dish = (productId: number, quantity: number, values: Partial<CartLine> = {}): CartLine => ({
  productId,
  categoryId: productId,
  productName: ['Eau', 'Pizza', 'Biere'][productId] ?? 'Plat',
  quantity,
  sentQuantity: 0,
  allowDecimals: false,
  unitPrice: 1000,
  taxRate: 0,
  priceTypeId: 1,
  priceTypeName: 'Détail',
  ...values,
})
/**
 * Opens a new order, or by its number in the database one that exists. With the empty cart it
 * defaults to, nothing is saved or held first; `openOrder` leaves the promotions out, so they are
 * filled in here.
 */
const open = (wanted: Parameters<DiningCalls['openOrder']>[0], current = emptyCart('counter')): Cart => ({
  ...owner(() => db.transaction(() => dining.openOrder(wanted, current))),
  promotions: [],
})
const atTable = (tableId: number, current?: Cart) => open({ orderType: 'dine_in', tableId, covers: 2 }, current)
const withDishes = (cart: Cart, ...items: CartLine[]): Cart => ({ ...cart, items })
const send = (cart: Cart) =>
  owner(() => {
    // Only what is saved can be sent: `sendNew` reads the lines from the database, not from the
    // cart.
    dining.saveOrder(cart)
    return dining.sendNew(cart.order!.id)
  })
/**
 * Each line as "ordered name (sent)". It opens the order again, so it throws once that is closed;
 * `row` reads closed ones too.
 */
const kept = (id: number) => open(id).items.map(line => `${line.quantity} ${line.productName} (${line.sentQuantity})`)
const row = (id: number) => db.select().from(DiningOrdersTable).where(eq(DiningOrdersTable.id, id)).get() as DiningOrder

test('an order keeps its place while another is served, and a sale of the counter is paused', () => {
  // The counter's cart has a pizza but no order, so opening the table puts it on hold with its
  // 1000.
  const first = withDishes(atTable(1, withDishes(emptyCart('counter'), dish(1, 1))), dish(1, 2, { notes: 'à point' }))
  expect(db.select().from(HeldSalesTable).all()).toMatchObject([{ subtotal: 1000 }])
  expect(first.order).toMatchObject({ number: 1, label: 'Table 1', covers: 2 })

  // Opening the next order saves the cart of the first: two pizzas less the discount, 2 × 1000 -
  // 500 = 1500. Its item count of 1 is that of lines, not of pizzas.
  const takeaway = open(
    { orderType: 'takeaway', customerName: ' Awa ', customerPhone: ' ', address: '' },
    { ...first, discountAmount: 500 },
  )
  expect(takeaway.order).toMatchObject({ number: 2, label: 'À emporter n° 2', notes: 'Awa' })
  const [status] = room.load().tables
  expect(status).toMatchObject({ order: { total: 1500, itemCount: 1 }, area: { name: 'Salle' } })
  // Table 1 is in use, so its order is answered again instead of a new one.
  expect(atTable(1)).toMatchObject({ order: { id: first.order!.id }, discountAmount: 500, items: first.items })
})

test('a table comes to what its guests will pay, its promotion taken off', () => {
  // Ten percent off two pizzas: 2000 becomes 1800.
  db.insert(PromotionsTable, { name: 'Fête', type: 'percentage', value: 10 })
  owner(() => dining.saveOrder(withDishes(atTable(1), dish(1, 2))))
  expect(room.load().tables[0]?.order).toMatchObject({ total: 1800 })
})

test('what a manager approved and a customer paid for an order holds when it is opened again', () => {
  const cart = atTable(1)
  const request = { cartKey: cart.key, kid: 7, code: 'A', amount: 500, requestedAt: 0 }
  db.insert(VoucherRequestsTable, request)
  const waiter = addTestUser(db)
  giveApproval(db, waiter, 'pos.discount', 1, { key: cart.key })
  // The cart gets a new key on reopening. Approvals and voucher requests hang on the key, so they
  // have to follow it.
  const again = open(cart.order!.id, { ...withDishes(cart, dish(1, 1)), discountAmount: 100 })
  expect(again.key).not.toBe(cart.key)
  expect(actingAs(waiter, () => authoriserOf('pos.discount', { key: again.key }))).toBe(1)
  // The request is copied to the new key, and the old row stays.
  expect(db.select().from(VoucherRequestsTable).all()).toMatchObject([request, { ...request, cartKey: again.key }])
})

test('the next guests at a table get nothing of those who left without ordering', () => {
  const cart = { ...withDishes(atTable(1), dish(1, 1)), customerId: 2, customerName: 'Awa', discountPercent: 10 }
  const waiter = addTestUser(db)
  giveApproval(db, waiter, 'pos.discount', 1, { key: cart.key })
  // Saved without dishes, the order keeps its table and covers but loses customer, discount and
  // approval.
  const next = open(cart.order!.id, withDishes(cart))
  expect(next).toMatchObject({ order: { tableId: 1, covers: 2 }, discountPercent: 0 })
  expect(next.customerId).toBeUndefined()
  expect(actingAs(waiter, () => authoriserOf('pos.discount', { key: next.key }))).toBeUndefined()
})

test('a bill that was handed out counts until the order comes to another amount', () => {
  const cart = withDishes(atTable(1), dish(1, 1))
  const save = (cart: Cart) => owner(() => dining.saveOrder(cart)).billRequested
  save(cart)
  owner(() => dining.requestBill(cart.order!.id))
  // The note leaves the amount at 1000, so the bill still counts; a second pizza makes it 2000 and
  // the bill no longer holds.
  expect([save({ ...cart, notes: 'anniversaire' }), save(withDishes(cart, dish(1, 2)))]).toEqual([true, false])
})

test('each station gets what is new, once; what it did not get is sent again', async () => {
  const settings = new RestaurantSettingsRepository(db)
  // Category 1 is given no station, so the pizza goes to the kitchen by default.
  settings.setKitchenStation(2, 'bar')
  settings.setKitchenStation(0, 'none')
  const cart = withDishes(atTable(1), dish(1, 2), dish(2, 1), dish(0, 1))
  const { id } = cart.order!
  broken = 'bar'
  // The water needs no ticket and is noted as sent at once. The beer's ticket failed, so its sent
  // quantity stays 0 and the next sending takes it up.
  expect(await send(cart)).toEqual({ printed: ['Cuisine'], failed: ['Bar'], error: 'hors ligne' })
  expect(kept(id)).toEqual(['2 Pizza (2)', '1 Biere (0)', '1 Eau (1)'])

  broken = undefined
  const more = withDishes(cart, dish(1, 2.5), dish(2, 1), dish(0, 1))
  // Pressed on two tills at once.
  await Promise.all([send(more), send(more)])
  // Sendings queue up: the first prints the missing 2.5 - 2 = 0.5 pizza and the beer, the second
  // finds nothing new.
  expect(printed).toEqual(['kitchen | 2 x Pizza', 'kitchen | 0,5 x Pizza', 'bar | 1 x Biere'])

  // Without printers the page gets the ticket, and the extra pizza counts as sent only after
  // `confirmSent`: 2.5 before, 3.5 after.
  printers = []
  const last = withDishes(cart, dish(1, 3.5), dish(2, 1), dish(0, 1))
  const { page } = await send(last)
  expect([page?.document.name, kept(id)[0]]).toEqual(['Bon Cuisine · Table 1', '3.5 Pizza (2.5)'])
  owner(() => dining.confirmSent(id, page!.dishes))
  expect(kept(id)[0]).toBe('3.5 Pizza (3.5)')
})

test('what the kitchen has stays ordered until somebody may take it back', async () => {
  const cart = withDishes(atTable(1), dish(1, 2, { notes: 'pimenté' }))
  const { id } = cart.order!
  await send(cart)
  // Saved by a page that has not heard of the pizzas.
  owner(() => dining.saveOrder(withDishes(cart, dish(2, 1))))
  // The saved cart held the beer alone, yet the two pizzas stay, since the kitchen already has
  // them.
  expect(kept(id)).toEqual(['1 Biere (0)', '2 Pizza (2)'])

  const waiter = addTestUser(db)
  const takeBack = () => dining.takeBack(id, dish(1, 1))
  expect(() => actingAs(waiter, takeBack)).toThrow('Il faut le droit')
  expect(() => actingAs(waiter, () => dining.cancelOrder(id))).toThrow('Il faut le droit')
  owner(takeBack)
  // Taking one back lowers the ordered and the sent quantity together, from 2 to 1.
  expect(kept(id)).toEqual(['1 Biere (0)', '1 Pizza (1)'])
  // Two are asked for but only one is left with the kitchen, so the call is refused.
  expect(() => owner(() => dining.takeBack(id, dish(1, 2)))).toThrow('Ce plat a déjà été annulé.')

  owner(() => dining.cancelOrder(id))
  // Cancellation tickets print after the call has returned, hence the polling. The first ticket,
  // the sending itself, is skipped; the beer was never sent, so nobody is told to forget it.
  await expect.poll(() => printed.slice(1)).toEqual(['kitchen | -1 x Pizza', 'kitchen | -1 x Pizza'])
  expect(row(id)).toMatchObject({ status: 'cancelled', notes: '[ANNULÉE] Annulée à la caisse' })
})

test('two waiters at one table lose and double nothing of each other', async () => {
  // Both carts know the order as empty, and each save is compared with what its own page knew.
  const [first, second] = [atTable(1), atTable(1)]
  const { id } = first.order!
  const save = (cart: Cart) => owner(() => dining.saveOrder(cart))
  save(withDishes(first, dish(1, 1)))
  // The first answer never came: its page goes on from what it knew before.
  save({ ...withDishes(first, dish(1, 2)), discountAmount: 200 })
  // This one has heard of neither pizzas nor discount.
  const order = save(withDishes(second, dish(1, 1), dish(2, 1)))
  // The first page's 2 pizzas replace its earlier 1, and the second page adds its own: 2 + 1 = 3.
  expect(order.kept).toMatchObject({ discountAmount: 200, items: [{ quantity: 3 }, { productId: 2, quantity: 1 }] })

  // Nor has the first one heard of anything yet.
  for (const _ of [1, 2]) save({ ...withDishes(first, dish(1, 2), dish(0, 1)), discountAmount: 200 })
  // Saving the same cart twice adds nothing: the first page's share is still 2 pizzas, and its
  // water counts once.
  expect(kept(id)).toEqual(['3 Pizza (0)', '1 Biere (0)', '1 Eau (0)'])

  await owner(() => dining.sendNew(id))
  owner(() => dining.takeBack(id, dish(1, 1)))
  // This page still shows 3 pizzas, as many as it was told of, so it has changed nothing and the
  // one taken back stays away.
  save({ ...second, ...order.kept, key: second.key, order })
  expect(kept(id)).toEqual(['2 Pizza (2)', '1 Biere (1)', '1 Eau (1)'])
})

test('of two lines that have become the same, the one that is taken out goes, whoever else serves the table', () => {
  const [first, second] = [atTable(1), atTable(1)]
  const order = owner(() => dining.saveOrder(withDishes(first, dish(1, 1), dish(2, 1), dish(1, 3))))
  owner(() => dining.saveOrder(withDishes(second, dish(0, 1))))
  // The first page drops its last line, the 3 pizzas. The line of 1 must remain, though both are
  // now the same dish, and so must the other page's water.
  owner(() => dining.saveOrder({ ...withDishes(first, dish(1, 1), dish(2, 1)), order }))
  expect(kept(order.id)).toEqual(['1 Pizza (0)', '1 Biere (0)', '1 Eau (0)'])
})

test('a dish whose note two pages change at once is still one dish', () => {
  const [first, second] = [atTable(1), atTable(1)]
  const order = owner(() => dining.saveOrder(withDishes(first, dish(1, 2))))
  const noted = (cart: Cart, notes: string) => ({ ...withDishes(cart, dish(1, 2, { notes })), order })
  owner(() => dining.saveOrder(noted(first, 'bien cuit')))
  // To the second page the dish still has no note. Were its line taken for a new dish, there would
  // be 4 pizzas.
  owner(() => dining.saveOrder(noted(second, 'à point')))
  expect(kept(order.id)).toEqual(['2 Pizza (0)'])
})

test('a dish that two pages take out at once takes no other one along', () => {
  const [first, second] = [atTable(1), atTable(1)]
  const plain = dish(1, 1)
  const order = owner(() => dining.saveOrder(withDishes(first, dish(1, 1, { notes: 'sans sel' }), plain)))
  // The second page takes out a line that is already gone; the plain pizza, the same product, must
  // not go in its place.
  for (const cart of [first, second]) owner(() => dining.saveOrder({ ...withDishes(cart, plain), order }))
  expect(kept(order.id)).toEqual(['1 Pizza (0)'])
})

test('of two discounts given at once the later one counts; a promotion’s code stays with the order', () => {
  const [first, second] = [atTable(1), atTable(1)].map(cart => withDishes(cart, dish(1, 1)))
  owner(() => dining.saveOrder({ ...first!, discountPercent: 10, promoCode: 'NOEL' }))
  // The second page knows neither the percentage nor the code. Its amount replaces the percentage,
  // while the code, which it did not touch, stays.
  const { kept } = owner(() => dining.saveOrder({ ...second!, discountAmount: 300 }))
  expect(kept).toMatchObject({ discountPercent: 0, discountAmount: 300, promoCode: 'NOEL' })
})

test('a dish whose saving was never answered counts once, also when the host has ended with the answer', async () => {
  const [first, second] = [atTable(1), atTable(1)]
  owner(() => dining.saveOrder(withDishes(first, dish(1, 1))))
  owner(() => dining.saveOrder(withDishes(second, dish(2, 1))))
  // The import below then loads the repository's module afresh, with nothing remembered in memory,
  // as after a restart of the host. Only the database can tell that the first pizza was saved
  // already, so the result is 2 and not 3.
  vi.resetModules()
  const { DiningRepository } = await import('./DiningRepository')
  new DiningRepository(db).saveCart(withDishes(first, dish(1, 2)))
  expect(kept(first.order!.id)).toEqual(['2 Pizza (0)', '1 Biere (0)'])
})

test('what is taken out or cancelled while its ticket prints is not forgotten', async () => {
  const cart = withDishes(atTable(1), dish(1, 3))
  const { id } = cart.order!
  whilePrinting = () => owner(() => dining.saveOrder(withDishes(cart, dish(1, 1))))
  await send(cart)
  // The cart went down to 1 pizza during printing, but the ticket for 3 came out, so 3 stay
  // ordered and sent.
  expect(kept(id)).toEqual(['3 Pizza (3)'])

  whilePrinting = () => {
    // Disarmed first, because the cancellation's own tickets run through this hook too and would
    // cancel again.
    whilePrinting = () => {}
    owner(() => dining.cancelOrder(id))
  }
  await send(withDishes(open(id), dish(1, 3), dish(2, 1)))
  // The cancellation knows of the 3 pizzas only, as the beer is still printing. Once that ticket
  // is out, `sendNew` sees the order cancelled and takes the beer back itself.
  expect(printed.slice(1)).toEqual(['kitchen | -3 x Pizza', 'kitchen | 1 x Biere', 'kitchen | -1 x Biere'])
})

/**
 * Records a sale in one transaction, as a page of user 1, with the cart's key as the key of the
 * call. `DiningStep` is what ties the sale to its order.
 */
const pay = (cart: Cart, total: number) => {
  const sales = new SaleCalls(db, () => undefined, [new DiningStep(db)])
  const payments = [{ paymentMethodId: 1, amount: total, reference: null }]
  const tender = { payments, shown: { total, insurerShare: 0 }, changeVoucher: 0 }
  return runForPage({ id: 'p', userId: 1 }, () => db.transaction(() => sales.record(cart, tender)), cart.key)
}

test('an order is paid once, with all that was ordered', async () => {
  const cart = withDishes(atTable(1), dish(1, 2))
  const { id } = cart.order!
  await send(cart)
  // The kitchen has two pizzas, so a cart with one cannot settle the order.
  expect(() => pay(withDishes(cart, dish(1, 1)), 1000)).toThrow()
  // Another page has given a discount meanwhile.
  owner(() => dining.saveOrder({ ...open(id), discountAmount: 500 }))
  // With the discount the order comes to 1500, so a page that still counts 2000 is refused.
  expect(() => pay(cart, 2000)).toThrow()
  const { sale } = pay({ ...cart, discountAmount: 500 }, 1500)
  expect(row(id)).toMatchObject({ status: 'paid', saleId: sale.id })
  expect(sale.notes).toBe('Table 1 · 2 couverts · Serveur : Pharmacien titulaire')
  const closed = 'Cette commande est déjà réglée ou annulée.'
  const other = { ...cart, key: 'other' }
  // Once paid, the order refuses each of these calls with the same message, whichever way it is
  // reached.
  for (const act of [
    () => pay(other, 2000),
    () => open(id),
    () => dining.saveOrder(other),
    () => dining.setCovers(id, 3),
    () => dining.transferOrder(id, 2),
    () => dining.cancelOrder(id),
  ])
    expect(() => owner(act)).toThrow(closed)
})

test('a table whose payment is cancelled has its order again, with what the kitchen has made', async () => {
  const cancel = ({ sale }: ReturnType<typeof pay>) => {
    // The approval is given under the same key that the cancelling call runs with.
    giveApproval(db, 1, 'sales.cancel', 1, { key: 'cancel' })
    runForPage({ id: 'p', userId: 1 }, () => new SaleCancellation(db).cancelSale(sale.id, 'Erreur'), 'cancel')
  }
  const cart = withDishes(atTable(1), dish(1, 2))
  const { id } = cart.order!
  await send(cart)
  cancel(pay(open(id), 2000))
  expect(room.load().tables[0]?.order).toMatchObject({ id, total: 2000, saleId: null })
  // The pizzas come back as sent, so the kitchen doesn't get them a second time.
  expect(kept(id)).toEqual(['2 Pizza (2)'])

  const paidAgain = pay(open(id), 2000)
  // New guests take the table before the payment is cancelled. Their order keeps it, and the old
  // one comes back among the counter orders, with the table's name as its customer.
  const next = atTable(1).order!
  cancel(paidAgain)
  expect(room.load()).toMatchObject({
    tables: [{ order: { id: next.id } }, ...Array(7).fill({})],
    counterOrders: [{ id, customerName: 'Table 1' }],
  })

  const paidYesterday = pay(open(id), 2000)
  // Closed a day ago, the order is not opened again when its sale is cancelled.
  db.update(DiningOrdersTable, { closedAt: new Date(Date.now() - 24 * 3600_000) }, eq(DiningOrdersTable.id, id))
  cancel(paidYesterday)
  expect(row(id).status, 'its guests have gone').toBe('paid')
})

test('an order moves to a free table that is still there, and a table in use stays', () => {
  const [first, second] = [atTable(1), atTable(2)].map(cart => cart.order!)
  expect(() => dining.transferOrder(first!.id, 2)).toThrow('Cette table est déjà occupée.')
  expect(() => room.deleteTable(2)).toThrow('Une commande est en cours sur cette table.')
  room.deleteTable(3)
  // Table 3 was free and could be deleted; neither a move nor a new order may bring it back.
  for (const act of [() => dining.transferOrder(first!.id, 3), () => atTable(3)])
    expect(act).toThrow("Cette table n'existe plus.")
  dining.transferOrder(second!.id, 4)
  // The label follows the table, from 2 to 4.
  expect(owner(() => dining.activeOrder(second!.id))).toMatchObject({ label: 'Table 4', orderType: 'dine_in' })
})

test('numbers begin anew each day, whatever became of the orders', () => {
  const { id } = atTable(1).order!
  owner(() => dining.cancelOrder(id))
  // The cancelled order had number 1, which is not given out again that day.
  expect(atTable(1).order!.number).toBe(2)
  // Both orders, the open and the cancelled one, move two days back, so none of today is left and
  // counting starts at 1.
  db.update(DiningOrdersTable, { openedAt: new Date(Date.now() - 48 * 3600_000) }, eq(DiningOrdersTable.status, 'open'))
  db.update(DiningOrdersTable, { openedAt: new Date(Date.now() - 48 * 3600_000) }, eq(DiningOrdersTable.id, id))
  expect(atTable(2).order!.number).toBe(1)
})

test('rooms and tables are set up', () => {
  room.saveArea(' Terrasse ')
  const terrace = room.load().areas[1]!
  room.saveTables(['9', '10'], { seats: 150, areaId: terrace.id })
  // Seats are capped, 150 becoming 99, and a name of blanks is refused.
  expect(() => room.saveTables([' '], { seats: 4, areaId: null })).toThrow('Nom de table vide')
  const added = () => room.load().tables.slice(-2)
  expect(added()).toMatchObject([
    { table: { name: '9', seats: 99 }, area: { name: 'Terrasse' } },
    { table: { name: '10' } },
  ])
  room.deleteArea(terrace.id)
  // The tables outlive their room and merely belong to none: 8 from the start and 2 new ones make
  // 10.
  expect(added().map(({ area }) => area)).toEqual([undefined, undefined])
  expect(db.select().from(DiningTablesTable).all()).toHaveLength(10)
  // Saving under the id of something deleted is refused instead of creating it anew; the same goes
  // for table 1 below.
  expect(() => room.saveArea('Jardin', terrace.id)).toThrow("Cette salle n'existe plus.")
  room.deleteTable(1)
  expect(() => room.saveTables(['1'], { seats: 2, areaId: null }, 1)).toThrow("Cette table n'existe plus.")
})

test('one unreadable setting takes nothing from the others', () => {
  const settings = new SettingsRepository(db)
  const restaurant = new RestaurantSettingsRepository(db)
  settings.set('restaurant_routing', '{"12":"bar"}')
  // This is no valid JSON, so the quick notes fall back to the defaults, while the routing is
  // still read.
  settings.set('restaurant_quick_notes', '{')
  // Adds category 5 to the routing and leaves category 12 as it was.
  restaurant.setKitchenStation(5, 'none')
  expect(restaurant.load()).toMatchObject({
    mode: true,
    takeaway: true,
    routing: new Map([
      [5, 'none'],
      [12, 'bar'],
    ]),
  })
  expect(restaurant.load().quickNotes[0]).toBe('Sans piment')
  restaurant.saveQuickNotes([' ', ' Bien cuit ', 'Bien cuit'])
  // Blank notes are dropped and the others trimmed, but duplicates stay.
  expect(restaurant.load().quickNotes).toEqual(['Bien cuit', 'Bien cuit'])
})

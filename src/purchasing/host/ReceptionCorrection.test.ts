/*
 * Checks corrections and cancellations of deliveries on a small shop with three articles, two
 * suppliers and an open till. The central test runs two shops side by side: one enters the
 * delivery wrongly and corrects it, its twin enters it rightly, and after the same events both
 * must be in the same state. The other tests pin exact figures for counts, lots, opened packs,
 * thrown away goods, tills and later payments. Several shift timestamps by hand, because what
 * counts as "since the delivery" depends on them.
 */
import { eq, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { PackOpening } from '../../catalog/host/PackOpening'
import { PackService } from '../../catalog/host/PackService'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { afterDays } from '../../common/days'
import {
  ProductsTable,
  PurchasesTable,
  SaleItemBatchesTable,
  SaleItemsTable,
  StockMovementsTable,
  SuppliersTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { InventoryRepository } from '../../stock/host/InventoryRepository'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { CashRegisterRepository } from '../../till/host/CashRegisterRepository'
import type { Reception, ReceptionLineInput } from '../Reception'
import { PurchasingRepository } from './PurchasingRepository'
import { ReceptionCancellation } from './ReceptionCancellation'
import { ReceptionCorrection } from './ReceptionCorrection'
import { SuppliersRepository } from './SuppliersRepository'

/**
 * These ids rely on the order in which `openShop` saves suppliers and articles to a new database.
 */
const [wholesaler, laboratory] = [1, 2]
const [syrup, gloves, soap] = [1, 2, 3]
/**
 * Earlier than the 2041 of the lot ANCIEN, so sales use up the delivered lot first.
 */
const expiryDate = new Date(2040, 0, 1)

/** A shop with 10 of each article at 100, the syrups in a lot that lasts longer than those that come. */
function openShop() {
  const db = testDatabase()
  const products = new ProductRepository(db)
  const stock = new StockRepository(db)
  const lots = new LotService(db)
  const purchasing = new PurchasingRepository(db)
  const inventories = new InventoryRepository(db)
  for (const name of ['Grossiste', 'Laboratoire']) new SuppliersRepository(db).save({ name })
  for (const name of ['Sirop', 'Gants', 'Savon']) {
    // The syrup alone tracks batches; gloves and soap have a stock but no lots.
    const id = products.insertProduct({ name, sku: name, costPrice: 100, tracksBatches: name === 'Sirop' })
    stock.setStockTo(id, 1, 10)
  }
  // `addLot` leaves the stock at the 10 set above, so lot and shelf agree from the start.
  lots.addLot({ productId: syrup!, quantity: 10, batchNumber: 'ANCIEN', expiryDate: new Date(2041, 0, 1) })
  const till = new CashRegisterRepository(db).openRegister(1, 50_000)
  let sales = 0

  const receive = (changes: Partial<Reception>) => purchasing.receive({ ...reception, ...changes })
  function sell(quantity: number, productIds = [syrup!, gloves!, soap!]) {
    for (const productId of productIds) {
      // A fresh number for each sale keeps the references in the stock journal apart.
      const saleId = ++sales
      // The cost is read at the moment of sale, as a correction must later change it on the sold
      // items too.
      const { costPrice } = products.productRowById(productId)!
      const sold = { productId, productName: 'Article', quantity, unitPrice: 500, subtotal: 500, total: 500 }
      db.insert(SaleItemsTable, { ...sold, saleId, costPrice })
      // Stock and lots are kept separately, so a sale has to lower both.
      stock.removeStock({ productId, quantity, type: 'sale', userId: 1, reference: `sale:${saleId}` })
      lots.consumeLots(productId, quantity)
    }
  }
  /** What the shop is like now; not how it came to that. */
  const state = () => ({
    stock: [syrup, gloves, soap].map(id => stock.stockQuantityOf(id!)),
    lots: lots.lotsOf(syrup!).map(({ batchNumber, quantity }) => [batchNumber, quantity]),
    costs: db
      .select()
      .from(ProductsTable)
      .all()
      .map(({ costPrice }) => costPrice),
    soldAt: db
      .select()
      .from(SaleItemsTable)
      .all()
      .map(({ costPrice }) => costPrice),
    debts: db
      .select()
      .from(SuppliersTable)
      .all()
      .map(({ balance }) => balance),
    purchases: purchasing.listPurchases().map(({ purchase: { createdAt, ...purchase } }) => purchase),
    items: purchasing
      .listPurchases()
      .map(({ purchase }) => purchasing.loadPurchase(purchase.id)!.items.map(({ id, ...item }) => item)),
    drawer: new CashRegisterRepository(db).buildSessionReport(till.id).expectedCash,
  })
  // `state` leaves out creation times and the ids of lines, which may differ between two shops
  // that are otherwise equal.
  return { db, stock, purchasing, inventories, till, receive, sell, state }
}
type Shop = ReturnType<typeof openShop>

/**
 * Syrups get a batch number and an expiry date, other articles neither.
 */
const line = (productId: number | undefined, quantity: number, unitCost: number): ReceptionLineInput => ({
  productId: productId!,
  quantity,
  unitCost,
  batchNumber: productId === syrup ? 'NOUVEAU' : '',
  expiryDate: productId === syrup ? expiryDate : undefined,
})

/**
 * The right delivery, 10 × 130 + 4 × 90 = 1660, on credit. Tests override single fields of it.
 */
const reception: Reception = {
  supplierId: wholesaler!,
  invoiceNumber: 'BL-1',
  notes: '',
  lines: [line(syrup, 10, 130), line(gloves, 4, 90)],
  payment: 'credit',
  partPaid: 0,
  paymentMethodId: 1,
  paymentReference: '',
  cashRegisterId: null,
  updateCostPrice: true,
}

/**
 * Each entry holds just the fields that differ from the right delivery.
 */
const mistakes: Record<string, Partial<Reception>> = {
  'a quantity too high': { lines: [line(syrup, 100, 130), line(gloves, 4, 90)] },
  'a quantity too low': { lines: [line(syrup, 6, 130), line(gloves, 4, 90)] },
  'a price too high': { lines: [line(syrup, 10, 1300), line(gloves, 4, 90)] },
  'another article': { lines: [line(syrup, 10, 130), line(soap, 4, 90)] },
  'a line forgotten': { lines: [line(syrup, 10, 130)] },
  'another supplier': { supplierId: laboratory! },
}

/** Sets the shelves to what lies there; the twin's own stock says how much. */
const countAll = (shop: Shop, found: number[]) => {
  // The position in the list plus one is the article's id.
  for (const [index, quantity] of found.entries()) shop.stock.setStockTo(index + 1, 1, quantity)
}

/**
 * What happens between the entry and its correction. Both shops go through the same steps with the
 * same counts, so any difference left at the end comes from the correction.
 */
const since: Record<string, (shop: Shop, isCounted: number[]) => void> = {
  'nothing since': () => {},
  'sold since': shop => shop.sell(3),
  'another delivery since': shop => {
    shop.sell(3)
    shop.receive({ lines: [line(syrup, 5, 150), line(gloves, 5, 110), line(soap, 5, 120)], invoiceNumber: 'BL-2' })
    shop.sell(2)
  },
  'counted since': (shop, found) => {
    shop.sell(3)
    countAll(shop, found)
    // Sold after the count, so these two must still come off the counted stock.
    shop.sell(2)
  },
  'counted and delivered since': (shop, found) => {
    shop.sell(3)
    countAll(shop, found)
    shop.receive({ lines: [line(syrup, 5, 150), line(gloves, 5, 110), line(soap, 5, 120)], invoiceNumber: 'BL-2' })
    shop.sell(2)
  },
}

/** Each shelf lacked a piece. */
const found = [16, 10, 6]

/**
 * Six mistakes times five events make 30 cases. The counts in `found` are one below the twin's
 * stock after the delivery and a sale of 3: 10 + 10 - 3 = 17 syrups, 10 + 4 - 3 = 11 gloves and 10
 * - 3 = 7 soaps.
 */
const cases = Object.keys(mistakes).flatMap(mistake => Object.keys(since).map(event => [mistake, event] as const))
test.each(cases)('%s, %s: the shop is as if the delivery had been entered rightly at once', (mistake, event) =>
  actingAs(1, () => {
    const [shop, twin] = [openShop(), openShop()]
    // The twin gets the right delivery at once and is not corrected.
    twin.receive({})
    const id = shop.receive(mistakes[mistake]!)
    for (const { receive, sell, stock, ...rest } of [shop, twin])
      since[event]!({ receive, sell, stock, ...rest }, found)
    const corrections = new ReceptionCorrection(shop.db)
    const { reception: entered, ...known } = corrections.entered(id)
    // On credit there is no first payment to read a method from, hence the null.
    expect(entered).toMatchObject({ ...reception, paymentMethodId: null, ...mistakes[mistake] })
    const [syrups] = entered.lines
    // The entered syrup line is spread first so that its `lotId` survives and the correction
    // changes that lot instead of opening another.
    const lines = [{ ...syrups!, ...reception.lines[0] }, reception.lines[1]!]
    const right = { ...entered, supplierId: wholesaler!, lines }
    // A first correction that is wrong as well, and drops the gloves, shows that a second one can
    // still reach the right state.
    corrections.correct(known, { ...right, lines: [{ ...lines[0]!, quantity: 20, unitCost: 13 }] })
    // `known` dates from before that first correction, so its number of corrections is out of date
    // and it is refused.
    expect(() => corrections.correct(known, right)).toThrow('corrigée entre-temps')
    corrections.correct(corrections.entered(id), right)
    expect(shop.state()).toEqual(twin.state())
  }),
)

test.each(['a quantity too high', 'another article'])(
  '%s, and an inventory that is still open: its counts stand',
  mistake =>
    actingAs(1, () => {
      const [shop, twin] = [openShop(), openShop()]
      const id = shop.receive(mistakes[mistake]!)
      twin.receive({})
      // Both shops start an inventory and count 16, 10 and 6, but leave it open, so that the
      // correction falls between the count and its completion.
      const inventoryIds = [shop, twin].map(({ db, sell, inventories }) => {
        sell(3)
        const id = inventories.create('Rayon', null)
        inventories.start(id)
        for (const [index, line] of inventories.lines(id).entries())
          inventories.countLine(line.id, found[index]!, line.stockQuantity)
        // All of that was a minute ago.
        for (const column of ['purchases.created_at', 'stock_movements.created_at', 'inventory_items.counted_at']) {
          // Table and column names can't be bound as parameters, so the statement is put together
          // from this fixed list.
          const [table, name] = column.split('.')
          db.run(sql.raw(`update ${table} set ${name} = ${name} - 60`))
        }
        db.run(sql`update inventories set started_at = started_at - 60`)
        // Sold after the times were moved back, so that it clearly lies after the count.
        sell(2)
        return id
      })
      const corrections = new ReceptionCorrection(shop.db)
      corrections.correct(corrections.entered(id), reception)
      for (const [index, { inventories }] of [shop, twin].entries()) inventories.complete(inventoryIds[index]!, true)
      expect(shop.state().stock).toEqual(twin.state().stock)
      // The twin alone could be wrong in the same way; this pins the result at 14, 8 and 4, the
      // counts less the 2 sold after them.
      expect(shop.state().stock).toEqual(found.map(quantity => quantity - 2))
    }),
)

// As entered, 10 + 100 + 10 gloves cost (110 × 100 + 10 × 1000) / 120 = 175 each. The count of 30
// fits what really came, twice 10 at 100, so whichever is corrected first, the end must be 30
// pieces at 100.
test.each([[[0, 1]], [[1, 0]]])(
  'two deliveries, a count, and both corrected in the order %j leave no wrong price',
  order =>
    actingAs(1, () => {
      const { db, receive, stock, state } = openShop()
      const ids = [
        receive({ lines: [line(gloves, 100, 100)], invoiceNumber: 'BL-1' }),
        receive({ lines: [line(gloves, 10, 1000)], invoiceNumber: 'BL-2' }),
      ]
      stock.setStockTo(gloves!, 1, 30)
      const corrections = new ReceptionCorrection(db)
      for (const index of order) {
        // Read anew in each round, as the two deliveries have their own numbers of corrections.
        const { reception: entered, ...known } = corrections.entered(ids[index]!)
        corrections.correct(known, { ...entered, lines: [line(gloves, 10, 100)] })
      }
      expect([state().stock[1], state().costs[1]]).toEqual([30, 100])
    }),
)

test('a purchase price that was to stay does, until it is asked to follow', () =>
  actingAs(1, () => {
    const { db, receive, sell, state } = openShop()
    // The price of 150 is entered, but the article is to keep its cost of 100.
    const id = receive({ lines: [line(gloves, 10, 150)], updateCostPrice: false })
    sell(2, [gloves!])
    const corrections = new ReceptionCorrection(db)
    const costsAfter = (changes: Partial<Reception>) => {
      const { reception: entered, ...known } = corrections.entered(id)
      corrections.correct(known, { ...entered, ...changes })
      // The article's cost, followed by the cost noted on its one sale.
      return [state().costs[1], ...state().soldAt]
    }
    // Changing the invoice number alone must not let the price of 150 through.
    expect(costsAfter({ invoiceNumber: 'BL-9' })).toEqual([100, 100])
    // Now the average applies, (10 × 100 + 10 × 150) / 20 = 125, to the article and to what was
    // sold since.
    expect(costsAfter({ updateCostPrice: true })).toEqual([125, 125])
    // Taking the wish back restores both.
    expect(costsAfter({ updateCostPrice: false })).toEqual([100, 100])
  }))

test('what was counted keeps its stock, also where nothing was wrong, unless it is to change too', () =>
  actingAs(1, () => {
    const { db, receive, inventories, state } = openShop()
    const id = receive({ lines: [line(gloves, 8, 100)] })
    const inventoryId = inventories.create('Rayon', null)
    inventories.start(inventoryId)
    const shelf = inventories.lines(inventoryId).find(({ label }) => label === 'Gants')!
    // Counted 18 where 18 were expected: there is no difference, yet the count still confirms the
    // stock.
    inventories.countLine(shelf.id, 18, 18)
    inventories.complete(inventoryId, true)
    const corrections = new ReceptionCorrection(db)
    const ten = [line(gloves, 10, 100)]
    // Going from 8 to 10 would alter a counted article, so it is named with its present stock.
    expect(corrections.countedSince(id, ten)).toEqual([{ name: 'Gants', stock: 18 }])
    corrections.correct(corrections.entered(id), { ...reception, lines: ten })
    // The correction is booked as two movements: 2 more come in, then 2 go out again because the
    // shelf was already right.
    const journal = db.select().from(StockMovementsTable).all().slice(-2)
    expect(journal).toMatchObject([
      { quantity: 2, quantityAfter: 20 },
      { quantity: -2, quantityAfter: 18, notes: 'Stock déjà juste' },
    ])
    // The bill now says 10, so the same lines no longer change a quantity.
    expect(corrections.countedSince(id, ten)).toEqual([])
    // With the last argument true, the count gives no protection: 10 down to 9 lowers the stock
    // from 18 to 17.
    corrections.correct(corrections.entered(id), { ...reception, lines: [line(gloves, 9, 100)] }, true)
    expect(state().stock[1]).toBe(17)
  }))

/** All until then was a minute ago. The count, half a minute ago, is still to be ended. */
function countGloves({ db, inventories }: Shop, counted: number, stock: number): number {
  // Counted back from now, the delivery lies at 60 seconds, the start of the inventory at 40 and
  // the count at 30. What the caller does next comes after all three.
  for (const table of ['stock_movements', 'purchases'])
    db.run(sql.raw(`update ${table} set created_at = created_at - 60`))
  const inventoryId = inventories.create('Rayon', null)
  inventories.start(inventoryId)
  const shelf = inventories.lines(inventoryId).find(({ label }) => label === 'Gants')!
  inventories.countLine(shelf.id, counted, stock)
  db.run(sql`update inventory_items set counted_at = counted_at - 30`)
  db.run(sql`update inventories set started_at = started_at - 40`)
  return inventoryId
}

test('what came after a count finds the stock that was counted', () =>
  actingAs(1, () => {
    const shop = openShop()
    const id = shop.receive({ lines: [line(gloves, 80, 100)] })
    // 10 + 80 = 90 gloves are expected and 18 found, which fits the 8 that really came.
    shop.inventories.complete(countGloves(shop, 18, 90), true)
    shop.receive({ lines: [line(gloves, 10, 200)], invoiceNumber: 'BL-2' })
    const corrections = new ReceptionCorrection(shop.db)
    corrections.correct(corrections.entered(id), { ...reception, lines: [line(gloves, 8, 100)] })
    // Stock: 18 counted + 10 = 28. Cost: (18 × 100 + 10 × 200) / 28 = 135.71. Had the second
    // delivery been averaged over the 90 of before, the cost would be lower.
    expect([shop.state().stock[1], shop.state().costs[1]]).toEqual([28, 135.71])
  }))

test('an article that was counted before anybody knew that it had come keeps its stock', () =>
  actingAs(1, () => {
    const shop = openShop()
    const id = shop.receive({ lines: [line(soap, 4, 100)] })
    // The books say 10 gloves, but the count finds 14, as the 4 that came were entered as soap.
    shop.inventories.complete(countGloves(shop, 14, 10), true)
    const corrections = new ReceptionCorrection(shop.db)
    corrections.correct(corrections.entered(id), { ...reception, lines: [line(gloves, 4, 100)] })
    // The gloves stay at 14 instead of rising to 18, and the 4 soaps that never came are taken
    // off.
    expect(shop.state().stock).toEqual([10, 14, 10])
  }))

test('a count from before the delivery, ended after it, says nothing of what came', () =>
  actingAs(1, () => {
    const shop = openShop()
    const { db, receive, inventories, state } = shop
    // Counted before the delivery is entered, but completed after it.
    const inventoryId = countGloves(shop, 9, 10)
    const id = receive({ lines: [line(gloves, 100, 100)] })
    inventories.complete(inventoryId, true)
    const corrections = new ReceptionCorrection(db)
    const ten = [line(gloves, 10, 100)]
    // Completing applies the one missing glove: 10 + 100 - 1 = 109. The count is older than the
    // delivery, so no article is reported.
    expect([state().stock[1], corrections.countedSince(id, ten)]).toEqual([109, []])
    corrections.correct(corrections.entered(id), { ...reception, lines: ten })
    // All 90 that were too many leave the stock: 109 - 90 = 19, the 9 counted and the 10 that
    // came.
    expect(state().stock[1]).toBe(19)
  }))

test('a line that is entered anew takes over its lot, and a method that is no longer offered stays', () =>
  actingAs(1, () => {
    const { db, purchasing, receive, sell, state } = openShop()
    const id = receive({ payment: 'all', paymentMethodId: 6 })
    sell(3, [syrup!])
    // The payment has to keep its method even though it can't be chosen any more.
    db.run(sql`update payment_methods set is_active = 0 where id = 6`)
    const corrections = new ReceptionCorrection(db)
    const { reception: entered, ...known } = corrections.entered(id)
    // This line has no `lotId`, as if the user had removed the old line and typed a new one.
    corrections.correct(known, { ...entered, lines: [{ ...line(syrup, 10, 130), batchNumber: 'JUSTE' }] })
    // The 3 sold from the old lot now count against the new one: 10 - 3 = 7.
    expect(state().lots).toEqual([
      ['JUSTE', 7],
      ['ANCIEN', 10],
    ])
    // Two lots in all, so no emptied NOUVEAU is left beside JUSTE.
    expect(new LotService(db).lotsOf(syrup!, true).length).toBe(2)
    // Paid in full, so the payment follows the new total of 10 × 130 once the gloves are gone.
    expect(purchasing.loadPurchase(id)?.payments).toMatchObject([{ paymentMethodId: 6, amount: 1300 }])
  }))

test('strips that came out of a box are put right with its lot and its cost, and so are those that were sold', () =>
  actingAs(1, () => {
    const { db, receive, sell, state } = openShop()
    const packs = new PackService(db)
    // One box makes two strips, so a box at 100 means strips at 50.
    const strip = packs.createSaleUnit({ parentId: syrup!, label: 'Plaquette', factor: 2, price: 300, barcode: '' })
    // Two syrup lines with different quantities, so that each can be matched with its own lot when
    // read back.
    const id = receive({ lines: [line(syrup, 10, 130), { ...line(syrup, 5, 130), batchNumber: 'AUTRE' }] })
    new PackOpening(db).openPack(packs.packOf(strip)!, 1, 1)
    const lots = new LotService(db)
    const batchId = lots.lotsOf(strip)[0]!.id
    sell(1, [strip])
    // `sell` does not record which lot a sale drew on, so the link is added by hand. The row has
    // its own batch number and expiry date, which must follow the correction.
    db.insert(SaleItemBatchesTable, { saleId: 1, saleItemId: 1, productId: strip, batchId, quantity: 1 })
    const corrections = new ReceptionCorrection(db)
    const { reception: entered, ...known } = corrections.entered(id)
    const [first, other] = entered.lines
    const right = { batchNumber: 'JUSTE', expiryDate: new Date(2039, 0, 1) }
    const lines = [
      { ...first!, ...right, unitCost: 100 },
      { ...other!, batchNumber: 'AUSSI', unitCost: 100 },
    ]
    corrections.correct(known, { ...entered, lines })
    // All boxes now cost 100, so the strip that was sold is noted at half of that.
    expect(state().soldAt).toEqual([50])
    expect(lots.lotsOf(strip)).toMatchObject([right])
    expect(db.select().from(SaleItemBatchesTable).all()).toMatchObject([right])

    // None of it ever came.
    new ReceptionCancellation(db).cancel(id)
    // The opened box can't have come from a cancelled delivery, so its strips pass to the old lot.
    expect(lots.lotsOf(strip)).toMatchObject([{ batchNumber: 'ANCIEN' }])
  }))

test('boxes that were thrown away, or given back, leave the stock once', () =>
  actingAs(1, () => {
    const { db, receive, sell, state } = openShop()
    const [id, other] = ['BL-1', 'BL-2'].map(invoiceNumber => receive({ invoiceNumber, lines: [line(syrup, 6, 130)] }))
    const lots = new LotService(db)
    sell(2, [syrup!])
    // After the sale the two delivered lots hold 4 and 6. Writing off both leaves 10 + 12 - 2 - 10
    // = 10, all of it in ANCIEN.
    for (const lot of lots.lotsOf(syrup!).slice(0, 2)) lots.writeOffLot(lot.id, 1)
    expect([state().stock[0], state().lots]).toEqual([10, [['ANCIEN', 10]]])
    const corrections = new ReceptionCorrection(db)
    const correct = (...lines: ReceptionLineInput[]) => {
      // Reads the delivery anew for each correction, as a number of corrections from before would
      // be refused.
      corrections.correct(corrections.entered(id!), { ...reception, lines: [...lines, line(gloves, 1, 90)] })
      return [state().stock[0], state().lots]
    }
    const [entered] = corrections.entered(id!).reception.lines
    // Two of them are sold: the other four were given back.
    expect(correct({ ...entered!, quantity: 2 })).toEqual([10, [['ANCIEN', 10]]])
    // All 6 of this delivery were written off already; taking them off again would leave 4.
    new ReceptionCancellation(db).cancel(other!)
    expect([state().stock[0], state().lots]).toEqual([10, [['ANCIEN', 10]]])

    const [recalled, sound] = [10, 8].map(quantity => ({
      ...line(syrup, quantity, 130),
      batchNumber: `LOT-${quantity}`,
    }))
    const both = receive({ invoiceNumber: 'BL-3', lines: [recalled!, sound!] })
    lots.writeOffLot(lots.lotsOf(syrup!).find(({ batchNumber }) => batchNumber === 'LOT-10')!.id, 1)
    const known = corrections.entered(both)
    // Drops the line of the recalled lot, whose 10 pieces are gone from the stock: 10 + 18 - 10 =
    // 18 must stay.
    corrections.correct(known, { ...known.reception, lines: known.reception.lines.slice(1) })
    expect([state().stock[0], state().lots]).toEqual([
      18,
      [
        ['LOT-8', 8],
        ['ANCIEN', 10],
      ],
    ])
  }))

// The same 8 on the bill can mean two things. If the two destroyed boxes are those missing from
// it, the stock stays at 18. If two others never came, two more must go: 16, with 6 left in the
// lot.
test.each([
  ['were thrown away', false, 18],
  ['never came, while others were thrown away', true, 16],
])('two boxes less on the bill %s', (_, changesCounted, left) =>
  actingAs(1, () => {
    const { db, stock, receive, state } = openShop()
    const id = receive({ lines: [line(syrup, 10, 130)] })
    const [lot] = new LotService(db).lotsOf(syrup!)
    // Lot and stock are lowered one by one, with a movement that refers to the lot, and no count
    // takes place.
    new LotService(db).setLotQuantity(lot!, 8)
    const destroyed = { productId: syrup!, quantity: 2, userId: 1, reference: `lot:${lot!.id}` }
    stock.removeStock({ ...destroyed, type: 'destruction' })
    const corrections = new ReceptionCorrection(db)
    const known = corrections.entered(id)
    const lines = [{ ...known.reception.lines[0]!, quantity: 8 }]
    // Something thrown away is reported like a count, since it may explain the lower quantity.
    expect(corrections.countedSince(id, lines)).toEqual([{ name: 'Sirop', stock: 18 }])
    corrections.correct(known, { ...known.reception, lines }, changesCounted)
    expect([state().stock[0], state().lots]).toEqual([
      left,
      [
        ['NOUVEAU', left - 10],
        ['ANCIEN', 10],
      ],
    ])
    new ReceptionCancellation(db).cancel(id)
    // In both cases a cancellation ends at the 10 pieces that were there before the delivery.
    expect([state().stock[0], state().lots]).toEqual([10, [['ANCIEN', 10]]])
  }),
)

test('of boxes that go back, those that were found broken have left the stock', () =>
  actingAs(1, () => {
    const { db, stock, receive, state } = openShop()
    const id = receive({ lines: [line(syrup, 10, 130), line(gloves, 4, 90)] })
    const lots = new LotService(db)
    // Of 20 syrups 17 are found, and the lot is set from 10 to 7 to match: three were broken.
    stock.setStockTo(syrup!, 1, 17)
    lots.setLotQuantity(lots.lotsOf(syrup!)[0]!, 7)
    const corrections = new ReceptionCorrection(db)
    const known = corrections.entered(id)
    corrections.correct(known, { ...known.reception, lines: known.reception.lines.slice(1) }, true)
    // Dropping the line takes off 10, but 3 have left already, so 7 go: 17 - 7 = 10.
    expect([state().stock[0], state().lots]).toEqual([10, [['ANCIEN', 10]]])
  }))

test('a lot that was put right by hand keeps its goods when its delivery is put right too', () =>
  actingAs(1, () => {
    const { db, stock, receive, sell, state } = openShop()
    const id = receive({ lines: [line(syrup, 20, 130)] })
    const [entered] = new LotService(db).lotsOf(syrup!)
    sell(3, [syrup!])
    const sold = { saleId: 1, saleItemId: 1, productId: syrup!, batchId: entered!.id, quantity: 3 }
    // Records that the 3 sold came from this lot, so that its stock can be worked out as delivered
    // less sold.
    db.insert(SaleItemBatchesTable, sold)
    // The books say 10 + 20 - 3 = 27. Finding 17 shows that 10 of the 20 never came, before the
    // bill is corrected to match.
    stock.setStockTo(syrup!, 1, 17)
    new LotService(db).setLotQuantity(entered!, 7)
    const corrections = new ReceptionCorrection(db)
    const known = corrections.entered(id)
    corrections.correct(known, { ...known.reception, lines: [{ ...known.reception.lines[0]!, quantity: 10 }] })
    // The hand-made correction already holds the difference; applying it again would empty the
    // lot.
    expect([state().stock[0], state().lots]).toEqual([
      17,
      [
        ['NOUVEAU', 7],
        ['ANCIEN', 10],
      ],
    ])
    new ReceptionCancellation(db).cancel(id)
    // The 3 that were sold must then have come from the old lot: 10 - 3 = 7.
    expect([state().stock[0], state().lots]).toEqual([7, [['ANCIEN', 7]]])
  }))

test('the till that paid gives or gets the difference, unless it was counted since', () =>
  actingAs(1, () => {
    const [shop, twin] = [openShop(), openShop()]
    const paid = { payment: 'all', cashRegisterId: shop.till.id } as const
    // The till pays 10 × 1300 + 360 = 13,360 instead of 1660, so the correction has to bring
    // 11,700 back.
    const id = shop.receive({ ...mistakes['a price too high'], ...paid })
    twin.receive(paid)
    const corrections = new ReceptionCorrection(shop.db)
    const correct = (changes: Partial<Reception>) => {
      const { reception: entered, ...known } = corrections.entered(id)
      corrections.correct(known, { ...entered, ...changes })
    }
    correct({ lines: reception.lines })
    expect(shop.state()).toEqual(twin.state())
    expect(shop.purchasing.loadPurchase(id)?.payments).toMatchObject([{ amount: 1660 }])

    // 1660 handed over for goods worth 1000 leaves 660 in the shop's favour, a negative debt; the
    // drawer stays at 50,000 - 1660.
    correct({ lines: [line(gloves, 10, 100)], handedOver: 1660 })
    expect([shop.state().drawer, shop.state().debts]).toEqual([48_340, [-660, 0]])
    correct({ lines: reception.lines })
    expect(shop.state()).toEqual(twin.state())

    // With its session closed, the first till takes no more movements, and the new one had no part
    // in the payment.
    shop.db.run(sql`update cash_registers set status = 'closed'`)
    const next = new CashRegisterRepository(shop.db).openRegister(1, 10_000)
    const expectedCash = () => new CashRegisterRepository(shop.db).buildSessionReport(next.id).expectedCash
    correct({ lines: [line(gloves, 4, 100)] })
    // The payment shrinks to the new total of 400, and neither drawer nor debt moves.
    expect([expectedCash(), shop.state().debts]).toEqual([10_000, [0, 0]])
    correct({ payment: 'credit' })
    expect([expectedCash(), shop.state().debts]).toEqual([10_000, [400, 0]])
    correct({ payment: 'partial', partPaid: 150, paymentMethodId: 1, cashRegisterId: next.id })
    // A till that had not paid for this delivery before gives the 150, which leaves 400 - 150 to
    // pay.
    expect([expectedCash(), shop.state().debts]).toEqual([9850, [250, 0]])
  }))

test('what was paid since stays with the supplier who got it', () =>
  actingAs(1, () => {
    const { db, purchasing, receive, state } = openShop()
    const id = receive({})
    const texts = { reference: '', notes: '', cashRegisterId: null }
    purchasing.paySupplier({
      ...texts,
      supplierId: wholesaler!,
      shownDebt: 1660,
      amount: 500,
      paymentMethodId: 6,
      purchaseId: id,
    })
    // Moved a minute on, so that it isn't taken for a payment made with the delivery.
    db.run(sql`update supplier_payments set created_at = created_at + 60`)
    const corrections = new ReceptionCorrection(db)
    const other = receive({ lines: [line(soap, 4, 100)], invoiceNumber: 'BL-2' })
    const amounts = () => [id, other].map(id => purchasing.loadPurchase(id)!.purchase.amountPaid)
    corrections.correct(corrections.entered(id), { ...reception, lines: [line(gloves, 4, 100)] })
    // The delivery now costs 400, so 100 of the 500 paid passes to the other one. The debt is 400
    // + 400 - 500 = 300.
    expect([amounts(), state().debts]).toEqual([
      [400, 100],
      [300, 0],
    ])
    corrections.correct(corrections.entered(id), { ...reception, supplierId: laboratory! })
    // The delivery goes to the laboratory, unpaid at 1660. The wholesaler keeps the 500: 400
    // settles the other delivery and 100 stays as credit.
    expect([amounts(), state().debts]).toEqual([
      [0, 400],
      [-100, 1660],
    ])
  }))

test('whoever enters a delivery once more is told of those that stand, with the goods of the last days', () =>
  actingAs(1, () => {
    const { db, receive } = openShop()
    const [old, last, cancelled] = [receive({}), receive({ invoiceNumber: '' }), receive({})]
    receive({ supplierId: laboratory! })
    // Five days back lies beyond the days for which lines are included.
    db.update(PurchasesTable, { createdAt: afterDays(new Date(), -5) }, eq(PurchasesTable.id, old))
    new ReceptionCancellation(db).cancel(cancelled)
    const syrups = { productId: syrup, quantity: 10, batchNumber: 'NOUVEAU' }
    // The newest comes first; the cancelled delivery and that of the other supplier are missing,
    // and the old one has no lines.
    expect(new ReceptionCorrection(db).knownDeliveries(wholesaler!)).toMatchObject([
      { id: last, invoiceNumber: null, lines: [syrups, { productId: gloves, quantity: 4 }] },
      { id: old, invoiceNumber: 'BL-1', lines: [] },
    ])
  }))

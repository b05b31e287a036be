/*
 * Takes inventories through creation, start, count and completion on a test database, and checks
 * what they leave in the lines, the stock and the journal of movements. The usual path is to set
 * up the stock first, start an inventory, count by label, let sales or corrections come between,
 * and then complete it. The database and both repositories are made anew before each test. As
 * times are compared by the second, several tests move them back by hand to fix what came before
 * what.
 */
import { eq, sql } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { CountsCarriedTable } from '../../data/db/ownTables'
import { carryOpenCountsForward } from '../../data/db/schema/carryOpenCountsForward'
import {
  HeldSalesTable,
  InventoriesTable,
  InventoryItemsTable,
  ProductPacksTable,
  type ProductsTable,
  ProductVariantsTable,
  PurchasesTable,
  StockMovementsTable,
  StockTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { InventoryRepository } from './InventoryRepository'
import { LotService } from './LotService'
import { SellableStock } from './SellableStock'
import { StockRepository } from './StockRepository'

const owner = 1

let db: AppDatabase
let stock: StockRepository
let inventories: InventoryRepository

beforeEach(() => {
  db = testDatabase()
  stock = new StockRepository(db)
  inventories = new InventoryRepository(db)
})

/**
 * The repository is handed no user on create or complete; it is actingAs that makes the owner
 * appear as creator and as the one who completed.
 */
const testAsOwner = (name: string, work: () => void) => test(name, () => actingAs(owner, work))

/**
 * Leaving the quantity out is not the same as giving 0: the stock is then not set at all. The name
 * is also the label by which count() finds the line, so products of one test need different names.
 */
function addProduct(name: string, quantity?: number, values: Partial<typeof ProductsTable.$inferInsert> = {}): number {
  const id = new ProductRepository(db).insertProduct({ name, sku: name, ...values })
  if (quantity !== undefined) stock.setStockTo(id, owner, quantity)
  return id
}

/**
 * The lines come into being on start, so products have to be added before this is called. Several
 * inventories may be in progress side by side.
 */
function startInventory(): number {
  const id = inventories.create('Inventaire mensuel', null)
  inventories.start(id)
  return id
}

/** Counts these products, by their names. */
function count(inventoryId: number, quantities: Record<string, number>): void {
  // Read anew on each call, so that a second count of a line is given the stock as it stands by
  // then.
  const lines = inventories.lines(inventoryId)
  for (const [label, quantity] of Object.entries(quantities)) {
    // A variant has a line and a label of its own, such as "Sirop - 200 ml". A label that is not
    // listed makes the test fail here.
    const { id, stockQuantity } = lines.find(line => line.label === label)!
    inventories.countLine(id, quantity, stockQuantity)
  }
}

/**
 * Sales, deliveries and stocks set by hand are in the journal too; only the reference tells what
 * an inventory has written. Movements without a reference drop out.
 */
const corrections = () =>
  db
    .select()
    .from(StockMovementsTable)
    .all()
    .filter(({ reference }) => reference?.startsWith('inventory:'))

testAsOwner('an inventory lists every stock that is followed, as it is when it starts', () => {
  const syrup = addProduct('Sirop', 4)
  const variantId = db.insert(ProductVariantsTable, { productId: syrup, name: '200 ml', sku: 'S200', barcode: '200' })
  db.insert(StockTable, { productId: syrup, variantId, quantity: 2.5 })
  // Its stock was never set, yet it is listed, with 0 expected. The three products after it must
  // not be: one is inactive, one has no stock followed, one is deleted.
  addProduct('Gants')
  addProduct('Inactif', 5, { isActive: false })
  addProduct('Service', 5, { trackStock: false })
  new ProductRepository(db).deleteProduct(addProduct('Retiré', 5))

  const id = startInventory()
  const lines = inventories.lines(id)
  // Given the id of a line, lines() goes on with those that follow it.
  expect(inventories.lines(id, lines[0]!.id)).toEqual(lines.slice(1))
  expect(lines).toMatchObject([
    { label: 'Sirop', expectedQuantity: 4, barcode: null },
    { label: 'Sirop - 200 ml', expectedQuantity: 2.5, barcode: '200', countedQuantity: null, difference: null },
    { label: 'Gants', expectedQuantity: 0 },
  ])
  expect(inventories.find(id)).toMatchObject({ status: 'in_progress', totalProducts: 3, inventoryCreatedBy: owner })
  expect(inventories.active()?.id).toBe(id)
})

testAsOwner('references count the inventories of the day', () => {
  const [first, second] = [inventories.create('Matin', 'Rayon A'), inventories.create('Soir', null)]
  // The list begins with the latest, while the numbers in the references rise in the order of
  // creation.
  expect(inventories.list().map(({ id }) => id)).toEqual([second, first])
  expect(inventories.find(first)?.reference).toMatch(/^INV\d{6}0001$/)
  expect(inventories.find(second)?.reference).toMatch(/^INV\d{6}0002$/)
})

testAsOwner('a second count replaces the first, and is not counted again', () => {
  addProduct('Sirop', 5)
  const id = startInventory()
  count(id, { Sirop: 7 })
  count(id, { Sirop: 0 })
  // The second count is compared with the stock, not with the first count: 0 - 5 = -5. The line
  // still adds only one to totalCounted.
  expect(inventories.lines(id)).toMatchObject([{ countedQuantity: 0, difference: -5 }])
  expect(inventories.find(id)?.totalCounted).toBe(1)
  expect(() => count(id, { Sirop: Number.NaN })).toThrow('Quantité invalide')
})

testAsOwner('an inventory says how far it is', () => {
  for (const name of ['Sirop', 'Gants', 'Coton']) addProduct(name, 5)
  const draft = inventories.create('Plus tard', null)
  // Nothing is listed before the start, and the progress must then be 0, where dividing 0 by 0
  // would give NaN.
  expect(inventories.detail(draft)?.summary).toEqual({ total: 0, counted: 0, differences: 0, progress: 0 })
  const id = startInventory()
  count(id, { Gants: 5, Coton: 0 })
  // Gants was found as expected: it is counted but is no difference. Coton, 0 instead of 5, is
  // both. Progress is a fraction, not a percentage.
  expect(inventories.detail(id)?.summary).toEqual({ total: 3, counted: 2, differences: 1, progress: 2 / 3 })
})

testAsOwner('completing with adjustment adds what each count found more or less, whatever is sold meanwhile', () => {
  const short = addProduct('Manquant', 40)
  const over = addProduct('En trop', 24)
  const right = addProduct('Juste', 3)
  const weighed = addProduct('Pesé', 0.3)
  const uncounted = addProduct('Oublié', 6)
  const found = addProduct('Trouvé')
  addProduct('Absent')
  const id = startInventory()
  const sell = (productId: number, quantity: number) =>
    stock.removeStock({ productId, type: 'sale', userId: owner, quantity })

  // Sold before the count, so the open lines follow: 24 - 2 = 22 and 6 - 2 = 4 are expected from
  // then on.
  for (const productId of [over, uncounted]) sell(productId, 2)
  expect(inventories.lines(id).map(line => line.expectedQuantity)).toEqual([40, 22, 3, 0.3, 4, 0, 0])
  count(id, { Manquant: 39, 'En trop': 24, Juste: 3, Pesé: 0.1, Trouvé: 3, Absent: 0 })
  // For this product the sale below falls in a later second than its count, while for the others
  // both may share one. The correction has to be right either way.
  const aSecondAgo = new Date(Date.now() - 1000)
  db.update(InventoryItemsTable, { countedAt: aSecondAgo }, eq(InventoryItemsTable.productId, found))
  // Sold after the count, so it must not be mistaken for a shortage. "En trop" was 24 against 22,
  // which is 2 more; the sale leaves 21, and completing makes it 23, not the 24 that were counted.
  for (const productId of [short, over, right, found]) sell(productId, 1)

  inventories.complete(id, true)
  const stocks = [short, over, right, uncounted, found].map(productId => stock.stockQuantityOf(productId))
  expect(stocks).toEqual([38, 23, 2, 4, 2])
  expect(stock.stockQuantityOf(weighed)).toBe(0.1)
  const correction = { type: 'adjustment', notes: 'Ajustement inventaire', reference: `inventory:${id}`, userId: owner }
  // Neither "Juste" nor "Absent" has a movement, as their difference is 0, and "Oublié" has none
  // because nobody counted it. "Pesé" needs rounding: 0.1 - 0.3 is not exactly -0.2 in floating
  // point. "Trouvé" passes through -1, sold before its 3 were entered.
  expect(corrections()).toMatchObject([
    { ...correction, productId: short, quantity: -1, quantityBefore: 39, quantityAfter: 38 },
    { ...correction, productId: over, quantity: 2, quantityBefore: 21, quantityAfter: 23 },
    { ...correction, productId: weighed, quantity: -0.2, quantityBefore: 0.3, quantityAfter: 0.1 },
    { ...correction, productId: found, quantity: 3, quantityBefore: -1, quantityAfter: 2 },
  ])
  // Six of the seven lines: a count of 0 or one without difference is a count as well.
  expect(inventories.find(id)).toMatchObject({ status: 'completed', inventoryCompletedBy: owner, totalCounted: 6 })
  expect(inventories.active()).toBeNull()
})

testAsOwner('what was corrected since it was counted is not corrected again', () => {
  const [both, onPage, delivered] = ['Deux fois', 'Sur sa page', 'Livré'].map(name => addProduct(name, 38))
  const mistyped = addProduct('Mal saisi')
  const receive = (quantity: number, reference: string) =>
    stock.adjustStock({ productId: mistyped, type: 'purchase', quantity, reference, userId: owner })
  const createdAt = new Date(2020, 1, 1)
  db.insert(PurchasesTable, { reference: 'ACH1', paymentStatus: 'cancelled', createdAt })
  db.insert(PurchasesTable, { reference: 'ACH2' })
  receive(100, 'ACH1')
  // The first inventory's counts are put back by a second below. Without this, the opening stocks
  // would seem to have been set after them, and would pass for later corrections.
  db.update(StockMovementsTable, { createdAt: new Date(2020, 1, 1) }, sql`true`)
  const [first, second] = [startInventory(), startInventory()]
  for (const id of [first, second]) count(id, { 'Deux fois': 37 })
  count(first, { 'Sur sa page': 37, Livré: 37, 'Mal saisi': 10 })
  db.update(InventoryItemsTable, { countedAt: new Date(Date.now() - 1000) }, eq(InventoryItemsTable.inventoryId, first))
  // Whoever set 36 did so after the count of 37, so the 36 stands.
  stock.setStockTo(onPage!, owner, 36)
  // The count found 10 where 100 had been entered, a difference of -90. These two movements bring
  // the stock to 100 - 100 + 10 = 10 already, so taking off 90 more would be wrong.
  receive(-100, 'ACH1')
  receive(10, 'ACH2')
  // New goods are no correction of what was counted: 38 + 5 = 43, and the one that was missing
  // still comes off, which makes 42.
  new LotService(db).addLot({ productId: delivered!, quantity: 5, isNewGoods: true })
  // The later count is completed first and takes "Deux fois" from 38 to 37. The earlier one found
  // the same piece missing and must not take it off again.
  for (const id of [second, first]) inventories.complete(id, true)
  const stocks = [both, onPage, delivered, mistyped].map(productId => stock.stockQuantityOf(productId!))
  expect(stocks).toEqual([37, 36, 42, 10])
})

testAsOwner('lots that were thrown away, or entered, once a count had found it out, are not counted twice', () => {
  const lots = new LotService(db)
  const [expired, found, both] = ['Périmé', 'Retrouvé', 'Périmé, et perdu'].map(name => {
    const productId = addProduct(name, 0)
    const lotId = lots.addLot({ productId, quantity: 6, isNewGoods: true })
    stock.setStockTo(productId, owner, 16)
    return { productId, lotId }
  })
  db.update(StockMovementsTable, { createdAt: new Date(2020, 1, 1) }, sql`true`)
  const id = startInventory()
  // Against a stock of 16 these are differences of -6, +4 and -7.
  count(id, { Périmé: 10, Retrouvé: 20, 'Périmé, et perdu': 9 })
  db.update(InventoryItemsTable, { countedAt: new Date(Date.now() - 1000) }, eq(InventoryItemsTable.inventoryId, id))
  // Writing off a lot takes its 6 from the stock, which leaves 10. That explains all of the first
  // difference, but only 6 of the 7 in the last, so completing takes off one more and ends at 9.
  for (const { lotId } of [expired!, both!]) lots.writeOffLot(lotId, owner)
  lots.addLot({ productId: found!.productId, quantity: 4, isNewGoods: true })
  inventories.complete(id, true)
  const stocks = [expired, found, both].map(product => stock.stockQuantityOf(product!.productId))
  expect(stocks).toEqual([10, 20, 9])
})

// The earlier count finds 73 where the stock says 38. Adjusted first, it adds 35, which the later
// one has to undo; adjusted last, it must add nothing. With 38 found, the later count has no
// difference of its own and must prevail all the same.
testAsOwner('of two counts of one shelf the later one stands, whichever is adjusted first', () => {
  for (const [name, isLaterFirst, found] of [
    ['Bande', false, 37],
    ['Gaze', true, 37],
    ['Ouate', false, 38],
    ['Coton', true, 38],
  ] as const) {
    const productId = addProduct(name, 38)
    db.update(StockMovementsTable, { createdAt: new Date(2020, 1, 1) }, sql`true`)
    const [earlier, later] = [startInventory(), startInventory()]
    count(earlier!, { [name]: 73 })
    count(later!, { [name]: found })
    for (const [id, seconds] of [
      [earlier, 20],
      [later, 10],
    ] as const) {
      const countedAt = new Date(Date.now() - seconds * 1000)
      db.update(InventoryItemsTable, { countedAt }, eq(InventoryItemsTable.inventoryId, id))
      db.update(InventoriesTable, { startedAt: countedAt }, eq(InventoriesTable.id, id))
    }
    // Only the order of completing varies; the times set above keep the earlier count earlier in
    // each round.
    for (const id of isLaterFirst ? [later, earlier] : [earlier, later]) inventories.complete(id, true)
    expect(stock.stockQuantityOf(productId), name).toBe(found)
  }
})

testAsOwner('a count made before the program was updated is compared with the stock of its own moment', () => {
  const products = [addProduct('Vendu avant', 24), addProduct('Vendu après', 40), addProduct('Invendu', 5)]
  const id = startInventory()
  const [beforeCount, countedAt] = [new Date(2026, 4, 4, 10), new Date(2026, 4, 4, 11)]
  const sell = (productId: number, quantity: number) =>
    stock.removeStock({ productId, type: 'sale', userId: owner, quantity })
  sell(products[0]!, 2)
  // Reaches only what was written so far: the first sale now lies an hour before the count, while
  // the one below keeps the present time.
  db.update(StockMovementsTable, { createdAt: beforeCount }, sql`true`)
  sell(products[1]!, 3)
  for (const [index, countedQuantity] of [24, 39, 4].entries()) {
    const isLine = eq(InventoryItemsTable.productId, products[index]!)
    // These differences are taken from the stock at the start: 24 - 24, 39 - 40 and 4 - 5. For the
    // first product that is wrong at the moment of the count, when 22 were left and 24 were found.
    db.update(InventoryItemsTable, { countedQuantity, difference: [0, -1, -1][index], countedAt }, isLine)
  }
  db.delete(CountsCarriedTable, sql`true`)

  // The second round must not shift the differences again. They come to +2, -1 and -1, applied to
  // the present stocks of 22, 37 and 5.
  for (const _ of ['first opening', 'second opening']) carryOpenCountsForward(db)
  inventories.complete(id, true)
  expect(products.map(productId => stock.stockQuantityOf(productId))).toEqual([24, 36, 4])
})

testAsOwner('the stock of a variant is corrected beside that of its product', () => {
  const productId = addProduct('Sirop', 4)
  const variantId = db.insert(ProductVariantsTable, { productId, name: '200 ml', sku: 'S200' })
  db.insert(StockTable, { productId, variantId, quantity: 2 })
  const id = startInventory()
  count(id, { 'Sirop - 200 ml': 9 })
  inventories.complete(id, true)
  // The row without a variant is the product's own stock, which nobody counted here and which
  // stays at 4.
  expect(db.select().from(StockTable).all()).toMatchObject([
    { variantId: null, quantity: 4 },
    { variantId, quantity: 9 },
  ])
})

testAsOwner('a product that an older inventory lists twice gets one stock, from its last line', () => {
  const productId = addProduct('Trouvé')
  const id = startInventory()
  // start() has made one line for the product already; this is the second. They are counted as 3
  // and 4 below, and the stock must become 4 in a single movement, not 7.
  db.insert(InventoryItemsTable, { inventoryId: id, productId, expectedQuantity: 0 })
  for (const [index, line] of inventories.lines(id).entries()) inventories.countLine(line.id, 3 + index, 0)
  inventories.complete(id, true)
  expect(db.select().from(StockTable).all()).toMatchObject([{ quantity: 4 }])
  expect(corrections()).toMatchObject([{ quantityBefore: 0, quantityAfter: 4 }])
})

testAsOwner('completing without adjustment keeps the stock', () => {
  const productId = addProduct('Sirop', 5)
  const id = startInventory()
  count(id, { Sirop: 2 })
  inventories.complete(id, false)
  expect(stock.stockQuantityOf(productId)).toBe(5)
  // The 3 that are missing stay a finding of the inventory: without the adjustment they reach
  // neither the stock nor the journal.
  expect(corrections()).toEqual([])
  expect(inventories.find(id)).toMatchObject({ status: 'completed', totalDifference: 15 })
})

testAsOwner('an adjustment leaves the lots alone: nothing beyond the stock is sold from them', () => {
  const productId = addProduct('Insuline', 10, { tracksBatches: true })
  const lots = new LotService(db)
  for (const quantity of [6, 4]) lots.addLot({ productId, quantity })
  for (const [counted, sellable, untracked] of [
    [7, 7, -3],
    [12, 12, 2],
  ] as const) {
    const id = startInventory()
    count(id, { Insuline: counted })
    inventories.complete(id, true)
    expect(lots.lotsOf(productId).map(({ quantity }) => quantity)).toEqual([6, 4])
    expect(new SellableStock(db).sellableQuantity(productId)).toBe(sellable)
    // The stock less what the lots hold: 7 - 10 = -3, then 12 - 10 = 2. It may be negative, as the
    // lots keep their 6 and 4 whatever was counted.
    expect(lots.untrackedQuantity(productId)).toBe(untracked)
  }
})

const steps = {
  start: (id: number) => inventories.start(id),
  count: (id: number) => count(id, { Sirop: 1 }),
  complete: (id: number) => inventories.complete(id, true),
  cancel: (id: number) => inventories.cancel(id),
}
type Step = keyof typeof steps

// Each row gives the steps taken, the steps then refused and the message. Counting is left out of
// the first row because a draft has no lines, so the helper would fail before reaching the
// repository.
test.each<[Step[], Step[], string]>([
  [[], ['complete', 'cancel'], "Cet inventaire n'est pas encore démarré."],
  [['start'], ['start'], 'Cet inventaire est déjà démarré.'],
  [['start', 'count', 'complete'], ['start', 'count', 'complete', 'cancel'], 'Cet inventaire est déjà terminé.'],
  [['start', 'count', 'cancel'], ['start', 'count', 'complete', 'cancel'], 'Cet inventaire est annulé.'],
])('after %j it refuses %j and changes nothing', (taken, refused, message) =>
  actingAs(owner, () => {
    const productId = addProduct('Sirop', 5)
    const id = inventories.create('Inventaire', null)
    for (const step of taken) steps[step](id)
    // Set once the steps are taken, so that a refused step that wrote to the stock nevertheless
    // would show against the 20.
    stock.setStockTo(productId, owner, 20)
    const state = () => [inventories.find(id), inventories.lines(id), stock.stockQuantityOf(productId)]
    const before = state()
    for (const step of refused) expect(() => steps[step](id), step).toThrow(message)
    expect(state()).toEqual(before)
  }),
)

test('what stands aside for paused sales is known to whoever counts', () => {
  const id = addProduct('Zincovir', 17)
  const items = [
    { productId: id, variantId: null, quantity: 2 },
    { productId: id, variantId: 9, quantity: 4 },
  ]
  // Both readable sales hold 2 of the product itself, which makes the 4 expected; what they hold
  // of variant 9 is not part of this line. The text that is no JSON must be passed over without an
  // error.
  for (const cartData of [JSON.stringify({ items }), JSON.stringify({ items }), 'none']) {
    db.insert(HeldSalesTable, { userId: owner, cartData })
  }
  const pausedOf = () => inventories.lines(startInventory()).map(line => inventories.pausedQuantity(line.id))
  expect(actingAs(owner, pausedOf)).toEqual([4])
})

test('what has come out of opened boxes is known to whoever counts the closed ones', () => {
  const ids = [addProduct('Boîte', 26), addProduct('Plaquette', 0), addProduct('Comprimé', 3)]
  // The index starts at 0 on the shortened list, so ids[index] is the product just before: the box
  // holds strips, and the strip holds pills.
  for (const [index, productId] of ids.slice(1).entries())
    db.insert(ProductPacksTable, { parentId: ids[index]!, productId, label: 'Unité', factor: 10 })
  const openedOf = () => inventories.lines(startInventory()).map(line => inventories.openedUnits(line.id))
  const pills = [{ label: 'Comprimé', quantity: 3 }]
  // The box looks through both levels and finds the 3 loose pills, but does not mention the
  // strips, of which there are 0. Nothing comes out of a pill, so its list is empty.
  expect(actingAs(owner, openedOf)).toEqual([pills, pills, []])
})

test('a count tells the other pages of its line alone', () => {
  actingAs(owner, () => {
    for (const name of ['Sirop', 'Gants']) addProduct(name, 5)
    const id = startInventory()
    const told: object[] = []
    // Registered only now, so that adding the products and starting the inventory are not among
    // what is told.
    db.onCommit(changes => told.push(Object.fromEntries(changes)))
    db.transaction(() => count(id, { Gants: 4 }))
    const line = inventories.lines(id)[1]!
    expect(told).toEqual([{ inventories: [id], inventoryLines: [line.id] }])
    // A page that is told of these ids can read the one line again and gets the same as from the
    // whole list.
    expect(inventories.linesWithIds([line.id])).toEqual([line])
  })
})

test('a number that another clock has drawn already is passed over', () => {
  actingAs(owner, () => {
    const first = inventories.find(inventories.create('Un', null))!
    // The first inventory no longer counts among those of the day, but still holds the number that
    // a mere count of them would give next. The second must take the one after it.
    db.update(InventoriesTable, { createdAt: new Date(2020, 1, 1) }, eq(InventoriesTable.id, first.id))
    const second = inventories.find(inventories.create('Deux', null))!
    expect(Number(second.reference.slice(3)) - Number(first.reference.slice(3))).toBe(1)
  })
})

/*
 * Covers the making and removal of sale units, the opening and closing of boxes, and what a cart
 * or a sale makes of them. Each test starts on a new database with one box product, whose id is in
 * boxId. The unit helper creates a sale unit below a given product, so feeding its result back in
 * builds boxes within boxes. The tests then set stock levels, act, and compare the quantities
 * left.
 */
import { asc } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { StockMovementsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { LotService } from '../../stock/host/LotService'
import { SellableStock } from '../../stock/host/SellableStock'
import { StockRepository } from '../../stock/host/StockRepository'
import { MedicineRepository } from './MedicineRepository'
import { PackOpening } from './PackOpening'
import { PackService } from './PackService'
import { ProductRepository } from './ProductRepository'

let db: AppDatabase
let products: ProductRepository
let packs: PackService
let opening: PackOpening
let stock: StockRepository
let sellable: SellableStock
let boxId: number

beforeEach(() => {
  db = testDatabase()
  products = new ProductRepository(db)
  packs = new PackService(db)
  opening = new PackOpening(db)
  stock = new StockRepository(db)
  sellable = new SellableStock(db)
  boxId = products.insertProduct({ name: 'Doliprane', sku: 'DOL', costPrice: 1000, trackStock: true })
})

/**
 * Two units of the same product need different labels, since a label in use is refused; hence the
 * parameter.
 */
const unit = (parentId: number, factor: number, label = 'Comprimé') =>
  packs.createSaleUnit({ parentId, label, factor, price: 50, barcode: '' })

test('a unit takes after its box, with a code and price of its own', () => {
  new MedicineRepository(db).saveMedicine(boxId, {
    list: 'list1',
    dci: 'Paracétamol',
    reimbursable: true,
    referencePrice: 1000,
  })
  // The spaces are deliberate: the label is expected trimmed, and the barcode without those inside
  // it either.
  const unitId = packs.createSaleUnit({
    parentId: boxId,
    label: ' Comprimé ',
    factor: 30,
    price: 50,
    barcode: ' 340 09 ',
  })
  // The cost is the box's share, 1000 / 30 rounded to 33.33, and the code is that of the box with
  // the factor added.
  expect(products.productRowById(unitId)).toMatchObject({
    name: 'Doliprane · Comprimé',
    sku: 'DOL-D30',
    barcode: '34009',
    costPrice: 33.33,
    lowStockThreshold: 0,
  })
  expect(products.retailPriceOf(unitId)).toBe(50)
  expect(new MedicineRepository(db).medicineOf(unitId)).toMatchObject({
    prescriptionList: 'list1',
    referencePrice: 33.33,
  })
})

test.each([
  [{ label: ' ' }, "Indiquez l'unité vendue."],
  [{ factor: 1 }, 'Il faut au moins 2 unités par conditionnement.'],
  [{ price: 0 }, 'Indiquez le prix de vente.'],
  [{ parentId: 999 }, 'Article introuvable.'],
  [{ label: 'PLAQUETTE' }, '« PLAQUETTE » existe déjà pour cet article.'],
  [{ barcode: '1 2 3' }, 'Ce code-barres est déjà utilisé.'],
])('refuses a unit with %o', (fault, message) => {
  // The strip and the other product are there for the last two cases: the label clashes whatever
  // its case, and the barcode once its spaces are gone.
  unit(boxId, 3, 'Plaquette')
  products.insertProduct({ name: 'Autre', sku: 'AUT', barcode: '123' })
  const good = { parentId: boxId, label: 'Comprimé', factor: 30, price: 50, barcode: '' }
  // The fault is spread last and replaces one field of a valid unit, so the message can only come
  // from that field.
  expect(() => packs.createSaleUnit({ ...good, ...fault })).toThrow(message)
})

test('a unit that was removed, or deleted from the list, can be created again', () => {
  packs.removeSaleUnit(packs.packOf(unit(boxId, 30))!.id)
  products.deleteProduct(unit(boxId, 30))
  expect(packs.saleUnitsOf(boxId)).toEqual([])
  // This is the third unit of 30. The two before it are gone from the list but still hold their
  // codes, hence the ending 3.
  expect(products.productRowById(unit(boxId, 30))?.sku).toBe('DOL-D30-3')
})

test('units in stock or smaller units keep a unit from being removed or recounted', () => {
  const stripId = unit(boxId, 3, 'Plaquette')
  const strip = packs.packOf(stripId)!
  const tabletId = unit(stripId, 10)
  expect(() => packs.removeSaleUnit(strip.id)).toThrow("Retirez d'abord les unités plus petites.")
  // With the smaller unit gone, the first reason to refuse no longer applies and the stock becomes
  // the next one.
  products.deleteProduct(tabletId)
  stock.setStockTo(stripId, 1, 2)
  expect(() => packs.removeSaleUnit(strip.id)).toThrow('Il reste des unités en stock')
  expect(() => packs.updateSaleUnit(strip.id, 4, 60)).toThrow("Vendez d'abord les unités en stock")
  // The factor stays at 3, so only the price changes, which units in stock don't prevent.
  packs.updateSaleUnit(strip.id, 3, 60)
  expect(products.retailPriceOf(stripId)).toBe(60)
})

test('what boxes within boxes can give is counted in whole boxes at each level', () => {
  const stripId = unit(boxId, 3, 'Plaquette')
  const tabletId = unit(stripId, 10)
  stock.setStockTo(boxId, 1, 2.5)
  stock.setStockTo(stripId, 1, 1)
  // Of 2.5 boxes only 2 can be opened, which gives 6 strips. With the strip already in stock that
  // makes 7, or 70 tablets. A product's own stock isn't part of openableUnits, but it is part of
  // what saleUnitsOf calls available.
  expect([boxId, stripId, tabletId].map(id => sellable.openableUnits(id))).toEqual([0, 6, 70])
  expect(packs.saleUnitsOf(boxId).map(({ pack, available }) => [pack.label, available])).toEqual([
    ['Plaquette', 7],
    ['Comprimé', 70],
  ])
  products.deleteProduct(boxId)
  // A deleted box is no longer opened, which leaves the 10 tablets of the one strip in stock.
  expect(sellable.openableUnits(tabletId)).toBe(10)
})

test('six levels are opened, and five climbed to the root', () => {
  const chain = [boxId]
  // The index in the chain is the number of levels below the box, each level holding 2 of the
  // next.
  for (let level = 1; level <= 7; level++) chain.push(unit(chain.at(-1)!, 2, `Niveau ${level}`))
  stock.setStockTo(boxId, 1, 1)
  // One box is 2 to the power of 6, or 64 units, six levels down; from the seventh it is out of
  // reach.
  expect([6, 7].map(level => sellable.openableUnits(chain[level]!))).toEqual([64, 0])
  // From level 5 the climb ends at the box itself; from level 6 it stops one short, at level 1.
  expect([5, 6].map(level => packs.rootProduct(chain[level]!)?.id)).toEqual([chain[0], chain[1]])
})

test('opening boxes moves their stock and their lots, first expiry first', () => {
  const lots = new LotService(db)
  products.updateProduct(boxId, { tracksBatches: true })
  const unitId = unit(boxId, 10)
  const [soon, later] = [new Date(2040, 0, 31), new Date(2041, 0, 31)]
  lots.addLot({ productId: boxId, batchNumber: 'L2', expiryDate: later, quantity: 2, isNewGoods: true })
  lots.addLot({ productId: boxId, batchNumber: 'L1', expiryDate: soon, quantity: 1, isNewGoods: true })
  lots.addLot({ productId: boxId, batchNumber: 'L0', expiryDate: new Date(2020, 0, 1), quantity: 1, isNewGoods: true })
  lots.addLot({ productId: unitId, batchNumber: 'L1', expiryDate: soon, quantity: 4, isNewGoods: true })

  const pack = packs.packOf(unitId)!
  // Four boxes are there, but L0 has expired, so only three can be opened.
  expect(() => opening.openPack(pack, 4, 1)).toThrow('Il ne reste pas assez de « Doliprane ».')
  const left = (id: number) => lots.lotsOf(id).map(lot => [lot.batchNumber, lot.quantity])
  const stocks = () => [boxId, unitId].map(id => [stock.stockQuantityOf(id), left(id)])
  const before = stocks()
  // The inner call runs first: one box is opened and closed again at once, and both stock and lots
  // must be back where they were.
  opening.closePack(pack, opening.openPack(pack, 1, 1), 1)
  expect(stocks()).toEqual(before)

  const openedLots = opening.openPack(pack, 2, 1, 'sale:9')
  // The two boxes came from L1, which expires first, and then from L2; the expired L0 was passed
  // over. The units of L1 joined the 4 already there, while L2 got a new lot.
  expect(left(boxId)).toEqual([
    ['L0', 1],
    ['L2', 1],
  ])
  expect(left(unitId)).toEqual([
    ['L1', 14],
    ['L2', 10],
  ])
  expect(db.select().from(StockMovementsTable).orderBy(asc(StockMovementsTable.id)).all().slice(-2)).toMatchObject([
    { type: 'split_out', quantity: -2, notes: 'Ouvert pour Doliprane · Comprimé', reference: 'sale:9' },
    { type: 'split_in', quantity: 20, notes: '2 × Doliprane ouverts (10 par conditionnement)', reference: 'sale:9' },
  ])
  // Brings the unit lot L1 from 14 down to 9, fewer than the 10 that its box brought.
  lots.consumeLots(unitId, 5)
  expect(() => opening.closePack(pack, openedLots, 1)).toThrow('Des unités de cette boîte ont déjà été vendues.')
})

test('a narcotic is neither sold by the unit nor opened', () => {
  // Created while the box is still an ordinary product, since a narcotic gets no units afterwards.
  const unitId = unit(boxId, 10)
  stock.setStockTo(boxId, 1, 5)
  new MedicineRepository(db).setList(boxId, 'narcotic')
  expect(() => unit(boxId, 5, 'Ampoule')).toThrow("Un stupéfiant ne se vend pas à l'unité ici.")
  expect(() => opening.openPack(packs.packOf(unitId)!, 1, 1)).toThrow("Un stupéfiant ne se vend pas à l'unité ici.")
  // Unlike openPack, the sale doesn't throw: it goes on with the boxes left closed.
  opening.openBoxesForSale(new Map([[unitId, 3]]), 'sale:1', 1)
  expect(stock.stockQuantityOf(boxId)).toBe(5)
})

test('a cart is told what it lacks once whole boxes are taken', () => {
  const unitId = unit(boxId, 10)
  stock.setStockTo(boxId, 1, 3)
  // The unit is put in the map before its box on purpose: the boxes sold whole must be set aside
  // first in whatever order the cart lists them.
  const check = (boxes: number, units: number) =>
    opening.checkPackStock(
      new Map([
        [unitId, units],
        [boxId, boxes],
      ]),
    )
  expect(check(2, 10)).toEqual([])
  expect(check(2, 15)).toEqual([
    '« Doliprane · Comprimé » : il en reste 10 à vendre, boîtes comprises, pour 15 au panier.',
  ])
  // A box that comes out of nothing larger gets no message, even at 9 sold out of 3.
  expect(check(9, 0)).toEqual([])
})

// In the first case 12 units are sold with 5 in stock, so one box covers the 7 lacking and 15
// units are there. The expected stock is that before the sale takes its own goods, which
// openBoxesForSale leaves to its caller.
test.each([
  ['only the boxes that it lacks', { box: 3, unit: 5 }, { box: 0, unit: 12 }, { box: 2, unit: 15 }],
  ['not the boxes that it sells whole', { box: 3, unit: 0 }, { box: 2, unit: 25 }, { box: 2, unit: 10 }],
  ['none for what no box covers', { box: 0, unit: 1 }, { box: 0, unit: 5 }, { box: 0, unit: 1 }],
])('a sale opens %s', (_, before, sold, after) => {
  const unitId = unit(boxId, 10)
  stock.setStockTo(boxId, 1, before.box)
  stock.setStockTo(unitId, 1, before.unit)
  opening.openBoxesForSale(
    new Map([
      [unitId, sold.unit],
      [boxId, sold.box],
    ]),
    'sale:1',
    1,
  )
  expect({ box: stock.stockQuantityOf(boxId), unit: stock.stockQuantityOf(unitId) }).toEqual(after)
})

test('a sale opens a carton for a box for its tablets', () => {
  const stripId = unit(boxId, 3, 'Plaquette')
  const tabletId = unit(stripId, 10)
  stock.setStockTo(boxId, 1, 1)
  // 12 tablets need 2 strips, and the box gives 3: one strip stays closed and 20 tablets are
  // loose.
  opening.openBoxesForSale(new Map([[tabletId, 12]]), 'sale:1', 1)
  expect([boxId, stripId, tabletId].map(id => stock.stockQuantityOf(id))).toEqual([0, 1, 20])
})

test.each([
  ['the unit', { openable: 10, box: 1, unit: 0 }],
  ['its box', { openable: Number.POSITIVE_INFINITY, box: 1, unit: 20 }],
])('a unit never runs out once the stock of %s is no longer followed', (uncounted, after) => {
  const unitId = unit(boxId, 10)
  stock.setStockTo(boxId, 1, 1)
  const sold = new Map([[unitId, 12]])
  // One box gives 10 of the 12 units, so the cart is short until a stock is no longer followed.
  expect(opening.checkPackStock(sold)).toHaveLength(1)
  products.updateProduct(uncounted === 'the unit' ? unitId : boxId, { trackStock: false })
  expect(opening.checkPackStock(sold)).toEqual([])
  const openable = sellable.openableUnits(unitId)
  opening.openBoxesForSale(sold, 'sale:1', 1)
  // A unit that isn't followed lacks nothing, so no box is opened. With the box not followed, 2
  // are opened for the 12 units: 20 units enter, and the box's own figure stays at 1.
  expect({ openable, box: stock.stockQuantityOf(boxId), unit: stock.stockQuantityOf(unitId) }).toEqual(after)
})

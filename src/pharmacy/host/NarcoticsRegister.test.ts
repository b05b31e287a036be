/*
 * Checks the narcotics register on a fresh database: balances and gaps of a ledger, what a
 * movement shows about its sale, which products stay listed, and the rules for destroying and
 * counting. Most tests move the stock of one narcotic through move(), then read the ledger back.
 * Destructions and counts start from lots instead, since those tests compare the stock with what
 * the lots hold.
 */
import { eq } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { PrescriptionList } from '../../catalog/PrescriptionList'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  PrescriptionsTable,
  ProductsTable,
  ReturnsTable,
  SaleItemBatchesTable,
  SalesTable,
  type StockMovement,
  StockMovementsTable,
  StockTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import { closingBalance, isBalanced, totalIn, totalOut } from '../NarcoticLedger'
import { NarcoticsRegister } from './NarcoticsRegister'

/**
 * The first user, whose name the ledger shows as Pharmacien titulaire.
 */
const owner = 1
let db: AppDatabase
let register: NarcoticsRegister
let stock: StockRepository
let lots: LotService
let productId: number

beforeEach(() => {
  db = testDatabase()
  register = new NarcoticsRegister(db)
  stock = new StockRepository(db)
  lots = new LotService(db)
  productId = addNarcotic('Morphine')
})

/**
 * The list is what brings a product into the register; the product alone would not be there.
 */
function addNarcotic(name: string): number {
  const id = new ProductRepository(db).insertProduct({ name, sku: name })
  new MedicineRepository(db).saveMedicine(id, { list: 'narcotic' })
  return id
}

/**
 * Books the movement as the shop does, then rewrites the newest row with a date or an end quantity
 * of the test's choosing. Naming quantity again gives the update a column to set even when nothing
 * else was passed. Without a type, a negative quantity is a sale and any other a purchase.
 */
function move(quantity: number, { type, reference, ...dated }: Partial<StockMovement> = {}): void {
  const usualType = quantity < 0 ? 'sale' : 'purchase'
  stock.adjustStock({ productId, type: type ?? usualType, userId: owner, quantity, reference })
  const { id } = db.select().from(StockMovementsTable).all().at(-1)!
  db.update(StockMovementsTable, { quantity, ...dated }, eq(StockMovementsTable.id, id))
}

// The 10 of the last second of 2025 become the opening balance, the 4 sold at midnight belong to
// 2026, and the delivery at midnight of 2027 no longer does: 10 - 4 = 6. From 2030 on there are no
// lines, and the opening balance is 10 - 4 + 1 = 7.
test('a year begins with the balance of the one before, and its first second belongs to it', () => {
  move(10, { createdAt: new Date(2025, 11, 31, 23, 59, 59), reference: 'ACH1' })
  move(-4, { createdAt: new Date(2026, 0, 1) })
  move(1, { createdAt: new Date(2027, 0, 1) })
  const ledger = register.ledger(productId, { from: new Date(2026, 0, 1), to: new Date(2027, 0, 1) })
  expect(ledger.lines.map(({ movement, gap }) => [movement.quantity, gap])).toEqual([[-4, 0]])
  expect([ledger.openingBalance, totalIn(ledger), totalOut(ledger), closingBalance(ledger)]).toEqual([10, 0, 4, 6])
  expect(isBalanced(ledger)).toBe(true)
  const empty = register.ledger(productId, { from: new Date(2030, 0, 1) })
  expect([empty.lines, empty.openingBalance, closingBalance(empty)]).toEqual([[], 7, 7])
})

// The first movement is made to end at 9.9996 or 9.9995 while the stock stays at 10, where the
// second one starts. A difference of 0.0004 still passes as balanced, one of 0.0005 does not. The
// gap stands on the second line, and the stock itself agrees with the last movement.
test.each([
  [9.9996, true],
  [9.9995, false],
])('a movement that starts elsewhere than the last one ended is a gap: %d', (quantityAfter, balanced) => {
  move(10, { quantityAfter })
  move(-4)
  const { lines, stockGap } = register.ledger(productId)
  expect([isBalanced(register.ledger(productId)), stockGap]).toEqual([balanced, 0])
  expect(lines[1]!.gap).toBeCloseTo(10 - quantityAfter, 6)
})

test('a stock that differs from its last movement is a gap in every year', () => {
  move(10, { createdAt: new Date(2026, 5, 1) })
  // Changes the stock without a movement: 12 against the 10 at which the last one ended. The year
  // asked for lies before any movement and reports the 2 all the same.
  db.update(StockTable, { quantity: 12 }, eq(StockTable.productId, productId))
  expect(register.ledger(productId, { from: new Date(2020, 0, 1), to: new Date(2021, 0, 1) }).stockGap).toBe(2)
})

test('each movement tells what stands behind it', () => {
  const saleId = db.insert(SalesTable, { reference: 'TKT1', userId: owner, priceTypeId: 1, total: 0, subtotal: 0 })
  db.insert(PrescriptionsTable, { number: 'ORD1', saleId, patientName: 'Awa', prescriberName: 'Dr Koné' })
  const sold = { saleId, saleItemId: 1, quantity: 1, batchId: 1 }
  // The line without a lot number is skipped, which leaves "A, B". Lot X belongs to another
  // product of the same sale and must not show up.
  for (const batchNumber of ['A', null, 'B']) db.insert(SaleItemBatchesTable, { ...sold, productId, batchNumber })
  db.insert(SaleItemBatchesTable, { ...sold, productId: 99, batchNumber: 'X' })
  move(10, { reference: 'ACH1' })
  // The way the reference is written decides what is found. "sale:" and "return:" with an id lead
  // to the sale, its prescription and its lots. A return that bears the ticket's own reference is
  // shown as a cancelled sale, without a patient.
  move(-3, { reference: `sale:${saleId}` })
  move(1, { type: 'return', reference: 'TKT1' })
  const returnId = db.insert(ReturnsTable, { reference: 'RET1', saleId, userId: owner, type: 'refund' })
  move(1, { type: 'return', reference: `return:${returnId}` })
  // An id that is no number leads to no sale, and the raw text is not shown either.
  move(-1, { type: 'sale', reference: 'sale:x' })
  const nothing = { patientName: null, prescriber: null, prescriptionNumber: null, lots: null }
  const served = { patientName: 'Awa', prescriber: 'Dr Koné', prescriptionNumber: 'ORD1', lots: 'A, B' }
  expect(register.ledger(productId).lines).toMatchObject([
    { ...nothing, label: 'Réception', reference: 'ACH1', userName: 'Pharmacien titulaire' },
    { ...served, label: 'Délivrance', reference: 'TKT1' },
    { ...nothing, label: 'Annulation de vente', reference: 'TKT1' },
    { ...served, label: 'Retour patient', reference: 'RET1 · TKT1' },
    { ...nothing, label: 'Délivrance', reference: null },
  ])
})

test('a narcotic that has moved keeps its register once it is deleted', () => {
  move(10)
  const unused = addNarcotic('Fentanyl')
  for (const id of [productId, unused]) db.update(ProductsTable, { deletedAt: new Date() }, eq(ProductsTable.id, id))
  // Fentanyl never moved, so nothing has to be kept and it leaves the list.
  expect(register.products().map(({ product }) => product.id)).toEqual([productId])
  expect(register.ledger(productId).lines).toHaveLength(1)
})

test('what moved while a medicine was a narcotic stays in the register, up to there', () => {
  const setList = (id: number, list: PrescriptionList) => new MedicineRepository(db).setList(id, list)
  const slip = addNarcotic('Aspirine')
  move(10)
  // Both leave the narcotics list, but Aspirine has no movement and disappears from the register.
  for (const id of [productId, slip]) setList(id, 'list1')
  move(-3)
  // The register stops at the change: it shows 10 although 3 more have gone since, and this is no
  // gap. Carts are no longer checked either, not even for 99.
  expect(register.products()).toMatchObject([{ product: { id: productId }, stock: 10, endedAt: expect.any(Date) }])
  expect(register.ledger(productId)).toMatchObject({ lines: [{ movement: { quantity: 10 } }], stockGap: 0 })
  expect(register.checkCart(new Map([[productId, 99]]))).toEqual([])
  const count = { productId, counted: 7, balance: 10, reason: 'annuel' }
  expect(() => register.recordCount(count, owner)).toThrow("Cet article n'est plus au registre des stupéfiants.")

  // Back on the list, the register is open again and takes in the 3 that moved in between, so its
  // stock is 7 and it has two lines.
  setList(productId, 'narcotic')
  expect(register.ledger(productId)).toMatchObject({ product: { stock: 7, endedAt: null }, lines: [{}, {}] })
  new MedicineRepository(db).deleteForProduct(productId)
  // Even without its medicine record, the product keeps both lines.
  expect(register.ledger(productId).lines).toHaveLength(2)
})

test('a destruction takes from its own lot, before a witness, no more than there is', () => {
  const lotId = lots.addLot({ productId, quantity: 4, batchNumber: 'M1', isNewGoods: true })
  // A lot of another product, with more than enough in it: it has to be refused for whose it is,
  // not for its quantity.
  const foreignLot = lots.addLot({ productId: addNarcotic('Fentanyl'), quantity: 9 })
  const destroy = (values = {}) =>
    register.destroy({ productId, lotId, quantity: 3, reason: ' périmé ', witness: ' Koffi ', ...values }, owner)
  // Each case spoils one thing, except the second, where reason and witness are both missing and
  // the reason is asked for first. The last one names no lot: all 4 lie in M1, so nothing is left
  // outside the lots to destroy.
  for (const [values, refusal] of [
    [{ quantity: 0 }, 'Quantité invalide.'],
    [{ reason: ' ', witness: '' }, 'Indiquez le motif.'],
    [{ witness: ' ' }, 'Indiquez le nom du témoin.'],
    [{ lotId: foreignLot }, "Ce lot n'existe plus."],
    [{ quantity: 5 }, "Il n'y a que 4 à détruire dans ce lot."],
    [{ lotId: null, quantity: 1 }, "Il n'y a que 0 à détruire."],
  ] as const) {
    expect(() => destroy(values)).toThrow(refusal)
  }
  destroy()
  // 3 of 4 are gone from both the stock and the lot. None of the refused attempts took anything.
  expect([stock.stockQuantityOf(productId), lots.findLot(lotId)!.quantity]).toEqual([1, 1])
  const line = register.ledger(productId).lines.at(-1)
  expect(line).toMatchObject({ label: 'Destruction', lots: 'M1', movement: { notes: 'périmé · témoin : Koffi' } })
})

test('a count corrects the stock and leaves the lots', () => {
  lots.addLot({ productId, quantity: 10, isNewGoods: true })
  // Gives back a function, so that expect can catch the refusal. balance is what the register
  // showed when counting began; if it no longer matches, the count is refused.
  const count = (counted: number, reason: string, balance: number) => () =>
    register.recordCount({ productId, counted, reason, balance }, owner)
  expect(count(-1, 'x', 10)).toThrow('Quantité invalide.')
  expect(count(7, ' ', 10)).toThrow('Indiquez le motif.')
  expect(count(11, 'annuel', 11)).toThrow('Le solde est passé de 11 à 10 pendant le comptage : comptez à nouveau.')
  count(7, ' boîte cassée', 10)()
  // Counts what is already there. It leaves no movement, so the ledger has two lines: the delivery
  // and the correction of -3.
  count(7, 'encore', 7)()
  const { lines, product } = register.ledger(productId)
  // The stock is now 7 while the lot still says 10, since a count does not tell which lot the
  // missing 3 came from.
  expect([product.stock, lines.length, lots.lotsOf(productId)[0]!.quantity]).toEqual([7, 2, 10])
  expect(lines[1]).toMatchObject({ label: 'Correction', movement: { quantity: -3, notes: 'Comptage : boîte cassée' } })
})

/*
 * Tests of `PrescriptionsRepository` against a test database that is made anew for each test.
 * `sell` and `add` insert rows straight into the tables, so a test can set up states such as a
 * cancelled sale or a narcotic without going through `recordForSale`. Returns, lots and items are
 * linked by bare `saleItemId` numbers, with no sale line behind them. Several tests compare an
 * answer from SQL with the same rule applied to views, since the two have to agree.
 */
import { eq } from 'drizzle-orm'
import { beforeEach, expect, test, vi } from 'vitest'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  type Prescription,
  PrescriptionItemsTable,
  PrescriptionsTable,
  ReturnItemsTable,
  type Sale,
  SaleItemBatchesTable,
  SalesTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import type { PrescriptionDraft } from '../PrescriptionDraft'
import { isRenewable, isReturned, renewalsLeft } from '../PrescriptionView'
import { isFoundBy } from '../RegisterSearch'
import { PrescriptionsRepository } from './PrescriptionsRepository'

let db: AppDatabase
let prescriptions: PrescriptionsRepository
/**
 * Shared by `sell` and `add`, so that numbers and references stay distinct within a test.
 */
let lastNumber: number

// Vitest runs the returned function after the test, which puts the real clock back even when the
// test failed.
beforeEach(() => {
  db = testDatabase()
  prescriptions = new PrescriptionsRepository(db)
  lastNumber = 0
  return () => vi.useRealTimers()
})

const sell = (status: Sale['status'] = 'completed') =>
  db.insert(SalesTable, { reference: `T${++lastNumber}`, userId: 1, priceTypeId: 1, subtotal: 0, total: 0, status })

/**
 * The number is taken before `sell` runs, so the first call of a test makes N1 with sale T2. A
 * sale is made even when `values` brings its own `saleId`, and null there gives a prescription
 * without a sale.
 */
const add = (values: Partial<Prescription> = {}) =>
  db.insert(PrescriptionsTable, { number: `N${++lastNumber}`, patientName: 'Awa', saleId: sell(), ...values })

test('numbers follow the greatest of the day, and begin again the next day', () => {
  vi.useFakeTimers({ toFake: ['Date'] })
  const draft = { patientName: 'Awa', parentId: null, renewals: 0, exempted: false } as PrescriptionDraft
  const numberOn = (day: Date) => {
    vi.setSystemTime(day)
    const sale = db.select().from(SalesTable).all().at(-1)!
    return prescriptions.recordForSale(draft, sale, null).number
  }
  sell()
  // A minute before midnight still belongs to the 7th; the first moment of the 8th starts again at
  // 0001.
  const days = [new Date(2025, 2, 7, 8), new Date(2025, 2, 7, 23, 59), new Date(2025, 2, 8)]
  expect(days.map(numberOn)).toEqual(['ORD2503070001', 'ORD2503070002', 'ORD2503080001'])
  add({ number: 'ORD2503089999' })
  // As text, 9999 sorts above 10000, so both calls start from 10000. The second finds it taken and
  // has to move on to 10001.
  expect([numberOn(days[2]!), numberOn(days[2]!)]).toEqual(['ORD25030810000', 'ORD25030810001'])
})

test('renewals count while their sale stands; a narcotic or a cancelled sale allows none', () => {
  const parentId = add({ renewals: 2, userId: 1, validatedBy: 1 })
  add({ parentId })
  // This renewal is listed by `renewalsOf`, yet uses up nothing: one of two renewals stays left.
  add({ parentId, saleId: sell('cancelled') })
  const cancelled = add({ renewals: 2, saleId: sell('cancelled') })
  const narcotic = add({ renewals: 2 })
  const item = { productId: 1, productName: 'Morphine', quantity: 1 }
  db.insert(PrescriptionItemsTable, { ...item, prescriptionId: narcotic, prescriptionList: 'narcotic' })
  const stateOf = (id: number) => {
    const view = prescriptions.view(id)!
    return [view.renewalsServed, renewalsLeft(view), isRenewable(view)]
  }
  expect([parentId, cancelled, narcotic].map(stateOf)).toEqual([
    [1, 1, true],
    [0, 0, false],
    [0, 2, false],
  ])
  expect(prescriptions.renewalsOf(parentId)).toHaveLength(2)
  expect(prescriptions.countRenewable()).toBe(1)
  // The parent now has 2 of 2 renewals served and drops out. The prescription without a sale takes
  // its place, because nothing about it was cancelled.
  add({ parentId })
  add({ renewals: 1, saleId: null })
  expect(prescriptions.countRenewable(), 'one served as often as allowed, one without a sale').toBe(1)
})

test('a serving of which all was brought back no longer counts; one of which something was kept does', () => {
  const parentId = add({ renewals: 2 })
  // Unless a prescription is given, the default adds a new renewal of the parent for the item to
  // stand in.
  const serve = (saleItemId: number, prescriptionId = add({ parentId })) => {
    const item = { saleItemId, productId: 1, productName: 'Diazol', quantity: 2, prescriptionList: 'list1' as const }
    db.insert(PrescriptionItemsTable, { ...item, prescriptionId })
  }
  const bringBack = (saleItemId: number) => {
    const item = { returnId: 1, saleItemId, productId: 1, productName: 'Diazol', quantity: 1 }
    db.insert(ReturnItemsTable, { ...item, unitPrice: 0, subtotal: 0, total: 0 })
  }
  const state = () => [
    renewalsLeft(prescriptions.view(parentId)!),
    prescriptions.renewalsOf(parentId).map(view => [view.items[0]?.returnedQuantity, isReturned(view)]),
  ]
  serve(5)
  serve(6)
  for (const saleItemId of [5, 6, 6]) bringBack(saleItemId)
  expect(state()).toEqual([
    1,
    [
      [1, false],
      [2, true],
    ],
  ])
  expect(prescriptions.countRenewable()).toBe(1)

  // This item goes into the parent itself. Once both units are brought back, nothing is prescribed
  // any more and no renewal is left.
  serve(7, parentId)
  for (const saleItemId of [7, 7]) bringBack(saleItemId)
  const renewable = () => [renewalsLeft(prescriptions.view(parentId)!), prescriptions.countRenewable()]
  expect(renewable()).toEqual([0, 0])
  // Boxes that were bad are prescribed all the same, and half of them have been renewed once.
  db.update(ReturnItemsTable, { restockItem: false }, eq(ReturnItemsTable.saleItemId, 7))
  expect(renewable()).toEqual([2, 1])
  serve(8)
  expect(renewable()).toEqual([1, 1])
})

test('a renewable prescription that is typed in once more is known by patient, prescriber, day and medicine', () => {
  const prescribedOn = new Date(2025, 2, 7, 15)
  const productId = new ProductRepository(db).insertProduct({ name: 'Salbutamol', sku: 'S' })
  const other = new ProductRepository(db).insertProduct({ name: 'Bisoprolol', sku: 'B' })
  for (const id of [productId, other]) new MedicineRepository(db).saveMedicine(id, { list: 'list1' })
  const prescriptionId = add({ patientName: 'Lamine Aka', prescriberName: 'Dr Assi', prescribedOn, renewals: 1 })
  const item = { prescriptionId, productId, productName: 'Salbutamol', quantity: 1, prescriptionList: 'list1' as const }
  db.insert(PrescriptionItemsTable, item)
  // Other capitals and another hour of the same day still make the same paper.
  const paper = { patientName: 'lamine AKA', prescriberName: 'dr assi', prescribedOn: new Date(2025, 2, 7) }
  const found = (changes: Partial<typeof paper>, id = productId) =>
    prescriptions.typedBefore({ ...paper, ...changes }, [id])?.prescription.id
  // After the match, each case changes one thing: the medicine, the prescriber, then the day.
  expect([
    found({}),
    found({}, other),
    found({ prescriberName: 'Dr Yao' }),
    found({ prescribedOn: new Date(2025, 2, 8) }),
  ]).toEqual([prescriptionId, undefined, undefined, undefined])
})

test('a view names who served, who answered for it, and the lots', () => {
  const saleId = sell()
  // No user has the id 7, so the seller's name is null, while user 1 is found by name.
  const prescriptionId = add({ saleId, userId: 7, validatedBy: 1 })
  const item = { prescriptionId, saleItemId: 5, productId: 1, productName: 'Sirop', quantity: 1 }
  db.insert(PrescriptionItemsTable, { ...item, prescriptionList: 'list1' })
  const lot = { saleId, productId: 1, batchId: 1, quantity: 1 }
  db.insert(SaleItemBatchesTable, { ...lot, saleItemId: 5, batchNumber: 'A' })
  // This lot is of the same sale but of another line. `toMatchObject` compares the length of
  // arrays, so the test fails if it shows up among the lots.
  db.insert(SaleItemBatchesTable, { ...lot, saleItemId: 6, batchNumber: 'B' })
  expect(prescriptions.view(prescriptionId)).toMatchObject({
    servedByName: null,
    validatorName: 'Pharmacien titulaire',
    items: [{ lots: [{ batchNumber: 'A' }] }],
  })
})

test('the register ends before `to`, newest first, and holds no more than was asked for', () => {
  const [yesterday, today, tomorrow] = [6, 7, 8].map(day => new Date(2025, 2, day)) as [Date, Date, Date]
  const ids = [yesterday, today, today, tomorrow].map(createdAt => add({ createdAt }))
  const idsIn = (...asked: Parameters<PrescriptionsRepository['register']>) =>
    prescriptions.register(...asked).map(({ prescription }) => prescription.id)
  // Midnight of `to` is left out and midnight of `from` is kept. The two of the same moment come
  // with the higher id first.
  expect(idsIn({ from: today, to: tomorrow }, 9)).toEqual([ids[2], ids[1]])
  expect(idsIn({}, 1)).toEqual([ids[3]])
})

test('a search in the file finds what the same search finds on the page', () => {
  const item = { productId: 1, productName: 'Œstradiol [50] µg', quantity: 1 }
  const narcotic = add({ patientName: 'Aïssa N’Da', prescriberName: 'Dr Yao' })
  db.insert(PrescriptionItemsTable, { ...item, prescriptionId: narcotic, prescriptionList: 'narcotic' })
  add({ patientName: 'ÉLOÏSE', renewals: 1 })
  add({ patientName: 'Eloi', exempted: true, saleId: null })
  const all = prescriptions.register({}, 9)
  // These cover accents, word order, both apostrophes, a sale's reference, and signs that have a
  // meaning in a glob pattern: unescaped, `[50]` would match a single 5 or 0.
  const queries = ['', 'eloi', 'ÉLOI se', 'yao AISSA', "n'da", 'n’da', 't2', 'ostra [50] µg', '* ^', 'x']
  const found = (['all', 'renewable', 'exempted', 'narcotic'] as const).flatMap(filter =>
    queries.map(query => {
      const search = { period: 'all', filter, query } as const
      const views = prescriptions.lastFound(search, 9)
      expect(views, `${filter} ${query}`).toEqual(all.filter(isFoundBy(search)))
      return views.length
    }),
  )
  // The counts are pinned for the filter `all`, since the comparison above would also pass if both
  // sides found nothing.
  expect(found.slice(0, queries.length)).toEqual([3, 2, 1, 1, 1, 1, 1, 1, 0, 0])
})

test('prescribers are known once, as the last prescription names them', () => {
  // The first and the last differ in capitals and accent alone, so they are one prescriber, with
  // the name and details of the last.
  add({ prescriberName: 'dr kone', prescriberInfo: 'CHU' })
  add({ prescriberName: null })
  add({ prescriberName: 'Dr Koné', prescriberInfo: 'Cocody' })
  expect(prescriptions.knownPrescribers()).toEqual([{ name: 'Dr Koné', info: 'Cocody' }])
})

test('a list that nobody knows takes no prescription', () => {
  const id = new ProductRepository(db).insertProduct({ name: 'Sirop', sku: 'S' })
  // The cast gets a misspelt name past the type, as a stored value could be.
  new MedicineRepository(db).setList(id, 'List1' as 'list1')
  expect(prescriptions.schedulesOf([id]).size).toBe(0)
})

/*
 * Checks patients' records and what they were dispensed, against a fresh test database for each
 * test. Records are saved together with the version that was read before, which is how edits made
 * side by side are told apart. The dispensing test builds six sales whose line ids it then relies
 * on.
 */
import { expect, test } from 'vitest'
import { MedicineRepository } from '../../catalog/host/MedicineRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { SalePatientsTable } from '../../data/db/ownTables'
import { ReturnItemsTable, type Sale, SaleItemsTable, SalesTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { PatientCalls } from './PatientCalls'

test('a record is made once, and what isn’t edited stays', () => {
  const patients = new PatientCalls(testDatabase())
  patients.saveProfile(4, { allergies: 'aspirine', weight: 72.5 }, null)
  // Null erases a value, while a key that is left out keeps it. The id of 1 below shows that the
  // same row was updated.
  patients.saveProfile(4, { weight: null }, patients.profileOf(4))
  expect(patients.profileOf(4)).toMatchObject({ id: 1, allergies: 'aspirine', weight: null })
  expect(patients.profileOf(5)).toBeNull()
})

test('two who correct the allergies of one patient lose none of them', () => {
  const patients = new PatientCalls(testDatabase())
  patients.saveProfile(4, { allergies: 'aspirine, iode' }, null)
  const read = patients.profileOf(4)
  patients.saveProfile(4, { allergies: 'aspirine, iode, codéine' }, read)
  // This writer still holds the first reading. Aspirine was in it, so leaving it out removes it;
  // codéine wasn't, so it is kept and put last.
  patients.saveProfile(4, { allergies: 'iode, sulfamides' }, read)
  expect(patients.profileOf(4)?.allergies).toBe('iode, sulfamides, codéine')
  patients.saveProfile(4, { allergies: null }, patients.profileOf(4))
  expect(patients.profileOf(4)?.allergies).toBeNull()
})

test('an allergy that no medicine of the shop names is told, since nobody would ever be warned of it', () => {
  const db = testDatabase()
  const products = new ProductRepository(db)
  const add = (name: string, therapeuticClass: string) => {
    const id = products.insertProduct({ name, sku: name })
    new MedicineRepository(db).saveMedicine(id, { list: 'none', dci: 'Amoxicilline', therapeuticClass })
    return id
  }
  add('Clamoxyl', 'Bêta-lactamines')
  // The only product of this class is deleted, so "pénicilline" finds nothing.
  products.updateProduct(add('Ancien', 'Pénicillines'), { deletedAt: new Date() })
  // "am" is told although Amoxicilline begins with it; case, accents and a missing plural s don't
  // matter.
  const unheard = new PatientCalls(db).unheardAllergies('pénicilline, BETA-LACTAMINE; am, amoxicilline')
  expect(unheard).toEqual(['pénicilline', 'am'])
})

test('what a patient was served and kept: medicines, of sales that still stand, the last ones first', () => {
  const db = testDatabase()
  const [sirop = 0, savon = 0] = ['Sirop', 'Savon'].map(name =>
    new ProductRepository(db).insertProduct({ name, sku: name }),
  )
  // Savon gets no medicine row, so its lines must never show up.
  new MedicineRepository(db).saveMedicine(sirop, { list: 'none' })
  const sell = (reference: string, status: Sale['status'] = 'completed', customerId = 4) => {
    const amounts = { subtotal: 0, taxAmount: 0, total: 0 }
    const saleId = db.insert(SalesTable, { reference, status, customerId, userId: 1, priceTypeId: 1, ...amounts })
    for (const productId of [sirop, savon]) {
      const line = { saleId, productId, productName: reference, quantity: 2, unitPrice: 0, costPrice: 0 }
      db.insert(SaleItemsTable, { ...line, ...amounts })
    }
    return saleId
  }
  sell('first')
  sell('cancelled', 'cancelled')
  sell('other', 'completed', 5)
  db.insert(SalePatientsTable, { saleId: sell('owed by another', 'completed', 5), customerId: 4 })
  sell('last')
  sell('wrong')
  for (const [saleItemId, quantity] of [
    [9, 1],
    [11, 2],
  ] as const) {
    const line = { returnId: 1, saleItemId, productId: sirop, productName: '', quantity }
    db.insert(ReturnItemsTable, { ...line, unitPrice: 0, subtotal: 0, total: 0 })
  }
  const dispensed = (id: number) =>
    new PatientCalls(db).dispensedTo(id).map(({ item }) => [item.productName, item.quantity])
  expect(dispensed(4)).toEqual([
    ['last', 1],
    ['owed by another', 2],
    ['first', 2],
  ])
  expect(dispensed(5)).toEqual([['other', 2]])
})

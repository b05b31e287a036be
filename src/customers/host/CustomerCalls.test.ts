/*
 * Tests customer records together with the search that runs over them in memory: creating,
 * updating field by field, finding, and spotting someone who already has a record. The tests share
 * one database that isn't emptied between them, so customers made in one are still there in the
 * next.
 */
import { expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { testDatabase } from '../../data/db/testDatabase'
import { customersLike, findCustomers, searched } from '../listedCustomers'
import { CustomerCalls } from './CustomerCalls'

const db = testDatabase()
const customers = new CustomerCalls(db)
const create = (draft: Parameters<typeof customers.create>[0]) => actingAs(1, () => customers.create(draft))
const found = (query: string) => findCustomers(customers.listActive().map(searched), query).map(({ name }) => name)

test('customers get a code, are found without accents, and written field by field', () => {
  // The database starts with a counter customer, which an empty search leaves out. It turns up
  // below when searched for by `cli`, and it explains why the first code given is CLI0002.
  expect(found('')).toEqual([])
  const { id } = create({ name: ' Awa Koné ', phone: ' ', creditLimit: 0 })
  create({ name: 'Yao' })
  expect(customers.find(id)).toMatchObject({ code: 'CLI0002', name: 'Awa Koné', phone: null, createdBy: 1 })
  expect([found(''), found('kone'), found('cli'), found('kone  Àwa'), found('%')]).toEqual([
    ['Awa Koné', 'Yao'],
    ['Awa Koné'],
    ['Awa Koné', 'Client Comptoir', 'Yao'],
    ['Awa Koné'],
    [],
  ])

  customers.keepFirstPhone(id, ' 0708 ')
  // The second number is ignored, since one is already kept.
  customers.keepFirstPhone(id, '0102')
  customers.update(id, { city: 'Bouaké', paymentTermDays: 45 })
  // Null clears the term, while fields that aren't named stay as they are, including a credit
  // limit of 0.
  customers.update(id, { paymentTermDays: null })
  expect(customers.find(id)).toMatchObject({ phone: '0708', city: 'Bouaké', paymentTermDays: null, creditLimit: 0 })
  expect(found('07 08')).toEqual(['Awa Koné'])
})

test('whoever has a record is known by name or number, however they are typed', () => {
  create({ name: 'Konan Yao', phone: '0100000001', phoneSecondary: '0700000003' })
  const alike = (name: string, phone = '') =>
    customersLike(customers.listActive().map(searched), { name, phone }).map(({ name }) => name)
  // Order, case and accents make no difference to a name, and the second phone matches despite the
  // country prefix. Half a name isn't enough, and the counter customer isn't offered as a match.
  expect([alike('YAO  Konàn'), alike('Fils', '+225 07 00 00 00 03'), alike('Konan'), alike('Client comptoir')]).toEqual(
    [['Konan Yao'], ['Konan Yao'], [], []],
  )
})

// The terms 0 and 366 lie just outside what is accepted, and each message is matched by a part of
// its text.
test.each([
  ['nom', { name: '  ' }],
  ['365', { name: 'A', paymentTermDays: 0 }],
  ['365', { name: 'A', paymentTermDays: 366 }],
  ['Plafond', { name: 'A', creditLimit: Number.NaN }],
  ['Plafond', { name: 'A', creditLimit: -1 }],
])('refuses: %s', (message, draft) => {
  expect(() => create(draft)).toThrow(message)
  expect(() => customers.update(99, { name: 'A' })).toThrow('Client introuvable')
})

/*
 * Checks that a row fetched with raw SQL becomes the same record that Drizzle's own select gives,
 * and what that record looks like as JSON. The tests share one database, and the first changes its
 * users for those after it.
 */
import { eq, sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { readRow } from './readRow'
import { Secret } from './Secret'
import { CustomersTable, SalesTable, UsersTable } from './tables'
import { testDatabase } from './testDatabase'
import { toJson } from './toJson'

const db = testDatabase()

test('a raw row reads as the table’s own record does', () => {
  // Otherwise the column's check for 0 or 1 would refuse the 2 below, which both ways of reading
  // must take as true.
  db.run(sql`PRAGMA ignore_check_constraints = ON`)
  db.run(sql`UPDATE ${UsersTable} SET is_active = 2`)
  const user = db.select().from(UsersTable).get()
  expect(user).toMatchObject({ isActive: true, password: expect.any(Secret), createdAt: expect.any(Date) })
  expect(readRow(UsersTable, db.get<object>(sql`SELECT * FROM ${UsersTable}`)!)).toEqual(user)
})

test('a prefix tells the tables of a joined row apart, and a missing value is an error', () => {
  // The bare id stands for the other table of the join. With the prefix, only the names under c
  // are looked up, and the required credit_balance isn't among them.
  const row = { id: 3, 'c.id': 1, 'c.code': 'CLI0001', 'c.name': 'Awa' }
  expect(() => readRow(CustomersTable, row, 'c')).toThrow('customers.credit_balance has no value')
})

test('the JSON form counts milliseconds and masks secrets', () => {
  const createdAt = new Date('2024-03-05T10:20:30.999Z')
  const id = db.insert(SalesTable, { reference: 'TKT1', userId: 1, priceTypeId: 1, createdAt })
  const sale = db.select().from(SalesTable).where(eq(SalesTable.id, id)).get()!
  const json = toJson(sale)
  // The .999 is gone: 1709634030 whole seconds, times 1000.
  expect(json).toMatchObject({ createdAt: 1709634030000, customerId: null, isSynced: true })
  expect(toJson(db.select().from(UsersTable).get()!)).toMatchObject({ password: '•••' })
})

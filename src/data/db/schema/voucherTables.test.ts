/*
 * Checks that the voucher tables are absent from a prepared database, can be created repeatedly,
 * and refuse a second payment with the same `kid` and `code`.
 */
import { sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { testDatabase } from '../testDatabase'
import { createVoucherTables, MonnaiePaymentsTable } from './voucherTables'

test('the voucher tables come with their first use and hold each code of a key once', () => {
  const db = testDatabase()
  const count = () => db.get(sql`SELECT count(*) AS n FROM sqlite_master WHERE tbl_name LIKE 'olvex_%' AND sql > ''`)
  expect(count()).toEqual({ n: 0 })
  createVoucherTables(db)
  createVoucherTables(db)
  // Two tables and the one named index; the automatic indexes of the UNIQUE constraints have no
  // SQL text and aren't counted.
  expect(count()).toEqual({ n: 3 })

  const moments = { requestedAt: 10, confirmedAt: 20 }
  const payment = { kid: 4, code: 'ABCDEFGHJK', amount: 500, ...moments, confirmedVia: 'online' as const }
  expect(db.insertIgnore(MonnaiePaymentsTable, payment)).toBe(true)
  expect(db.insertIgnore(MonnaiePaymentsTable, payment)).toBe(false)
  // The same code under another `kid` is a different payment.
  expect(db.insertIgnore(MonnaiePaymentsTable, { ...payment, kid: 5 })).toBe(true)
})

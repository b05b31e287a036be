/*
 * Checks that a moment survives the way into the database and back, cut to its whole second,
 * whatever the local time zone. The tests of a zone share one database, and each reads back the
 * row that its own insert returned the id of, or expects the insert to fail.
 */
import { eq } from 'drizzle-orm'
import { beforeAll, describe, expect, test } from 'vitest'
import { SalesTable } from './tables'
import { testDatabase } from './testDatabase'

/** Abidjan lives at UTC, which hides mistakes. */
describe.each(['Africa/Abidjan', 'America/St_Johns'])('in %s', zone => {
  const db = testDatabase()
  beforeAll(() => {
    process.env.TZ = zone
  })

  function createdAt(id: number) {
    return db.select().from(SalesTable).where(eq(SalesTable.id, id)).get()!.createdAt
  }

  // The last case lies before 1970, where the count is negative: rounding towards zero would give
  // 23:59:59 instead of 23:59:58.
  test.each([
    ['2024-03-09T23:59:00.999', '2024-03-09T23:59:00'],
    ['2024-07-01T00:00:00.000', '2024-07-01T00:00:00'],
    ['1958-12-31T23:59:58.001', '1958-12-31T23:59:58'],
  ])('the local time %s is read back in whole seconds', (written, read) => {
    const sale = { reference: written, userId: 1, priceTypeId: 1, createdAt: new Date(written) }
    expect(createdAt(db.insert(SalesTable, sale))).toEqual(new Date(read))
  })

  test('a row without a time gets the moment of its insert', () => {
    const before = Date.now()
    const moment = createdAt(db.insert(SalesTable, { reference: 'TKT1', userId: 1, priceTypeId: 1 })).getTime()
    // The stored time has lost its milliseconds, so it may lie up to 999 ms before the noted one.
    expect(moment).toBeGreaterThan(before - 1000)
    expect(moment).toBeLessThanOrEqual(Date.now())
  })

  test('a refused write shows the local time', () => {
    const sale = { createdAt: new Date('2024-03-09T23:59:00') }
    expect(() => db.insert(SalesTable, sale as never)).toThrow('createdAt: Value(2024-03-09 23:59:00.000)')
  })
})

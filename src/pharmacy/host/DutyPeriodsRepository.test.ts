/*
 * Checks the duty periods and their fee against a fresh test database: which periods may be
 * planned, when the fee article is on sale, what a finished period adds up to and who may be in
 * charge. Rules about fixed moments use dates in March 2026. Where the repository reads the clock
 * itself, the periods are laid around the current time instead.
 */
import { beforeEach, expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import { addTestUser } from '../../auth/host/addTestUser'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { RolesTable, SaleItemsTable, SalesTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { DutyPeriodsRepository } from './DutyPeriodsRepository'

let db: AppDatabase
let duty: DutyPeriodsRepository

beforeEach(() => {
  db = testDatabase()
  duty = new DutyPeriodsRepository(db)
})

/**
 * Months count from 0, so 2 is March, as the 01/03/2026 in the refusal below shows.
 */
const at = (day: number, hour: number, minute = 0) => new Date(2026, 2, day, hour, minute)
/**
 * The blank note is there to be trimmed away: the first test expects null in its place.
 */
const plan = (startsAt: Date, endsAt: Date, id?: number) =>
  duty.save({ startsAt, endsAt, kind: 'night', userId: 1, notes: ' ' }, id)

test('periods may touch, not overlap, and have an end', () => {
  plan(at(1, 20), at(2, 8))
  // Starts at the very moment the first one ends and lasts exactly 8 days: both limits are still
  // allowed. The refused cases below go one minute past them.
  plan(at(2, 8), at(10, 8))
  for (const [start, end, refusal] of [
    [at(1, 7), at(1, 7), 'La fin doit être après le début.'],
    [at(11, 8), at(19, 8, 1), 'Une garde dure au plus 8 jours.'],
    [at(1, 8), at(1, 20, 1), 'Une garde est déjà prévue du 01/03/2026 20:00 au 02/03/2026 08:00.'],
  ] as const) {
    // The refusal is also the message of expect, so a failure tells which case it was.
    expect(() => plan(start, end), refusal).toThrow(refusal)
  }
  // Moves period 1 within its own old hours, which works because a period is not compared with
  // itself. From now on 20:00 is free.
  plan(at(1, 21), at(2, 8), 1)
  expect(duty.activeAt(at(1, 20))).toBeUndefined()
  expect(duty.activeAt(at(2, 7, 59))).toMatchObject({ id: 1, notes: null })
  expect(duty.activeAt(at(2, 8))?.id).toBe(2)
  // Period 1 starts at exactly 21:00 and is not its own successor.
  expect(duty.nextAfter(at(1, 21))?.id).toBe(2)
  duty.delete(1)
  expect(() => plan(at(1, 20), at(2, 8), 1)).toThrow("Cette garde n'existe plus.")
})

test('the fee is an article of its own, on sale while a period is open', () =>
  actingAs(1, () => {
    const settings = new SettingsRepository(db)
    expect(() => duty.setFee(-1)).toThrow('Montant invalide.')
    duty.setFee(0)
    // A fee of 0 creates no article when there is none yet.
    expect(duty.feeProduct()).toBeUndefined()
    duty.setFee(500)
    expect(settings.findByKey('duty_fee')).toMatchObject({ value: '500.0', group: 'pharmacy', type: 'text' })
    // Fee and article exist by now, but no period is open.
    expect(duty.feeArticle()).toBeUndefined()
    const now = Date.now()
    // feeArticle asks for the period open now, so this one reaches a minute to either side of the
    // clock.
    plan(new Date(now - 60_000), new Date(now + 60_000))
    expect(duty.feeArticle()).toMatchObject({ sellingPrice: 500, product: { sku: 'GARDE', trackStock: false } })

    new ProductRepository(db).deleteProduct(duty.feeProduct()!.id)
    expect(duty.feeArticle()).toBeUndefined()
    // The deleted article is found again by its SKU and revived, not created a second time.
    duty.setFee(600)
    expect(duty.feeArticle()).toMatchObject({ sellingPrice: 600 })
    duty.setFee(0)
    expect([duty.feeArticle(), duty.feeProduct()?.isActive]).toEqual([undefined, false])
    expect(new ProductRepository(db).inactiveProducts(), 'the fee says when it is sold').toEqual([])
    // A value that is no number counts as no fee.
    settings.set('duty_fee', 'x')
    expect(duty.fee()).toBe(0)
  }))

test('a period counts its completed sales and what the fee brought in', () => {
  duty.setFee(500)
  plan(at(1, 20), at(2, 8))
  // Writes the sale and its fee line straight into the tables. The fee article must exist by then,
  // hence setFee first.
  const sell = (createdAt: Date, status: 'completed' | 'cancelled') => {
    const saleId = db.insert(SalesTable, {
      reference: `${createdAt}${status}`,
      userId: 1,
      total: 1500,
      status,
      createdAt,
      priceTypeId: 1,
    })
    const line = { saleId, productId: duty.feeProduct()!.id, productName: 'Garde', quantity: 1, unitPrice: 500 }
    db.insert(SaleItemsTable, { ...line, subtotal: 500, total: 500 })
  }
  sell(at(2, 7, 59), 'completed')
  sell(at(2, 7, 59), 'cancelled')
  // 08:00 is the end of the period and no longer belongs to it. With the cancelled sale left out
  // too, one sale of 1500 remains, 500 of it the fee.
  sell(at(2, 8), 'completed')
  const stats = { salesCount: 1, salesTotal: 1500, feeTotal: 500 }
  expect(duty.periods(true)).toMatchObject([{ responsibleName: 'Pharmacien titulaire', stats }])
  const soon = new Date(Date.now() + 60_000)
  // Begins in a minute, so it is listed among those to come, without figures.
  plan(soon, new Date(soon.getTime() + 60_000))
  expect(duty.periods(false)).toMatchObject([{ stats: null }])
})

test('whoever works here can be in charge, but for roles that the shop made up itself', () => {
  const own = db.insert(RolesTable, { name: 'Stagiaire', slug: 'stagiaire' })
  // Koffi drops out by his role, which is not marked as a system one, and Yao because he is
  // inactive. The names come back in alphabetical order.
  for (const [name, values] of Object.entries({ Awa: {}, Koffi: { roleId: own }, Yao: { isActive: false } })) {
    addTestUser(db, { name, ...values })
  }
  expect(duty.possibleResponsibles().map(({ name }) => name)).toEqual(['Awa', 'Pharmacien titulaire'])
})

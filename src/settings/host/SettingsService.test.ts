/*
 * Runs the settings service on a test database that is set up before each test, and checks what
 * can be read back afterwards. Changes are made inside actingAs with one owner id, while the reads
 * stand outside it. The restaurant test puts the switch in a transaction of its own, so that a
 * failure halfway must undo the setting and the room together.
 */
import { eq, sql } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import { actingAs } from '../../auth/host/actingAs'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { DiningAreasTable, DiningTablesTable, PaymentMethodsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { SettingsRepository } from './SettingsRepository'
import { SettingsService } from './SettingsService'

const owner = 1
let db: AppDatabase
let service: SettingsService

beforeEach(() => {
  db = testDatabase()
  service = new SettingsService(db)
})

test('the sales settings are read as they were changed', () => {
  expect(service.salesSettings()).toEqual({ autoPrintReceipt: true, receiptPrefix: 'TKT', lowStockThreshold: 10 })

  actingAs(owner, () => {
    service.setReceiptPrefix('AB')
    service.setLowStockThreshold(25)
    service.setAutoPrintReceipt(false)
  })
  expect(service.salesSettings()).toEqual({ autoPrintReceipt: false, receiptPrefix: 'AB', lowStockThreshold: 25 })
})

test('vouchers switched off are no longer taken in payment, and not taken again unasked', () => {
  db.insertIgnore(PaymentMethodsTable, { name: 'Olvex Monnaie', slug: 'olvex-monnaie' })
  const isTaken = () =>
    db.select().from(PaymentMethodsTable).where(eq(PaymentMethodsTable.slug, 'olvex-monnaie')).get()?.isActive
  actingAs(owner, () => service.setVoucherModuleEnabled(true))
  expect(isTaken()).toBe(true)
  actingAs(owner, () => service.setVoucherModuleEnabled(false))
  expect(isTaken()).toBe(false)
  actingAs(owner, () => service.setVoucherModuleEnabled(true))
  // Switching the module on stores only its flag, so the payment method keeps the false of the
  // step before.
  expect(isTaken()).toBe(false)
})

test('the restaurant opens with a first room, all of it or nothing', () => {
  const open = () => db.transaction(() => actingAs(owner, () => service.setRestaurantMode(true)))
  const isOpen = () => new SettingsRepository(db).getBool('restaurant_mode')
  // The eighth table is refused when the setting, the room and seven tables are already written,
  // so the rollback has something to undo.
  db.run(sql`create trigger full before insert on dining_tables when new.name = '8'
    begin select raise(abort, 'disque plein'); end`)
  expect(open).toThrow('disque plein')
  expect([isOpen(), db.select().from(DiningAreasTable).all()]).toEqual([false, []])

  db.run(sql`drop trigger full`)
  open()
  const tables = db.select().from(DiningTablesTable).all()
  expect([isOpen(), tables.map(({ name, seats }) => `${name}:${seats}`).join(' ')]).toEqual([
    true,
    '1:2 2:2 3:4 4:4 5:4 6:4 7:4 8:4',
  ])

  // A room out of use still counts as a room, so opening again must not add a second one.
  db.update(DiningAreasTable, { isActive: false }, eq(DiningAreasTable.name, 'Salle'))
  open()
  expect(db.select().from(DiningAreasTable).all()).toHaveLength(1)
})

/*
 * Checks the dashboard's figures and alerts on a new test database with a fixed clock. The tests
 * insert rows just inside and just outside a limit, then compare what DashboardService or
 * DashboardAlerts makes of them. The amounts differ from row to row, so one counted by mistake
 * changes the total. Expected dates and ages are relative to `now`, which both helpers must
 * therefore pass on.
 */
import { beforeEach, expect, test } from 'vitest'
import type { AppDatabase } from '../../data/db/AppDatabase'
import {
  CashRegistersTable,
  InsurerBillsTable,
  InsurersTable,
  MedicinesTable,
  ProductBatchesTable,
  ProductReviewsTable,
  ProductsTable,
  QuotesTable,
  RepairsTable,
  SaleCoveragesTable,
  type SalesTable,
  StockMovementsTable,
  StockTable,
  SupplierOrdersTable,
  SuppliersTable,
} from '../../data/db/tables'
import { DutyPeriodsTable } from '../../data/db/tables/dutyPeriods'
import { MissingRequestsTable } from '../../data/db/tables/missingRequests'
import { testDatabase } from '../../data/db/testDatabase'
import { DashboardAlerts } from './DashboardAlerts'
import { DashboardService } from './DashboardService'
import { sellAt } from './testSales'

/**
 * Without a zone suffix this is local time, so the expected hours hold in whatever zone the test
 * runs.
 */
const now = new Date('2026-05-14T10:15:30')
const hours = (count: number) => new Date(now.getTime() + count * 3600 * 1000)
const seconds = (count: number) => hours(count / 3600)

let db: AppDatabase
beforeEach(() => {
  db = testDatabase()
})

const load = (userId?: number, seesProfit = true) => new DashboardService(db).load({ userId, seesProfit }, now)
/**
 * No overdue credit is passed in, so these lists hold no credit alert.
 */
const alerts = () => new DashboardAlerts(db, now).list({ amount: 0, customers: 0 })

test('the day, its eve until the same hour, the week and the month', () => {
  // At a cost of 60, today's sales at 100 and 50 earn 40 and -10, hence the profit of 30.
  const line = (price: number) => [{ product: 1, name: 'Sirop', quantity: 1, price, cost: 60 }]
  sellAt(db, '2026-05-14T23:59:59', line(100))
  sellAt(db, '2026-05-14T09:10', line(50), { userId: 99 })
  // Exactly the same time yesterday still counts; the next sale, one second later, does not.
  sellAt(db, '2026-05-13T10:15:30', line(7))
  sellAt(db, '2026-05-13T10:15:31', line(1000))
  sellAt(db, '2026-05-01T08:00', line(300))
  // Belongs to April: left out of the month, yet counted in the thirty days behind `hourly` and
  // among the recent sales.
  sellAt(db, '2026-04-30T08:00', line(5000))
  // Cancelled, so neither today's count nor the 8 o'clock slot includes it.
  sellAt(db, '2026-05-14T08:00', line(9), { status: 'cancelled' })
  const stats = load()
  expect(stats).toMatchObject({
    today: { salesCount: 2, totalSales: 150, profit: 30 },
    yesterdaySameHour: 7,
    month: { salesCount: 5, totalSales: 1457 },
    teamToday: [
      { userName: 'Pharmacien titulaire', salesCount: 1, amount: 100 },
      { userName: 'Utilisateur 99', salesCount: 1, amount: 50 },
    ],
    topProducts: [{ label: 'Sirop', quantity: 5 }],
    categories: [{ label: 'Sans catégorie', revenue: 1457 }],
  })
  // 1 May, eleven empty days, then 7 + 1000 on the 13th and 100 + 50 on the 14th; the days after
  // today have no entry.
  expect(stats.monthDays.map(({ salesTotal }) => salesTotal)).toEqual([300, ...Array(11).fill(0), 1007, 150])
  expect(stats.lastSevenDays.map(({ day }) => day.getDate())).toEqual([8, 9, 10, 11, 12, 13, 14])
  expect(stats.hourly[8]).toEqual({ salesCount: 2, amount: 5300 })
  expect(stats.recentSales).toHaveLength(6)

  const own = load(99, false)
  expect([own.today.totalSales, own.teamMonth.length, own.recentSales.length]).toEqual([50, 1, 1])
  // The search covers key names at any depth, so the fields must be absent, not merely empty.
  expect(JSON.stringify(own)).not.toMatch(/profit|cost|margin/i)
})

test('a credit without a date is due after 30 days; half a franc is none', () => {
  const credit = (dueAmount: number, createdAt: Date, values: Partial<typeof SalesTable.$inferInsert> = {}) =>
    sellAt(db, createdAt.toISOString(), [], { dueAmount, customerId: 1, ...values })
  credit(100, seconds(-30 * 86_400 - 1))
  credit(20, hours(-29 * 24))
  // A year old, but its own due date is tomorrow and takes precedence over the 30 days.
  credit(3, hours(-365 * 24), { dueDate: hours(24) })
  // Adds to the amounts, but not to the count of customers.
  credit(1000, hours(-40 * 24), { customerId: null })
  credit(500, hours(-40 * 24))
  // Within the tolerance, so neither its amount nor customer 2 is counted.
  credit(0.5, hours(-40 * 24), { customerId: 2 })
  const stats = load(99)
  // Outstanding is 100 + 20 + 3 + 1000 + 500, overdue 100 + 1000 + 500. Loading for seller 99 does
  // not narrow either.
  expect([stats.creditOutstanding, stats.creditOverdue]).toEqual([1623, 1600])
  expect(stats.alerts).toContainEqual({
    kind: 'credit',
    level: 'danger',
    title: '1\u202f600 FCFA de crédits échus',
    detail: '1 client(s) à relancer',
    route: '/credits',
  })
})

test('whatever waits for somebody is an alert, the most pressing first', () => {
  // Stock tracking is off unless asked for, which leaves Gants as the one product in the low stock
  // alert.
  const product = (name: string, values: Partial<typeof ProductsTable.$inferInsert> = {}) =>
    db.insert(ProductsTable, { name, sku: name, lowStockThreshold: 0, trackStock: false, ...values })
  const lots = product('Lots', { tracksBatches: true })
  // Yesterday's lot is expired, those of today and day 7 are expiring, and day 8 is not reported
  // yet.
  for (const days of [-1, 0, 7, 8]) {
    db.insert(ProductBatchesTable, { productId: lots, quantity: 1, expiryDate: hours(24 * days) })
  }
  product('Gants', { trackStock: true })
  // The session of an hour ago was opened today and raises nothing.
  for (const openedAt of [hours(-72), hours(-1)])
    db.insert(CashRegistersTable, { userId: 1, openedAt, openingAmount: 0 })
  const supplierId = db.insert(SuppliersTable, { name: 'Grossiste', balance: 0.51 })
  db.insert(QuotesTable, { reference: 'D', userId: 1, status: 'accepted' })
  const repair = (reference: string, values: Partial<typeof RepairsTable.$inferInsert>) =>
    db.insert(RepairsTable, { reference, problem: 'Écran', ...values })
  repair('REP1', { promisedAt: hours(-1) })
  repair('REP2', { promisedAt: hours(-1), status: 'delivered' })
  // Ready for exactly a week, which is not yet forgotten, so the alert stays at level info.
  repair('REP3', { status: 'unrepairable', readyAt: hours(-7 * 24) })
  const morphine = product('Morphine')
  db.insert(MedicinesTable, { productId: morphine, prescriptionList: 'narcotic' })
  db.insert(StockTable, { productId: morphine, quantity: 4 })
  const moved = { productId: morphine, type: 'sale' as const, quantity: -1 }
  db.insert(StockMovementsTable, { ...moved, quantityBefore: 6, quantityAfter: 5 })
  // Starts 0.0004 above the end of the movement before it, which still passes as balanced.
  db.insert(StockMovementsTable, { ...moved, quantityBefore: 5.0004, quantityAfter: 4 })
  expect(alerts().map(({ kind }) => kind)).not.toContain('narcotics')
  db.insert(StockMovementsTable, { ...moved, quantityBefore: 4.0005, quantityAfter: 4 })
  db.insert(ProductReviewsTable, { productId: lots, reason: 'unknown' as never })
  const request = { quantity: 2, userId: 1 }
  // Linked to a product with 4 in stock for the 2 asked: reported as arrived, under the contact's
  // name.
  db.insert(MissingRequestsTable, { ...request, label: 'Morphine', productId: morphine, contactName: 'Awa' })
  db.insert(MissingRequestsTable, { ...request, label: 'Béquilles' })
  db.insert(MissingRequestsTable, { ...request, label: 'Canne', status: 'ordered' })
  const order = { supplierId, userId: 1, status: 'sent' as const }
  db.insert(SupplierOrdersTable, { ...order, reference: 'CMD1', expectedAt: hours(-24) })
  db.insert(SupplierOrdersTable, { ...order, reference: 'CMD2', expectedAt: hours(-2) })
  const insurerId = db.insert(InsurersTable, { name: 'Assur' })
  const period = { insurerId, periodFrom: now, periodTo: now, status: 'sent' as const, dueDate: hours(-1) }
  const billId = db.insert(InsurerBillsTable, { ...period, number: 'B1' })
  // No covered sale is attached, so nothing remains to be paid and only B1 is counted.
  db.insert(InsurerBillsTable, { ...period, number: 'B2' })
  const covered = { saleId: 1, insurerId, customerId: 1, patientName: 'Awa', rate: 70, baseAmount: 900 }
  db.insert(SaleCoveragesTable, { ...covered, billId, amount: 900, returnedAmount: 100, rejectedAmount: 50 })
  // Right on the 48-hour limit, which is still announced.
  db.insert(DutyPeriodsTable, { startsAt: hours(48), endsAt: hours(60), kind: 'night' })

  expect(alerts().map(({ kind, level, title, detail = '' }) => [kind, level, title, detail])).toEqual([
    ['expired', 'danger', '1 lot(s) périmé(s) en stock', 'À retirer de la vente'],
    ['expiring', 'warning', '2 lot(s) périment sous 7 jours', 'À vendre en priorité'],
    ['stock', 'warning', '1 article(s) en stock bas', 'Gants'],
    [
      'register',
      'warning',
      'Caisse ouverte depuis le 11/05/2026',
      'Pharmacien titulaire · Faites la clôture et le rapport Z',
    ],
    ['suppliers', 'info', '1 FCFA dus aux fournisseurs', ''],
    ['quotes', 'info', '1 devis accepté(s) à facturer', 'À transformer en vente'],
    ['repairs_late', 'warning', '1 réparation(s) en retard', 'REP1'],
    ['repairs_collect', 'info', '1 appareil(s) à rendre aux clients', 'Prêts ou irréparables'],
    ['narcotics', 'danger', 'Registre des stupéfiants : écart', 'Morphine'],
    ['reviews', 'warning', '1 produit à vérifier', 'Importé sans liste : à indiquer avant la vente'],
    ['missing_arrived', 'info', '1 manquant arrivé', 'Prévenez : Awa'],
    ['missing_open', 'info', '1 manquant à commander', 'Béquilles'],
    ['orders_late', 'warning', '1 commande en retard', 'Grossiste CMD1'],
    ['bills_overdue', 'warning', "750 FCFA d'assurances échus", '1 bordereau à relancer'],
    ['duty', 'info', 'Garde le 16/05/2026 10:15', 'Nuit'],
  ])

  // One second over the week turns the alert into a warning and changes its detail.
  repair('REP4', { status: 'ready', readyAt: seconds(-7 * 86_400 - 1) })
  // Running now, so it takes the place of the period that starts in 48 hours; its unlisted kind
  // reads Autre.
  db.insert(DutyPeriodsTable, { startsAt: hours(-1), endsAt: hours(1), kind: 'autre' as never })
  const later = alerts()
  expect(later.find(({ kind }) => kind === 'repairs_collect')).toMatchObject({
    level: 'warning',
    detail: "1 prêt(s) depuis plus d'une semaine : relancez",
  })
  expect(later.at(-1)).toMatchObject({ title: "De garde jusqu'au 14/05/2026 11:15", detail: 'Autre' })
})

/*
 * Plays one busy day through the real services, then reads it back in three ways: from the printed
 * Z, the dashboard and the exported report. Each step adds a case that the three could count
 * differently: change, tax, credit, a return, a cancellation, a discount, a repair, a table and a
 * duty fee. The amounts are chosen by hand, so a new step shifts the expected figures of all
 * three.
 */
import { mkdirSync } from 'node:fs'
import { eq } from 'drizzle-orm'
import { expect, onTestFinished, test } from 'vitest'
import { giveApproval } from '../../auth/host/approvals'
import { type Cart, type CartLine, cartTotal, emptyCart } from '../../cart/Cart'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { startOfDay } from '../../common/days'
import { createVoucherTables, MonnaieVouchersTable } from '../../data/db/schema/voucherTables'
import { CustomersTable, PaymentsTable, SaleItemsTable, SalesTable, SuppliersTable } from '../../data/db/tables'
import { PreferencesStore } from '../../data/PreferencesStore'
import { testFolder } from '../../data/testFolder'
import { runForPage } from '../../link/host/pages'
import { linesOnPaper } from '../../printing/testPaper'
import { shownRepair } from '../../repairs/RepairJob'
import { DashboardService } from '../../reports/host/DashboardService'
import { readStockValue } from '../../reports/host/readStockValue'
import { SalesReportService } from '../../reports/host/SalesReportService'
import { reportCsv } from '../../reports/reportCsv'
import { buildCashReportTicket } from '../../till/buildCashReportTicket'
import { readConfig } from './config'
import { openShop } from './openShop'
import { createServices } from './services'

/**
 * Ids of the payment methods that a new shop starts with; 3 is the one the test doesn't use.
 */
const [cash, orange, wave, card] = [1, 2, 4, 6]

/** A new shop with its services, and what the page of its owner does there. */
function openTestShop() {
  const config = readConfig({ KORVALO_DATA: testFolder() })
  mkdirSync(config.documents)
  const preferences = new PreferencesStore(config.support)
  const shop = openShop(config, preferences)
  // The shop closes before the preferences that it was opened with.
  onTestFinished(() => shop.close().then(() => preferences.close()))
  const { db } = shop
  const host = createServices(shop, { replaceDatabase: async () => undefined, beginAnew: async () => undefined })
  // Runs work as user 1 inside a transaction, as a page's call would. The answer leaves through
  // the list, because the callback itself returns nothing. The key is needed only where the work
  // looks for one, as a sale or an approval does.
  function call<Answer>(work: () => Answer, key?: string): Answer {
    const answers: Answer[] = []
    db.transaction(() => void answers.push(runForPage({ id: 'page', userId: 1 }, work, key)))
    return answers[0]!
  }

  // Stays undefined until openTill, so a sale made before belongs to no session.
  let sessionId: number | undefined
  function sell(lines: CartLine[], payments: [method: number, amount: number][], changes: Partial<Cart> = {}) {
    // `items` comes last: the given lines win even when a whole restaurant order is passed as
    // changes. The key is read from the finished cart, so an order keeps its own.
    const cart = { ...emptyCart(crypto.randomUUID()), ...changes, items: lines }
    const tender = {
      payments: payments.map(([paymentMethodId, amount]) => ({ paymentMethodId, amount, reference: 'R' })),
      shown: { total: cartTotal(cart), insurerShare: 0 },
      changeVoucher: 0,
      sessionId,
    }
    return call(() => host.sales.record(cart, tender), cart.key).sale
  }
  const openTill = (float: number) => {
    sessionId = call(() => host.till.openRegister(float)).id
    return sessionId
  }
  return { db, host, call, sell, openTill }
}

/**
 * Prices are before tax and the rate is in percent: 2 × 1 000 at 18 makes 2 360.
 */
const line = (productId: number, productName: string, quantity: number, unitPrice: number, taxRate = 0): CartLine => ({
  ...{ productId, productName, quantity, unitPrice, taxRate },
  ...{ sentQuantity: 0, allowDecimals: false, priceTypeId: 1, priceTypeName: 'Détail' },
})

test('what a day has brought in is the same on the dashboard, in the reports and on the Z', async () => {
  const { db, host, call, sell, openTill } = openTestShop()
  const products = new ProductRepository(db)
  const syrupId = products.insertProduct({ name: 'Sirop', sku: 'S', costPrice: 600 })
  const creamId = products.insertProduct({ name: 'Crème', sku: 'C', costPrice: 600 })
  const syrups = (quantity: number) => line(syrupId, 'Sirop', quantity, 1000)
  const owing = { customerId: db.insert(CustomersTable, { code: 'A', name: 'Awa' }) }

  // 1 000 sold, 300 paid: 700 remain owing. Sale and payment both move 40 days back, which is
  // outside any current month, so only what is collected later may show up today.
  const old = sell([syrups(1)], [[cash, 300]], owing)
  const soldAt = { createdAt: startOfDay(new Date(), -40) }
  db.update(SalesTable, soldAt, eq(SalesTable.id, old.id))
  db.update(PaymentsTable, soldAt, eq(PaymentsTable.saleId, old.id))
  const session = openTill(10_000)

  // 3 000 of change, 500 of them as a voucher.
  const paidInCash = sell([syrups(2)], [[cash, 5000]])
  createVoucherTables(db)
  const voucher = { kid: 1, code: 'A', amount: 500, issuedAt: 0, token: '' }
  db.insert(MonnaieVouchersTable, { ...voucher, saleId: paidInCash.id })
  const taxed = sell([line(creamId, 'Crème', 2, 1000, 18)], [[card, 2360]])
  // 2 000 remain owing here, and 1 500 after the 500 collected below. Paid in the session of its
  // sale, those 500 count as takings and not as an old credit.
  const onCredit = sell([syrups(3)], [[cash, 1000]], owing)
  const collect = (saleId: number, paymentMethodId: number, amount: number) =>
    call(() => host.credits.pay(saleId, { paymentMethodId, amount, reference: 'R' }))
  collect(onCredit.id, cash, 500)
  // These two settle the old sale. The cash goes into the drawer on a line of its own; the mobile
  // payment is only mentioned.
  collect(old.id, cash, 400)
  collect(old.id, orange, 300)

  const { id: saleItemId } = db.select().from(SaleItemsTable).where(eq(SaleItemsTable.saleId, taxed.id)).get()!
  const lines = [{ saleItemId, quantity: 1, restock: true }]
  const back = { type: 'refund', refundMethod: 'cash', reason: '', notes: '' } as const
  // One of the two creams goes back for 1 000 and 180 of tax, in cash although it was paid by
  // card. Restocked, it also takes its cost of 600 out of the day's costs.
  call(() => host.returns.createReturn({ ...back, saleId: taxed.id, lines, refund: 1180 }))

  const mistaken = sell([syrups(1)], [[cash, 1000]])
  // The approval is given under the key that the cancellation then carries; under another one it
  // would not be found.
  giveApproval(db, 1, 'sales.cancel', 1, { key: 'cancel' })
  call(() => host.cancellations.cancelSale(mistaken.id, 'Erreur'), 'cancel')

  sell([syrups(4)], [[cash, 3600]], { discountAmount: 400 })

  const device = { customerName: 'Ibou', customerPhone: '', deviceType: '', brand: '', model: '', serialNumber: '' }
  const job = { accessories: '', condition: '', problem: 'Écran', diagnosis: '', notes: '', estimatedPrice: 0 }
  const draft = { ...device, ...job, customerId: null, promisedAt: null, technicianId: null }
  // The deposit enters the drawer today as an entry, not as a sale. At the hand-over the sale is 5
  // 000: 2 000 from the deposit and 3 000 in cash.
  const repairId = call(() => host.repairs.create(draft, 2000, session))
  call(() => host.repairs.addFreeLine(repairId, { description: 'Pose', quantity: 1, unitPrice: 5000 }))
  const shown = shownRepair(call(() => host.repairs.load(repairId))!)
  const handBack = { shown, amountReceived: 3000, paymentMethodId: cash, warrantyDays: 0, comment: '' }
  call(() => host.repairs.handBack(repairId, handBack, session))

  call(() => host.settings.setRestaurantMode(true))
  const table = { orderType: 'dine_in', tableId: 1, covers: 2 } as const
  const order = call(() => host.dining.openOrder(table, emptyCart('counter')))
  sell([syrups(1)], [[wave, 1000]], order)

  call(() => host.duty.setFee(500))
  const { id: feeId, name } = host.duty.feeProduct()!
  sell([syrups(1), line(feeId, name, 1, 500)], [[cash, 1500]])

  // Paid out of the drawer: it lowers the expected cash, but neither turnover nor profit.
  const supplierId = db.insert(SuppliersTable, { name: 'Grossiste', balance: 6000 })
  const part = { supplierId, amount: 2500, paymentMethodId: cash, purchaseId: null, reference: '', notes: '' }
  call(() => host.purchases.paySupplier({ ...part, shownDebt: 6000, cashRegisterId: session }))

  const z = call(() => host.till.closeRegister(session, 20_900, host.till.sessionReport(session).expectedCash, null))
  const paper = linesOnPaper(buildCashReportTicket(z, 'mm80', { name: '', address: '' }, false))
  // Keeps the rows of a label and an amount, set apart by two spaces or more; titles and rules
  // fall away.
  const rows = paper.map(row => row.split(/ {2,}/)).filter(row => row.length === 2)
  // Turnover: 2 000 + 2 360 + 3 000 + 3 600 + 5 000 + 1 000 + 1 500 = 18 460, without the old and
  // the cancelled sale. Cash: 2 500 + 1 500 + 3 600 + 3 000 + 1 500 = 12 100, where the first
  // holds the 500 of change that stayed in the drawer as a voucher. Expected: 10 000 + 12 100 +
  // 400 + 2 000 − 2 500 − 1 180 = 20 820, so the 20 900 counted are 80 too many.
  expect(rows).toEqual([
    ['Nombre de ventes', '7'],
    ["Chiffre d'affaires", '18 460 FCFA'],
    ['dont remises', '400 FCFA'],
    ['Annulees (1)', '1 000 FCFA'],
    ['Especes', '12 100 FCFA'],
    ['Carte Bancaire', '2 360 FCFA'],
    ['Acompte', '2 000 FCFA'],
    ['Wave', '1 000 FCFA'],
    ['Vendu a credit', '1 500 FCFA'],
    ['Credits encaisses (autres)', '300 FCFA'],
    ['Fond de caisse', '10 000 FCFA'],
    ['+ Ventes en especes', '12 100 FCFA'],
    ['dont monnaie Olvex', '500 FCFA'],
    ['+ Credits encaisses', '400 FCFA'],
    ['+ Entrees', '2 000 FCFA'],
    ['- Sorties', '2 500 FCFA'],
    ['- Remboursements', '1 180 FCFA'],
    ['ATTENDU', '20 820 FCFA'],
    ['COMPTE', '20 900 FCFA'],
    ['ECART', '+80 FCFA'],
    [expect.stringContaining('Acompte reparation'), '+2 000 FCFA'],
    ['Fournisseur - Grossiste', '-2 500 FCFA'],
  ])

  const { today, month, creditOutstanding } = new DashboardService(db).load({ seesProfit: true })
  // Profit is 17 100 net of tax and returns, less 7 200 of costs: 11 syrups and the one cream
  // kept, at 600 each. 9 900 / 17 100 gives 57.9 %.
  const figures = { salesCount: 7, totalSales: 18_460, profit: 9900, marginPercent: expect.closeTo(57.9, 1) }
  expect([today, month, creditOutstanding]).toEqual([figures, figures, 1500])

  const period = { from: startOfDay(new Date()), to: new Date() }
  const report = { period: 'Jour', report: new SalesReportService(db).compute(period), stock: readStockValue(db) }
  const summary = {
    'Nombre de ventes': 7,
    "Chiffre d'affaires TTC": 18_460,
    'CA hors taxes (remises déduites)': 18_100,
    Retours: 1000,
    'CA net': 17_100,
    "Coût d'achat des ventes": 7200,
    'Bénéfice brut': 9900,
    'Marge (%)': '57,9',
    Remises: 400,
    'Taxes collectées': 360,
    'Taxes rendues (retours)': 180,
    "CA vendu sans prix d'achat": 0,
    ENCAISSEMENTS: undefined,
    Espèces: 12_100,
    'Carte Bancaire': 2360,
    Acompte: 2000,
    Wave: 1000,
    'Crédits d’autres ventes encaissés (Espèces)': 400,
    'Crédits d’autres ventes encaissés (Orange Money)': 300,
    'Reste à encaisser (crédit)': 1500,
  }
  // A title without a figure becomes a heading between line breaks. The order of the entries
  // matters, as the text is looked for in one piece.
  const csv = Object.entries(summary)
    .map(([title, figure]) => (figure === undefined ? `\r\n${title}\r\n` : `${title};${figure}\r\n`))
    .join('')
  expect(reportCsv(report)).toContain(csv)
  // The tickets are looked after once each sale has its answer.
  await new Promise(setImmediate)
})

/*
 * Records sales through the real call against a fresh test database, then reads the tables to see
 * what was written. Each test starts with one product, and the helpers supply a cart, a tender and
 * a transaction that the tests vary. The total in the tender is what the customer was shown: it
 * has to agree with what the host works out, or the call throws for an open question.
 */
import { eq, sql } from 'drizzle-orm'
import { beforeEach, expect, test, vi } from 'vitest'
import { type Cart, type CartLine, emptyCart } from '../../cart/Cart'
import { PromotionRepository } from '../../cart/host/PromotionRepository'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { formatDocumentNumber } from '../../common/format'
import type { CoverageResult } from '../../customers/CoverageResult'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PromotedLinesTable, SyncQueueTable } from '../../data/db/ownTables'
import {
  CustomersTable,
  PaymentsTable,
  ProductVariantsTable,
  PromotionsTable,
  SaleItemBatchesTable,
  SaleItemsTable,
  SalesTable,
  StockMovementsTable,
} from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { runForPage } from '../../link/host/pages'
import type { ReceiptPrintJobs } from '../../printing/host/ReceiptPrintJobs'
import type { ActiveDiningOrder } from '../../restaurant/ActiveDiningOrder'
import { SettingsRepository } from '../../settings/host/SettingsRepository'
import { LotService } from '../../stock/host/LotService'
import { StockRepository } from '../../stock/host/StockRepository'
import type { ChangeVouchers } from '../../vouchers/host/ChangeVouchers'
import { receiptOfSale } from '../receiptOfSale'
import type { SaleStep } from '../SaleStep'
import type { Tender } from '../Tender'
import { Unanswered } from '../Unanswered'
import { ReceiptStep } from './ReceiptStep'
import { SaleCalls } from './SaleCalls'
import { SaleRepository } from './SaleRepository'

/**
 * The id of cash among the methods that the test database already has; further down, 4 is Wave.
 */
const cash = 1
let db: AppDatabase
let productId: number

beforeEach(() => {
  db = testDatabase()
  productId = new ProductRepository(db).insertProduct({ name: 'Sirop', sku: 'S', costPrice: 300, tracksBatches: true })
  // These ten units belong to no lot; a test that needs lots adds them itself.
  new StockRepository(db).setStockTo(productId, 1, 10)
})

/**
 * Four at 1000 make 4000, and 18 % tax adds 720: hence the 4720 that the tender shows by default.
 */
const line = (values: Partial<CartLine> = {}): CartLine => ({
  productId,
  productName: 'Sirop',
  quantity: 4,
  sentQuantity: 0,
  allowDecimals: false,
  unitPrice: 1000,
  taxRate: 18,
  priceTypeId: 1,
  priceTypeName: 'Détail',
  ...values,
})
const cart = (values: Partial<Cart> = {}): Cart => ({ ...emptyCart('cart'), items: [line()], ...values })
const tender = (paid: number, total = 4720, insurerShare = 0): Tender => ({
  payments: [{ paymentMethodId: cash, amount: paid, reference: null }],
  shown: { total, insurerShare },
  changeVoucher: 0,
})
/**
 * The steps and the coverage replace what the other areas would supply. The cart's key goes along
 * with the call, and tests that record several sales give each further one a key of its own.
 */
function record(cart: Cart, tender: Tender, steps: SaleStep[] = [], cover?: CoverageResult) {
  const calls = new SaleCalls(db, () => cover, steps)
  return runForPage({ id: 'p', userId: 1 }, () => db.transaction(() => calls.record(cart, tender)), cart.key)
}

test('a sale is written whole: number, lines, money, goods and their lots; the server gets it in this order', () => {
  // The queue for the server is read at the end of this test.
  db.hasServer = true
  const lots = new LotService(db)
  // Months count from 0, so 2 is March. The second lot is long expired.
  const [march, expired] = [new Date(2040, 2, 1), new Date(2020, 2, 1)]
  lots.addLot({ productId, quantity: 3, batchNumber: 'M', expiryDate: march })
  lots.addLot({ productId, quantity: 5, batchNumber: 'X', expiryDate: expired })

  const { sale } = record(cart(), tender(5000))
  expect(sale).toMatchObject({ subtotal: 4000, taxAmount: 720, total: 4720, paidAmount: 5000, changeAmount: 280 })
  expect(sale).toMatchObject({ dueAmount: 0, paymentStatus: 'paid', status: 'completed', dueDate: null })
  expect(sale.reference).toMatch(/^TKT\d{6}0001$/)
  expect(sale.completedAt).toBeInstanceOf(Date)
  expect(db.select().from(SaleItemsTable).all()).toMatchObject([{ costPrice: 300, subtotal: 4000, total: 4720 }])
  expect(db.select().from(PaymentsTable).all()).toMatchObject([{ amount: 5000, userId: 1 }])
  const movement = db.select().from(StockMovementsTable).where(eq(StockMovementsTable.type, 'sale')).get()
  const notes = `Vente #${sale.reference}`
  expect(movement).toMatchObject({ quantity: -4, quantityAfter: 6, reference: `sale:${sale.id}`, notes })
  // Of the four sold, three empty lot M. The expired lot is passed over although it holds five,
  // and the last unit is noted under batch 0, without a number.
  expect(db.select().from(SaleItemBatchesTable).all()).toMatchObject([
    { batchNumber: 'M', quantity: 3 },
    { batchId: 0, batchNumber: null, quantity: 1 },
  ])
  // By id, which is the order of writing: the sale comes before the lines and payments that refer
  // to it.
  const queued = db.select().from(SyncQueueTable).orderBy(SyncQueueTable.id).all()
  expect(queued.map(({ tableName }) => tableName)).toEqual(['sales', 'sale_items', 'payments', 'products'])
})

test('a variant leaves its own stock', () => {
  const variantId = db.insert(ProductVariantsTable, { productId, name: 'Fraise', sku: 'S-F' })
  const stock = new StockRepository(db)
  stock.adjustStock({ productId, variantId, type: 'adjustment', quantity: 6, userId: 1 })
  record(cart({ items: [line({ variantId })] }), tender(5000))
  // The variant goes from 6 to 2, while the product's own 10 stay untouched.
  expect([stock.stockQuantityOf(productId, variantId), stock.stockQuantityOf(productId)]).toEqual([2, 10])
})

test('a number that a sale has from a day when the clock was wrong is passed over', () => {
  const taken = formatDocumentNumber('TKT', new Date(), 1)
  // The row bears today's number but a date in 2020, so a search among today's sales alone would
  // miss it and give the number out twice.
  db.insert(SalesTable, { reference: taken, userId: 1, priceTypeId: 1, createdAt: new Date(2020, 1, 1) })
  expect(record(cart(), tender(5000)).sale.reference).toMatch(/0002$/)
})

test('what is left to pay goes to the customer’s account, with a date', () => {
  const customerId = db.insert(CustomersTable, { code: 'C1', name: 'Awa', paymentTermDays: 45 })
  const { sale } = record(cart({ customerId }), tender(720))
  // 4720 less the 720 paid.
  expect(sale).toMatchObject({ dueAmount: 4000, paymentStatus: 'partial' })
  expect(sale.dueDate!.getTime() - sale.createdAt.getTime()).toBe(45 * 24 * 3600 * 1000)
  record(cart({ customerId, key: 'paid' }), tender(4720))
  const customer = db.select().from(CustomersTable).where(eq(CustomersTable.id, customerId)).get()
  // A negative balance is what the customer owes. The second sale, paid in full, leaves it at
  // -4000, and the purchases stand at 4720 after both sales, not at 9440.
  expect(customer).toMatchObject({ creditBalance: -4000, totalPurchases: 4720 })
  expect(record(cart({ customerId, key: 'next' }), tender(0)).sale.paymentStatus).toBe('pending')
})

test('a credit note pays before the banknote, which is given change for the rest', () => {
  const customerId = db.insert(CustomersTable, { code: 'C', name: 'Oumar', creditBalance: 1000 })
  // The tender also tells how much the credit note was said to pay, so that a note spent in the
  // meantime is noticed.
  const told = { ...tender(5000), shown: { total: 4720, insurerShare: 0, paidByCreditNote: 1000 } }
  const sold = record(cart({ customerId }), told)
  // The note covers 1000 of 4720, so 3720 is due from the 5000 in cash and 1280 goes back. The
  // paid amount counts both: 1000 + 5000.
  const sale = { dueAmount: 0, paidAmount: 6000, changeAmount: 1280 }
  expect(sold).toMatchObject({ sale, creditNote: { paid: 1000, left: 0 } })
  // At another till the same note was to pay as much.
  expect(() => record(cart({ customerId, key: 'other' }), told)).toThrow(Unanswered)
})

test('an account in the customer’s favour leaves no older sale unpaid once its credit note is used', () => {
  // The balance is in the customer's favour although a sale of 300 is still marked as unpaid.
  const customerId = db.insert(CustomersTable, { code: 'C', name: 'Oumar', creditBalance: 1000 })
  const owed = { reference: 'OLD', userId: 1, priceTypeId: 1, customerId, total: 300, dueAmount: 300 }
  const id = db.insert(SalesTable, { ...owed, status: 'completed', paymentStatus: 'pending' })
  // This tender says nothing of the credit note, and no question arises from that. With the note's
  // 1000, the 4000 in cash covers the 4720.
  expect(record(cart({ customerId }), tender(4000)).creditNote).toEqual({ paid: 1000, left: 0 })
  // Once the note is used up nothing is owed either way, so the older sale is marked as paid
  // without a payment of its own.
  expect(new SaleRepository(db).saleById(id)).toMatchObject({ dueAmount: 0, paidAmount: 300, paymentStatus: 'paid' })
})

test('a promotion counts as the host has it, and is counted', () => {
  db.insert(PromotionsTable, { name: 'Rentrée', type: 'percentage', value: 10 })
  const paid = cart({ discountPercent: 10, notes: 'Merci' })
  // The page showed 4720, unaware of the promotion.
  expect(() => record(paid, tender(5000))).toThrow('question')
  const { sale } = record(paid, tender(5000, 3920))
  // The cart's 10 % and the promotion's 10 % take 400 each off 4000; with the tax of 720 that
  // leaves 3920. The amount stored holds both, and the percentage is stored as 0.
  expect(sale).toMatchObject({ discountPercent: 0, discountAmount: 800, total: 3920 })
  // The note is where the promotion's share of the 800 can still be read, ahead of the cashier's
  // own words.
  expect(sale.notes).toBe('Promotion Rentrée : -400 FCFA · Merci')
  const uses = () => db.select().from(PromotionsTable).get()?.usageCount
  expect(uses()).toBe(1)
  new PromotionRepository(db).takeBackUse(sale.id)
  expect(uses()).toBe(0)
})

test('what a promotion took off its articles is known once it has been deleted', () => {
  const other = new ProductRepository(db).insertProduct({ name: 'Lait', sku: 'L' })
  const half = { name: 'Sirops', type: 'percentage', value: 50, appliesTo: 'product', productId } as const
  const promotionId = db.insert(PromotionsTable, half)
  // Without tax each line comes to 4000. The promotion halves the syrup alone, so 6000 is due.
  const items = [line({ productId: other, taxRate: 0 }), line({ taxRate: 0 })]
  const { sale } = record(cart({ items }), tender(6000, 6000))
  const promotions = new PromotionRepository(db)
  const sold = new SaleRepository(db).itemsOf(sale.id)
  const rowsKept = db.select().from(PromotedLinesTable).all()
  // Without its kept rows the sale looks like an older one, and the amounts have to be worked out
  // from the promotion, which still exists.
  db.delete(PromotedLinesTable, sql`true`)
  expect([...promotions.takenOff(sale, sold).values()], 'of an older sale').toEqual([0, 2000])
  // Now the other way round: the kept row is back and the promotion goes. Only the syrup's line is
  // in the result, as the milk had nothing taken off.
  db.insert(PromotedLinesTable, rowsKept[0]!)
  promotions.delete(promotionId)
  expect([...promotions.takenOff(sale, sold)]).toEqual([[sold[1]!.id, 2000]])
})

test('insurers pay their part by contract', () => {
  const contract = { patientInsuranceId: 7, insurerId: 1, label: 'CMU 70 %', rate: 70, scope: 'all' as const }
  const rules = { usesReferencePrice: false, saleCeiling: null, yearRemaining: null }
  // 70 % of 4720 is 3304, which leaves 1416 to the customer.
  const items = [{ lineIndex: 0, base: 4720, amount: 3304 }]
  const cover = { total: 4720, contracts: [{ contract: { ...contract, ...rules }, items, capped: false }] }
  // The voucher number is filed under the contract's id, 7, and its spaces must not reach the
  // payment's reference.
  const covered = cart({ coverage: { vouchers: new Map([[7, ' B1 ']]), excluded: new Set() } })
  // The page showed an insurers' part of 3000, not 3304, so the customer's share would differ from
  // what was told.
  expect(() => record(covered, tender(1416, 4720, 3000), [], cover)).toThrow('question')
  const { sale } = record(covered, tender(1416, 4720, 3304), [], cover)
  expect(sale).toMatchObject({ paidAmount: 4720, dueAmount: 0, paymentStatus: 'paid' })
  // The tender holds only the 1416; the host adds the insurer's payment itself.
  expect(db.select().from(PaymentsTable).all()).toMatchObject([
    { amount: 1416 },
    { amount: 3304, reference: 'CMU 70 %, bon B1' },
  ])
})

test('an open question, or a step that fails, leaves nothing', () => {
  const asks: SaleStep = { question: () => ({ kind: 'right', right: 'pos.discount', action: 'Remise' }) }
  const fails: SaleStep = {
    record() {
      throw new Error('disk full')
    },
  }
  expect(() => record(cart(), tender(5000), [asks])).toThrow('question')
  expect(() => record(cart(), tender(5000), [fails])).toThrow('disk full')
  expect(() => record(cart({ items: [line({ quantity: 0 })] }), tender(5000))).toThrow('Quantité invalide')
  // The insurers' method can't be typed in as a payment, since the host works those parts out.
  const byInsurer = { ...tender(0), payments: [{ paymentMethodId: 9, amount: 5000, reference: null }] }
  expect(() => record(cart(), byInsurer)).toThrow('mode de paiement')
  // A reference of spaces alone counts as missing.
  const byWave = { ...tender(0), payments: [{ paymentMethodId: 4, amount: 4720, reference: ' ' }] }
  expect(() => record(cart(), byWave)).toThrow('Saisissez la référence de la transaction Wave')
  // Only cash may exceed what is due, because change is given for it.
  const tooMuch = [{ paymentMethodId: 4, amount: 48_601_277, reference: 'W' }]
  expect(() => record(cart(), { ...tender(0), payments: tooMuch })).toThrow('ne peut pas dépasser le reste à payer')
  expect(() => record(cart(), tender(Number.NaN))).toThrow('Montant invalide')
  // NaN is neither above nor below any number, so a check that merely looks for too large a
  // difference would let it through.
  expect(() => record(cart(), tender(5000, Number.NaN))).toThrow('question')
  expect(() => record(cart({ discountAmount: Number.NaN }), tender(5000, 4720))).toThrow('question')
  // After all these failures no sale is stored and the stock is still 10: the transaction took
  // back whatever had been written before the error.
  expect(db.select().from(SalesTable).all()).toEqual([])
  expect(new StockRepository(db).stockQuantityOf(productId)).toBe(10)
})

test('the ticket tells discount and promotion apart; cash opens the drawer, printed or not', async () => {
  const started: unknown[][] = []
  const receipts = { printWithDrawer: async (...job: unknown[]) => void started.push(job) } as Partial<ReceiptPrintJobs>
  // An empty object will do for the vouchers, as these tenders give no change as a voucher and the
  // service is never asked.
  const step = new ReceiptStep(db, receipts as ReceiptPrintJobs, {} as ChangeVouchers)
  db.insert(PromotionsTable, { name: 'Rentrée', type: 'percentage', value: 10 })
  const order = { notes: 'Rue 5' } as ActiveDiningOrder
  const { sale } = record(cart({ discountPercent: 10, customerName: 'Awa', order }), tender(5000, 3920), [step])
  new SettingsRepository(db).setBool('auto_print_receipt', false, 'general')
  // Without the cart's own discount only the promotion's 400 comes off: 4000 - 400 + 720 = 4320.
  const byTransfer = { ...tender(0, 4320), payments: [{ paymentMethodId: 7, amount: 4320, reference: 'V' }] }
  record(cart({ key: 'other' }), byTransfer, [step])

  // Printing starts after the commit in a later turn of the event loop, so nothing has been
  // started when the call returns.
  await vi.waitUntil(() => started.length === 2)
  const figures = { subtotal: 4000, discount: 400, discountPercent: 10, promotionDiscount: 400, tax: 720, total: 3920 }
  const words = { number: sale.reference, customerName: 'Awa', promotionName: 'Rentrée', paymentLabel: 'Espèces' }
  expect(started[0]).toEqual([
    sale.id,
    expect.objectContaining({ ...figures, ...words, change: 1080, note: 'Rue 5' }),
    true,
  ])
  // Automatic printing is off and a transfer involves no cash: the job has neither a receipt nor a
  // drawer to open.
  expect(started[1]).toEqual([sale.id + 1, undefined, false])

  // The duplicate is built from the stored rows alone, without the cart, and its only line has to
  // add up to the subtotal.
  const duplicate = receiptOfSale(new SaleRepository(db).findSale(sale.id)!, true)
  expect(duplicate.lines).toEqual([{ name: 'Sirop', quantity: 4, total: duplicate.subtotal }])
})

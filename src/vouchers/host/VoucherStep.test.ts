/*
 * Sells one item through SaleCalls with the voucher and receipt steps in place, and checks both
 * directions: change given as a voucher, and vouchers taken as payment. The counter helper builds
 * the shop and returns ways to pay by voucher, ask the open question and record a sale. Payments
 * belong to a cart key, so the tests switch keys to show that one cart can't use what was paid for
 * another. Printing and reporting follow after a sale has returned, which is why the tests wait
 * for them.
 */
import { expect, test, vi } from 'vitest'
import { type Cart, emptyCart } from '../../cart/Cart'
import { ProductRepository } from '../../catalog/host/ProductRepository'
import { ReceiptCalls } from '../../checkout/host/ReceiptCalls'
import { ReceiptStep } from '../../checkout/host/ReceiptStep'
import { SaleCalls } from '../../checkout/host/SaleCalls'
import type { Tender } from '../../checkout/Tender'
import { MonnaiePaymentsTable } from '../../data/db/schema/voucherTables'
import { PaymentsTable, SalesTable } from '../../data/db/tables'
import { runForPage } from '../../link/host/pages'
import { answerOnce } from '../../link/host/recordedCalls'
import type { PrinterService } from '../../printing/host/PrinterService'
import type { ReceiptPrintJobs } from '../../printing/host/ReceiptPrintJobs'
import { somePrinter } from '../../printing/host/testPrinter'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { ChangeVouchers } from './ChangeVouchers'
import { readyPortal } from './testPortal'
import { VoucherPayments } from './VoucherPayments'
import { VoucherStep } from './VoucherStep'
import { offlineConfirmationCode } from './voucherTokens'

const cash = 1
type Paid = [methodId: number, amount: number]

/** Sells syrup at 3 100 F. */
async function counter() {
  const shop = await readyPortal()
  const { db, service, monnaie } = shop
  const productId = new ProductRepository(db).insertProduct({ name: 'Sirop', sku: 'S', trackStock: false })
  const priced = { quantity: 1, sentQuantity: 0, allowDecimals: false, unitPrice: 3100, taxRate: 0 }
  const items = [{ productId, productName: 'Sirop', ...priced, priceTypeId: 1, priceTypeName: 'Détail' }]
  const vouchers = new ChangeVouchers(service)
  const payments = new VoucherPayments(db, service)
  const print = vi.fn(async () => {})
  const sales = new SaleCalls(db, () => undefined, [
    new VoucherStep(db, monnaie, vouchers, payments),
    new ReceiptStep(db, { printWithDrawer: print } as Partial<ReceiptPrintJobs> as ReceiptPrintJobs, vouchers),
  ])
  // Its slug has to be the one that VoucherStep looks for, or no payment here would count as made
  // with vouchers.
  const byVouchers = new PaymentMethodRepository(db).findBySlug('olvex-monnaie')!.id
  const cartOf = (key: string): Cart => ({ ...emptyCart(key), items })
  // The total shown stays at 3100 because the cart always holds one syrup without tax. Only the
  // split between methods and the voucher in the change vary.
  const tenderOf = (paid: Paid[], changeVoucher = 0): Tender => ({
    payments: paid.map(([paymentMethodId, amount]) => ({ paymentMethodId, amount, reference: null })),
    shown: { total: 3100, insurerShare: 0 },
    changeVoucher,
  })
  const openQuestion = (paid: Paid[]) =>
    runForPage({ id: 'p', userId: 1 }, () => sales.openQuestion(cartOf('cart'), tenderOf(paid)))
  const sell = (paid: Paid[], changeVoucher = 0, key = 'cart') => {
    // The cart key also identifies the call: selling again under the same key returns the first
    // answer and records no second sale. The surrounding transaction matters too, as the voucher
    // step hangs its report on the commit.
    const record = () =>
      answerOnce(db, { key }, 'sales.record', () => sales.record(cartOf(key), tenderOf(paid, changeVoucher)))
    return runForPage({ id: 'p', userId: 1 }, () => db.transaction(record), key) as ReturnType<typeof sales.record>
  }
  // Confirms the payment with the offline code, so it is stored at once without asking the
  // service. It belongs to the cart named cart, whichever key is sold later.
  const pay = (amount: number) => {
    const { code } = payments.requestPayment('cart', amount)
    payments.submitCode(code, offlineConfirmationCode('C1', service.deviceKey()!, 7, code, amount))
    return code
  }
  return {
    ...shop,
    vouchers,
    openQuestion,
    sell,
    pay,
    print,
    byVouchers,
    count: () => db.select().from(SalesTable).all().length,
  }
}

test('a part of the change is given as a voucher: once, on the ticket, and the service hears of it', async () => {
  const { db, server, vouchers, sell, print, count } = await counter()
  // 4000 in cash for 3100 leaves 900 in change. 400 of it goes on the voucher, but the sale still
  // records the full 900.
  const sold = sell([[cash, 4000]], 400)
  expect(sold).toMatchObject({ sale: { changeAmount: 900 }, voucher: { amount: 400 } })
  expect(sell([[cash, 4000]], 400)).toEqual(sold)
  expect(count()).toBe(1)
  await vi.waitUntil(() => print.mock.calls.length > 0 && server.bodies('/monnaie/report').length > 0)
  const { link, expiresAt } = sold.voucher!
  const onTicket = { change: 900, voucherLink: link, voucherAmount: 400, voucherExpiry: expiresAt }
  // Once, although sell was called twice: the repeated call mustn't print a second ticket.
  expect(print).toHaveBeenCalledExactlyOnceWith(sold.sale.id, expect.objectContaining(onTicket), true)

  const printers = { loadPrinters: () => [somePrinter()], printReceiptOn: vi.fn() }
  await new ReceiptCalls(db, printers as Partial<PrinterService> as PrinterService, vouchers).reprint(
    sold.sale.id,
    somePrinter().id,
    true,
  )
  // The duplicate carries the same link, amount and expiry as the first ticket, so a reprint gives
  // no second voucher.
  expect(printers.printReceiptOn.mock.lastCall?.[1]).toMatchObject({ ...onTicket, isDuplicate: true })

  const told = { amount: 400, sale_number: sold.sale.reference, sale_total: 3100, cash_received: 4000 }
  expect(server.bodies('/monnaie/report')).toMatchObject([{ kid: 7, vouchers: [told] }])
})

test.each([
  ['more than the service allows', 501, 'Un bon ne dépasse pas 500 F'],
  ['more than there is change', 950, 'Montant invalide'],
])('a voucher of %s is refused, and the sale stays', async (_, changeVoucher, voucherError) => {
  const { sell, count } = await counter()
  // 501 fits within the 900 of change, so only the limit of 500 stops it. 950 is more than the
  // change itself. Either way the voucher alone fails, and the recorded sale keeps its 900 in
  // change.
  expect(sell([[cash, 4000]], changeVoucher)).toMatchObject({ sale: { changeAmount: 900 }, voucherError })
  expect(count()).toBe(1)
})

test('a sale takes vouchers for what the customer has paid with them for this cart, once', async () => {
  const { db, settings, sell, pay, byVouchers, count } = await counter()
  const inVouchers = (amount: number, key?: string) =>
    sell(
      [
        [byVouchers, amount],
        [cash, 3100 - amount],
      ],
      0,
      key,
    )
  expect(() => inVouchers(2000)).toThrow('question')
  const code = pay(2000)
  // 2000 is paid and 2500 tendered, so 500 would still have to be asked for. The other cart has
  // nothing paid at all, and the same 2000 raises a question there.
  expect(() => inVouchers(2500)).toThrow('question')
  expect(() => inVouchers(2000, 'other')).toThrow('question')
  // Tendering less than was paid is refused outright instead of asked about, as the customer would
  // lose the difference.
  for (const less of [1500, 0]) expect(() => inVouchers(less)).toThrow(/déjà payé 2.000 FCFA/)
  expect(count()).toBe(0)

  // The sale needs only the stored payment, so one confirmed before the module was switched off
  // can still be used.
  settings.setVoucherModuleEnabled(false)
  const { sale } = inVouchers(2000)
  const link = { saleId: sale.id, saleNumber: sale.reference }
  expect(db.select().from(MonnaiePaymentsTable).all()).toMatchObject([{ code, ...link }])
  expect(db.select().from(PaymentsTable).all()).toMatchObject([{ reference: `OVM ${code}` }, { reference: null }])
  // The payment now has a sale, so it no longer counts for a cart.
  expect(() => inVouchers(2000, 'other')).toThrow('question')
})

test('of what was paid before the cart became cheaper, the customer gets the rest in cash', async () => {
  const { db, sell, pay, byVouchers, print } = await counter()
  pay(4000)
  expect(() => sell([[cash, 3100]])).toThrow(/déjà payé 4.000 FCFA/)
  // The whole 4000 has to be tendered as vouchers: 4000 less 3100 gives the 900 in change.
  const { id, changeAmount } = sell([[byVouchers, 4000]]).sale
  expect(changeAmount).toBe(900)
  expect(db.select().from(MonnaiePaymentsTable).all()).toMatchObject([{ saleId: id }])
  await vi.waitUntil(() => print.mock.calls.length > 0)
  expect(print).toHaveBeenCalledExactlyOnceWith(id, expect.anything(), true)
})

test('a customer who has paid before the cart grew pays only the rest', async () => {
  const { db, server, monnaie, sell, openQuestion, pay, byVouchers } = await counter()
  const first = pay(2000)
  // Tells the service of the first payment while it has no sale. This has to happen before the
  // sale, or there would be nothing to tell a second time.
  await monnaie.reportPending()
  expect(openQuestion([[byVouchers, 3100]])).toEqual({ kind: 'voucherPayment', amount: 1100 })
  const second = pay(1100)
  const { id, reference } = sell([[byVouchers, 3100]]).sale
  expect(db.select().from(MonnaiePaymentsTable).all()).toMatchObject([{ saleId: id }, { saleId: id }])
  expect(db.select().from(PaymentsTable).all()).toMatchObject([{ amount: 3100, reference: `OVM ${first}, ${second}` }])
  // Linking a payment to its sale makes it unreported again. The second report therefore holds
  // both payments with the sale number, though the first had already been told alone.
  await vi.waitUntil(() => server.bodies('/monnaie/report').length === 2)
  const [alone, ofSale] = [{ sale_number: null }, { sale_number: reference }]
  expect(server.bodies('/monnaie/report')).toMatchObject([{ payments: [alone] }, { payments: [ofSale, ofSale] }])
})

/*
 * Settles the voucher side of a checkout in two stages. Before the sale, question compares what
 * the tender puts on vouchers with what the customer has confirmed for this cart, and asks for the
 * shortfall or refuses an excess. Once the sale is recorded, record ties those payments to it,
 * schedules a report to the service and tries to issue the voucher for the change. It links
 * whatever is paid for the cart without comparing amounts again, so it depends on question having
 * been settled first.
 */
import { and, eq } from 'drizzle-orm'
import type { Question } from '../../checkout/Question'
import type { SaleAnswer } from '../../checkout/SaleAnswer'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import { totalOf } from '../../common/amounts'
import { formatMoney } from '../../common/format'
import { roundHalfAway } from '../../common/roundHalfAway'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type PaymentMethod, PaymentsTable, type Sale } from '../../data/db/tables'
import { isRefused } from '../../link/Refused'
import { MonnaiePortalError } from '../MonnaiePortalError'
import type { ChangeVouchers } from './ChangeVouchers'
import { methodSlug } from './MonnaieService'
import type { MonnaieSettings } from './MonnaieSettings'
import type { VoucherPayments } from './VoucherPayments'

/** Takes vouchers in payment, gives them as change, and has the service told of both. */
export class VoucherStep implements SaleStep {
  constructor(
    private readonly db: AppDatabase,
    private readonly monnaie: MonnaieSettings,
    private readonly vouchers: ChangeVouchers,
    private readonly payments: VoucherPayments,
  ) {}

  /** What the customer has paid is paid: asked for anew, or left out, it would be paid twice. */
  question(sale: SaleInHand): Question | undefined {
    const { cart, tender } = sale
    if (!tender) return undefined
    const amount = voucherPaymentAmount(sale)
    const paid = totalOf(this.payments.paidFor(cart.key))
    // With 2000 paid, a tender of 1500 in vouchers is refused here, 3100 leads to a question for
    // the missing 1100, and exactly 2000 needs no question.
    if (paid > amount)
      throw new MonnaiePortalError(`Le client a déjà payé ${formatMoney(paid)} en monnaie Olvex pour cette vente.`)
    return paid < amount ? { kind: 'voucherPayment', amount: amount - paid } : undefined
  }

  record(sale: SaleInHand, recorded: Sale): Partial<SaleAnswer> | undefined {
    const paid = voucherPaymentAmount(sale)
    const inChange = sale.tender?.changeVoucher ?? 0
    if (paid < 1 && inChange < 1) return undefined
    if (paid >= 1) this.linkPayments(sale, recorded)
    // Once the page has its answer: the service may take its time.
    this.db.afterCommit(() => setImmediate(() => this.monnaie.reportPending().catch(console.error)))
    // Issued after the report was scheduled but before it runs, so the new voucher is told in the
    // same report.
    return inChange < 1 ? undefined : this.giveVoucher(inChange, sale, recorded)
  }

  private linkPayments({ cart, methods }: SaleInHand, recorded: Sale): void {
    // Read before linking: afterwards these payments have a sale and paidFor would no longer find
    // them, leaving the reference without codes.
    const payments = this.payments.paidFor(cart.key)
    this.payments.linkPaymentsToSale(payments, cart.key, recorded)
    const method = methods.find(isOfVouchers)!
    const ofVouchers = and(eq(PaymentsTable.saleId, recorded.id), eq(PaymentsTable.paymentMethodId, method.id))
    this.db.update(PaymentsTable, { reference: `OVM ${payments.map(({ code }) => code).join(', ')}` }, ofVouchers)
  }

  /** What refuses the voucher leaves the sale: all the change is then given in cash. */
  private giveVoucher(amount: number, sale: SaleInHand, recorded: Sale): Partial<SaleAnswer> {
    // The inner transaction undoes what a failed voucher has written. Catching the error here
    // keeps it from undoing the sale as well.
    try {
      return { voucher: this.db.transaction(() => this.issueVoucher(amount, sale, recorded)) }
    } catch (error) {
      if (!isRefused(error)) console.error('🪙 [MONNAIE]', error)
      return { voucherError: (error as Error).message }
    }
  }

  private issueVoucher(amount: number, sale: SaleInHand, { id, reference, changeAmount }: Sale) {
    const cash = paidBy(method => method.isCash, sale)
    // Change from a sale without any cash can't become a voucher. With 4000 in cash and 900 in
    // change, 400 passes and 950 is refused.
    if (cash === 0 || amount > roundHalfAway(changeAmount)) throw new MonnaiePortalError('Montant invalide')
    return this.vouchers.issueVoucher(amount, {
      saleId: id,
      saleNumber: reference,
      saleTotal: roundHalfAway(sale.toCollect - sale.paidByCreditNote),
      cashReceived: cash,
    })
  }
}

const isOfVouchers = ({ slug }: PaymentMethod) => slug === methodSlug
const voucherPaymentAmount = (sale: SaleInHand) => paidBy(isOfVouchers, sale)

/** In whole francs. */
function paidBy(isMeant: (method: PaymentMethod) => boolean, { methods, tender }: SaleInHand): number {
  // Amounts of zero or less are left out, and a sale without a tender counts as 0. Rounding comes
  // after the sum, so fractions aren't rounded payment by payment.
  const meant = new Set(methods.filter(isMeant).map(({ id }) => id))
  const payments = tender?.payments.filter(({ paymentMethodId, amount }) => meant.has(paymentMethodId) && amount > 0)
  return roundHalfAway(totalOf(payments ?? []))
}

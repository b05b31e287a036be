import { and, eq } from 'drizzle-orm'
import type { Question } from '../../checkout/Question'
import type { SaleAnswer } from '../../checkout/SaleAnswer'
import type { SaleInHand, SaleStep } from '../../checkout/SaleStep'
import type { Tender } from '../../checkout/Tender'
import { formatMoney } from '../../common/format'
import { roundHalfAway } from '../../common/roundHalfAway'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { type PaymentMethod, PaymentsTable, type Sale } from '../../data/db/tables'
import { isRefused } from '../../link/Refused'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { MonnaiePortalError } from '../MonnaiePortalError'
import type { ChangeVouchers } from './ChangeVouchers'
import { methodSlug } from './MonnaieService'
import type { MonnaieSettings } from './MonnaieSettings'
import { totalOf, type VoucherPayments } from './VoucherPayments'

/** Takes vouchers in payment, gives them as change, and has the service told of both. */
export class VoucherStep implements SaleStep {
  private readonly methods: PaymentMethodRepository

  constructor(
    private readonly db: AppDatabase,
    private readonly monnaie: MonnaieSettings,
    private readonly vouchers: ChangeVouchers,
    private readonly payments: VoucherPayments,
  ) {
    this.methods = new PaymentMethodRepository(db)
  }

  /** What the customer has paid is paid: asked for anew, or left out, it would be paid twice. */
  question({ cart, tender, toCollect }: SaleInHand): Question | undefined {
    if (!tender) return undefined
    const amount = this.voucherPaymentAmount(tender)
    const paid = totalOf(this.payments.paidFor(cart.key))
    const isTooMuchNow = amount === 0 && paid > roundHalfAway(toCollect)
    if (paid > amount && !isTooMuchNow)
      throw new MonnaiePortalError(`Le client a déjà payé ${formatMoney(paid)} en monnaie Olvex pour cette vente.`)
    return paid < amount ? { kind: 'voucherPayment', amount: amount - paid } : undefined
  }

  record(sale: SaleInHand, recorded: Sale): Partial<SaleAnswer> | undefined {
    const paid = this.voucherPaymentAmount(sale.tender)
    const inChange = sale.tender?.changeVoucher ?? 0
    if (paid < 1 && inChange < 1) return undefined
    if (paid >= 1) this.linkPayments(sale.cart.key, recorded)
    // Once the page has its answer: the service may take its time.
    this.db.afterCommit(() => setImmediate(() => this.monnaie.reportPending().catch(console.error)))
    return inChange < 1 ? undefined : this.giveVoucher(inChange, sale, recorded)
  }

  private linkPayments(cartKey: string, recorded: Sale): void {
    const payments = this.payments.paidFor(cartKey)
    this.payments.linkPaymentsToSale(payments, cartKey, recorded)
    const method = this.methods.findBySlug(methodSlug)!
    const isOfVouchers = and(eq(PaymentsTable.saleId, recorded.id), eq(PaymentsTable.paymentMethodId, method.id))
    this.db.update(PaymentsTable, { reference: `OVM ${payments.map(({ code }) => code).join(', ')}` }, isOfVouchers)
  }

  /** What refuses the voucher leaves the sale: all the change is then given in cash. */
  private giveVoucher(amount: number, sale: SaleInHand, recorded: Sale): Partial<SaleAnswer> {
    try {
      return { voucher: this.db.transaction(() => this.issueVoucher(amount, sale, recorded)) }
    } catch (error) {
      if (!isRefused(error)) console.error('🪙 [MONNAIE]', error)
      return { voucherError: (error as Error).message }
    }
  }

  private issueVoucher(amount: number, { toCollect, tender }: SaleInHand, { id, reference, changeAmount }: Sale) {
    const cash = this.paidBy(method => method.isCash, tender)
    if (cash === 0 || amount > roundHalfAway(changeAmount)) throw new MonnaiePortalError('Montant invalide')
    return this.vouchers.issueVoucher(amount, {
      saleId: id,
      saleNumber: reference,
      saleTotal: roundHalfAway(toCollect),
      cashReceived: cash,
    })
  }

  private voucherPaymentAmount(tender?: Tender): number {
    return this.paidBy(method => method.slug === methodSlug, tender)
  }

  /** In whole francs. */
  private paidBy(isMeant: (method: PaymentMethod) => boolean, tender?: Tender): number {
    if (!tender) return 0
    const meant = new Set(this.methods.list().flatMap(method => (isMeant(method) ? method.id : [])))
    const payments = tender.payments.filter(({ paymentMethodId, amount }) => meant.has(paymentMethodId) && amount > 0)
    return roundHalfAway(payments.reduce((sum, { amount }) => sum + amount, 0))
  }
}

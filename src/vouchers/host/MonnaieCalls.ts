/*
 * Passes what the pages ask for on to the settings, the vouchers or the payments, and keeps no
 * state of its own beyond these three. A request for payment comes first, as its code is what the
 * waiting and confirming calls take, while paidFor goes by the cart. Errors of the objects behind
 * it reach the caller unchanged.
 */
import { totalOf } from '../../common/amounts'
import type { IssuedVoucher } from '../IssuedVoucher'
import type { MonnaieModuleState } from '../MonnaieModuleState'
import type { CodeAnswer, MonnaiePaymentRequest } from '../MonnaiePaymentRequest'
import type { ChangeVouchers } from './ChangeVouchers'
import type { MonnaieSettings } from './MonnaieSettings'
import type { VoucherPayments } from './VoucherPayments'

/** What the pages see of the change vouchers, and ask for. */
export class MonnaieCalls {
  constructor(
    private readonly monnaie: MonnaieSettings,
    private readonly vouchers: ChangeVouchers,
    private readonly payments: VoucherPayments,
  ) {}

  state(): MonnaieModuleState {
    return this.monnaie.state()
  }

  voucherMax(): number {
    return this.vouchers.voucherMax()
  }

  /**
   * Works even when the till can't sign at present, since the stored token is used again and
   * nothing is signed anew.
   */
  voucherForSale(saleId: number): IssuedVoucher | undefined {
    return this.vouchers.voucherForSale(saleId)
  }

  requestPayment(cartKey: string, amount: number): MonnaiePaymentRequest {
    return this.payments.requestPayment(cartKey, amount)
  }

  async awaitPayment(code: string): Promise<boolean> {
    return this.payments.awaitPayment(code)
  }

  async stopAwaiting(code: string): Promise<boolean> {
    return this.payments.stopAwaiting(code)
  }

  submitCode(code: string, typed: string): CodeAnswer {
    return this.payments.submitCode(code, typed)
  }

  /** What the customer has already paid for this cart; 0: nothing. */
  async paidFor(cartKey: string): Promise<number> {
    // The sum has to wait for this search, or it could miss a payment that the search finds.
    await this.payments.lookForPayments(cartKey)
    return totalOf(this.payments.paidFor(cartKey))
  }

  async refresh(isQuiet?: boolean): Promise<void> {
    return this.monnaie.refresh(isQuiet)
  }

  async activate(): Promise<void> {
    return this.monnaie.activate()
  }

  async forgetKey(): Promise<void> {
    return this.monnaie.forgetKey()
  }
}

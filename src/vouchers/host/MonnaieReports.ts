import { isRecord } from '../../common/isRecord'
import { MonnaiePaymentsTable, MonnaieVouchersTable } from '../../data/db/schema/voucherTables'
import { type MonnaiePortalError, portalError } from '../MonnaiePortalError'
import { type MonnaieService, unixTime } from './MonnaieService'
import type { MonnaiePaymentRow, MonnaieVoucherRow } from './MonnaieStore'

const mostPasses = 20

/** Tells the service which vouchers this till has given, and which payments it has received. */
export class MonnaieReports {
  constructor(private readonly service: MonnaieService) {}

  /** Key by key. What the service refuses waits for the next report; it fails once the others have gone. */
  async report(): Promise<void> {
    const refused = new Map<number, MonnaiePortalError>()
    for (let pass = 0; pass < mostPasses; pass++) {
      const vouchers = this.service.store.unreported(MonnaieVouchersTable, [...refused.keys()])
      const payments = this.service.store.unreported(MonnaiePaymentsTable, [...refused.keys()])
      const keyIds = new Set([...vouchers, ...payments].map(({ kid }) => kid))
      if (keyIds.size === 0) break
      for (const keyId of keyIds) {
        const isOfKey = ({ kid }: { kid: number }) => kid === keyId
        const refusal = await this.reportOfKey(keyId, vouchers.filter(isOfKey), payments.filter(isOfKey))
        if (refusal) refused.set(keyId, refusal)
      }
    }
    for (const refusal of refused.values()) throw refusal
  }

  private async reportOfKey(kid: number, vouchers: MonnaieVoucherRow[], payments: MonnaiePaymentRow[]) {
    const body = { kid, vouchers: vouchers.map(reportedVoucher), payments: payments.map(reportedPayment) }
    const answer = await this.service.request('/report', { body, seconds: 20 })
    // The service itself says that it doesn't know the key: it never will.
    const isUnknownKey = answer.status === 404 && isRecord(answer.body) && answer.body.error !== undefined
    if (answer.status !== 200 && !isUnknownKey) return portalError(answer)
    const time = this.timeAfterStatus()
    this.service.store.markVouchersReported(vouchers, time)
    this.service.store.markPaymentsReported(payments, time)
  }

  /** What is told now isn't in the limits that were read before, be it in the same second. */
  private timeAfterStatus(): number {
    return Math.max(unixTime(), (this.service.loadConfig()?.fetchedAt ?? 0) + 1)
  }
}

const reportedVoucher = ({ code, amount, issuedAt, saleNumber, saleTotal, cashReceived }: MonnaieVoucherRow) => ({
  code,
  amount,
  issued_at: issuedAt,
  sale_number: saleNumber,
  sale_total: saleTotal,
  cash_received: cashReceived,
})

const reportedPayment = ({ code, amount, saleNumber }: MonnaiePaymentRow) => ({ code, amount, sale_number: saleNumber })

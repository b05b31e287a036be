import { setTimeout as pause } from 'node:timers/promises'
import { eq } from 'drizzle-orm'
import { isRecord } from '../../common/isRecord'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { VoucherRequestsTable } from '../../data/db/ownTables'
import type { Sale } from '../../data/db/tables'
import type { CodeAnswer, MonnaiePaymentRequest } from '../MonnaiePaymentRequest'
import { MonnaiePortalError } from '../MonnaiePortalError'
import { type MonnaieService, notReady, unixTime } from './MonnaieService'
import type { MonnaiePaymentRow } from './MonnaieStore'
import { matchesCode, offlineConfirmationCode, randomVoucherCode, signVoucherToken } from './voucherTokens'

type NotedRequest = typeof VoucherRequestsTable.$inferSelect

const mostWrongCodes = 5
const longestWait = 30_000
const betweenChecks = 2500
/** Somebody is waiting to pay. */
const longestLook = 3000
/** Somebody wants to pay in another way. What is confirmed later is found before the sale is recorded. */
const longestLastLook = 1000

/**
 * Payments that the till asks for through the service. Each belongs to a cart from before its code is shown until a sale
 * has it, whatever becomes of the page, the dialog or the host meanwhile.
 */
export class VoucherPayments {
  /** The codes of the dialogs that are open. */
  private readonly awaited = new Set<string>()
  private readonly checks = new Map<string, Promise<boolean>>()

  constructor(
    private readonly db: AppDatabase,
    private readonly service: MonnaieService,
  ) {}

  /** The one that this cart still has for the amount, which the customer may have paid since, or a new one. */
  requestPayment(cartKey: string, amount: number): MonnaiePaymentRequest {
    const signer = this.service.signer()
    if (!signer) throw new MonnaiePortalError(notReady)
    if (amount < 1) throw new MonnaiePortalError('Montant invalide')
    const { config, keyId, key } = signer
    const { code, requestedAt, wrongCodes } =
      this.openRequest(cartKey, amount, keyId, unixTime() - config.paymentTtlHours * 3600) ??
      this.noteRequest(cartKey, amount, keyId)
    const link = config.paymentUrl + signVoucherToken('P1', key, keyId, code, amount, requestedAt)
    return { code, amount, link, triesLeft: mostWrongCodes - wrongCodes }
  }

  private openRequest(cartKey: string, amount: number, kid: number, since: number): NotedRequest | undefined {
    return this.unpaidRequests(cartKey).find(
      request =>
        request.amount === amount &&
        request.kid === kid &&
        request.requestedAt > since &&
        request.wrongCodes < mostWrongCodes,
    )
  }

  private noteRequest(cartKey: string, amount: number, kid: number): NotedRequest {
    const request = { cartKey, amount, kid, code: randomVoucherCode(), requestedAt: unixTime(), wrongCodes: 0 }
    this.db.insert(VoucherRequestsTable, request)
    return request
  }

  /**
   * Asks the service until the customer has paid. It gives up after a while, and the dialog asks again: when the page has
   * gone, nobody does.
   */
  async awaitPayment(code: string): Promise<boolean> {
    const request = this.requestOf(code)
    if (this.isPaid(request)) return true
    this.awaited.add(code)
    const end = Date.now() + longestWait
    while (this.awaited.has(code) && Date.now() < end && !this.service.server.isClosed) {
      if (await this.check(request)) return true
      await pause(betweenChecks, undefined, { ref: false })
    }
    return false
  }

  /** The cashier gives up. What the customer has just confirmed is paid all the same. */
  async stopAwaiting(code: string): Promise<boolean> {
    const request = this.requestOf(code)
    this.awaited.delete(code)
    if (!this.isPaid(request)) await within(longestLastLook, this.check(request))
    return this.isPaid(request)
  }

  /** Finds what was paid while nobody was asking: after the cashier had given up, or the host was down. */
  async lookForPayments(cartKey: string): Promise<void> {
    await within(longestLook, Promise.all(this.unpaidRequests(cartKey).map(request => this.check(request))))
  }

  /** One at a time for each payment. Without a network it is the customer's code that counts. */
  private check(request: NotedRequest): Promise<boolean> {
    const { code } = request
    const running = this.checks.get(code)
    if (running) return running
    const check = this.checkPaymentOnline(request)
      .catch(() => false)
      .finally(() => this.checks.delete(code))
    this.checks.set(code, check)
    return check
  }

  private async checkPaymentOnline(request: NotedRequest): Promise<boolean> {
    const { code, kid } = request
    const { status, body } = await this.service.request(`/payments/${code}?kid=${kid}`, { seconds: 8 })
    const paid = status === 200 && isRecord(body) && body.status === 'paid' ? body.amount : undefined
    if (typeof paid !== 'number' || Math.trunc(paid) !== request.amount) return false
    this.recordPayment(request, 'online')
    return true
  }

  /** The code that the service shows a customer who has paid. Five wrong ones at most. */
  submitCode(code: string, typed: string): CodeAnswer {
    const request = this.requestOf(code)
    const { kid, amount, wrongCodes } = request
    const key = this.service.deviceKey()
    const triesLeft = mostWrongCodes - wrongCodes
    if (triesLeft === 0) return { isPaid: false, triesLeft }
    if (key && matchesCode(typed, offlineConfirmationCode(this.service.portal.codeLabel, key, kid, code, amount))) {
      this.recordPayment(request, 'code')
      return { isPaid: true, triesLeft }
    }
    this.db.update(VoucherRequestsTable, { wrongCodes: wrongCodes + 1 }, eq(VoucherRequestsTable.code, code))
    return { isPaid: false, triesLeft: triesLeft - 1 }
  }

  private recordPayment({ kid, code, amount, requestedAt }: NotedRequest, confirmedVia: 'online' | 'code'): void {
    this.service.store.insertPayment({ kid, code, amount, requestedAt, confirmedAt: unixTime(), confirmedVia })
  }

  private requestOf(code: string): NotedRequest {
    const request = this.db.select().from(VoucherRequestsTable).where(eq(VoucherRequestsTable.code, code)).get()
    if (!request) throw new MonnaiePortalError('Ce paiement n’est plus attendu.')
    return request
  }

  private isPaid({ cartKey, code }: NotedRequest): boolean {
    return this.paidFor(cartKey).some(payment => payment.code === code)
  }

  /** What the customer has paid for this cart and no sale has yet: more than one payment when the cart has grown since. */
  paidFor(cartKey: string): MonnaiePaymentRow[] {
    const requests = this.requestsFor(cartKey)
    return requests.length === 0 ? [] : this.service.store.unlinkedPayments(requests.map(({ code }) => code))
  }

  private unpaidRequests(cartKey: string): NotedRequest[] {
    const paid = new Set(this.paidFor(cartKey).map(({ code }) => code))
    return this.requestsFor(cartKey).filter(({ code }) => !paid.has(code))
  }

  private requestsFor(cartKey: string): NotedRequest[] {
    return this.db.select().from(VoucherRequestsTable).where(eq(VoucherRequestsTable.cartKey, cartKey)).all()
  }

  /** The cart is sold: nothing more is asked for it. */
  linkPaymentsToSale(payments: MonnaiePaymentRow[], cartKey: string, { id, reference }: Sale): void {
    for (const payment of payments) this.service.store.linkPaymentToSale(payment.id, id, reference)
    this.db.delete(VoucherRequestsTable, eq(VoucherRequestsTable.cartKey, cartKey))
  }
}

/** Waits no longer than that. */
const within = (time: number, work: Promise<unknown>) => Promise.race([work, pause(time, undefined, { ref: false })])

/** What goes on under another key has been paid just as much. */
export function copyVoucherRequests(db: AppDatabase, fromKey: string, key: string): void {
  const requests = db.select().from(VoucherRequestsTable).where(eq(VoucherRequestsTable.cartKey, fromKey)).all()
  for (const request of requests) db.insertIgnore(VoucherRequestsTable, { ...request, cartKey: key })
}

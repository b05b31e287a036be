import { startOfDay } from '../../common/days'
import type { IssuedVoucher } from '../IssuedVoucher'
import { voucherBase } from '../MonnaieConfig'
import { MonnaiePortalError } from '../MonnaiePortalError'
import { type MonnaieService, notReady, unixTime } from './MonnaieService'
import type { MonnaieVoucherRow } from './MonnaieStore'
import { randomVoucherCode, signVoucherToken } from './voucherTokens'

/** The sale whose change it is. Amounts are whole francs. */
interface VoucherSale {
  saleId: number
  saleNumber: string
  saleTotal: number
  cashReceived: number
}

type SignedVoucher = Pick<MonnaieVoucherRow, 'token' | 'issuedAt'>

const day = 24 * 3600

/** Change that the till gives as signed vouchers, within what the service allows. It needs no network. */
export class ChangeVouchers {
  constructor(private readonly service: MonnaieService) {}

  /** The largest that may be chosen; 0 while there are none. */
  voucherMax(): number {
    return this.service.signer()?.config.voucherMax ?? 0
  }

  /** Why no voucher of this amount can be given now. */
  checkLimits(amount: number): string | undefined {
    const { store } = this.service
    const config = this.service.signer()?.config
    if (!config) return notReady
    const { voucherMax, deviceDailyMax, exposureLeft, fetchedAt } = config
    if (amount < 1) return 'Montant invalide'
    if (amount > voucherMax) return `Un bon ne dépasse pas ${voucherMax} F`
    const midnight = startOfDay(new Date()).getTime() / 1000
    if (store.issuedSince(midnight) + amount > deviceDailyMax)
      return `Plafond du jour atteint sur cette caisse (${deviceDailyMax} F)`
    if (store.unreportedSince(fetchedAt) + amount > exposureLeft)
      return 'Plafond de la pharmacie atteint : réglez le relevé de compensation'
  }

  issueVoucher(amount: number, sale: VoucherSale): IssuedVoucher {
    const refusal = this.checkLimits(amount)
    if (refusal) throw new MonnaiePortalError(refusal)
    const { config, keyId, key } = this.service.signer()!
    const { token, issuedAt } = this.storeVoucher(amount, sale, keyId, key)
    return { amount, link: config.voucherUrl + token, expiresAt: expiryOf(issuedAt, config.voucherTtlDays) }
  }

  /** Under a code that the key hasn't given before. */
  private storeVoucher(amount: number, sale: VoucherSale, keyId: number, key: Buffer, attempts = 4): SignedVoucher {
    const [code, issuedAt] = [randomVoucherCode(), unixTime()]
    const token = signVoucherToken('V1', key, keyId, code, amount, issuedAt)
    try {
      this.service.store.insertVoucher({ ...sale, kid: keyId, code, amount, issuedAt, token })
      return { token, issuedAt }
    } catch (error) {
      if (attempts === 1) throw error
      return this.storeVoucher(amount, sale, keyId, key, attempts - 1)
    }
  }

  /** For tickets of the past, with the link and the days that hold now. */
  voucherForSale(saleId: number): IssuedVoucher | undefined {
    const voucher = this.service.store.voucherOfSale(saleId)
    if (!voucher) return undefined
    const config = this.service.storedConfig()
    return {
      amount: voucher.amount,
      link: (config?.voucherUrl ?? voucherBase(this.service.portal.linkSite)) + voucher.token,
      expiresAt: expiryOf(voucher.issuedAt, config?.voucherTtlDays ?? 30),
    }
  }
}

const expiryOf = (issuedAt: number, days: number) => new Date((issuedAt + days * day) * 1000)

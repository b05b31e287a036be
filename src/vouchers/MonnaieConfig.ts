/*
 * Turns the service's reply into a checked config, and that config into text and back. One reader
 * serves both the reply and the stored text, so configToJson has to write the very names that
 * readMonnaieConfig looks up. The account and the time of reading come as arguments for a reply,
 * but from the text itself for a stored config. A missing part gets a fallback, while a wrong kind
 * of object or text throws before any config exists.
 */
import { isRecord } from '../common/isRecord'

/** What the change-voucher service allows the shop and this till, as it last said. Amounts are whole francs. */
export interface MonnaieConfig {
  accountKey: string
  enabled: boolean
  suspended: boolean
  shopName?: string
  /**
   * A key without a number gets 0, which still counts as a key: tests of it must compare with
   * undefined, not rely on truthiness.
   */
  keyId?: number
  keyStatus?: string
  keyFingerprint?: string
  voucherMax: number
  deviceDailyMax: number
  /** What the shop may still give before it settles its account. */
  exposureLeft: number
  /**
   * Counted from the second of issue. The token carries that second and not the expiry, so another
   * value here also moves the date shown for older vouchers.
   */
  voucherTtlDays: number
  paymentTtlHours: number
  /**
   * The token is put straight behind it, so it must bring its own closing slash.
   */
  voucherUrl: string
  paymentUrl: string
  /** When it was read, in seconds. */
  fetchedAt: number
}

type Json = Record<string, unknown>

/** Until the owner has authorised this till, its key is there but not active. */
export const isKeyActive = ({ keyId, keyStatus }: Pick<MonnaieConfig, 'keyId' | 'keyStatus'>) =>
  keyId !== undefined && keyStatus === 'active'

/** The service's own form, which is also the stored one. Fails on what can't be meant. */
export function readMonnaieConfig(json: Json, accountKey: string, fetchedAt: number, linkSite: string): MonnaieConfig {
  const shop = objectIn(json, 'shop')
  const key = objectIn(json, 'key')
  // Without limits each number gets its fallback. For exposure_left that is 0, with which
  // checkLimits refuses even 1 franc.
  const limits = objectIn(json, 'limits') ?? {}
  const urls = objectIn(json, 'urls') ?? {}
  return {
    accountKey,
    enabled: json.enabled === true,
    suspended: json.suspended === true,
    shopName: shop && textIn(shop, 'name'),
    keyId: key && numberIn(key, 'kid', 0),
    keyStatus: key && textIn(key, 'status'),
    keyFingerprint: key && textIn(key, 'fingerprint'),
    voucherMax: numberIn(limits, 'voucher_max', 500),
    deviceDailyMax: numberIn(limits, 'device_daily_max', 10_000),
    exposureLeft: numberIn(limits, 'exposure_left', 0),
    voucherTtlDays: numberIn(limits, 'voucher_ttl_days', 30),
    paymentTtlHours: numberIn(limits, 'payment_ttl_hours', 24),
    voucherUrl: textIn(urls, 'voucher') ?? voucherBase(linkSite),
    paymentUrl: textIn(urls, 'payment') ?? `${linkSite}/p/`,
    fetchedAt,
  }
}

export const voucherBase = (linkSite: string) => `${linkSite}/m/`

/**
 * Gives undefined for text without an account, such as the '{}' that stands for nothing stored.
 * Malformed JSON throws, and the caller has to catch it.
 */
export function configFromStored(text: string, linkSite: string): MonnaieConfig | undefined {
  const json = JSON.parse(text) as Json
  const accountKey = textIn(json, 'account')
  return accountKey === undefined
    ? undefined
    : readMonnaieConfig(json, accountKey, numberIn(json, 'fetched_at', 0), linkSite)
}

export function configToJson(config: MonnaieConfig): string {
  const { keyId, shopName } = config
  return JSON.stringify({
    account: config.accountKey,
    enabled: config.enabled,
    suspended: config.suspended,
    shop: shopName === undefined ? null : { name: shopName },
    key: keyId === undefined ? null : { kid: keyId, status: config.keyStatus, fingerprint: config.keyFingerprint },
    limits: {
      voucher_max: config.voucherMax,
      device_daily_max: config.deviceDailyMax,
      exposure_left: config.exposureLeft,
      voucher_ttl_days: config.voucherTtlDays,
      payment_ttl_hours: config.paymentTtlHours,
    },
    urls: { voucher: config.voucherUrl, payment: config.paymentUrl },
    fetched_at: config.fetchedAt,
  })
}

/**
 * Drops decimals, so 750.9 becomes 750. Text isn't converted, and negative numbers pass as they
 * are.
 */
const numberIn = (json: Json, name: string, otherwise: number) =>
  typeof json[name] === 'number' ? Math.trunc(json[name]) : otherwise

/**
 * Null counts as missing, which lets the nulls of configToJson come back as undefined.
 */
function textIn(json: Json, name: string): string | undefined {
  const value = json[name] ?? undefined
  if (value !== undefined && typeof value !== 'string') throw new TypeError(`« ${name} » n’est pas un texte`)
  return value
}

function objectIn(json: Json, name: string): Json | undefined {
  const value = json[name] ?? undefined
  if (value !== undefined && !isRecord(value)) throw new TypeError(`« ${name} » n’est pas un objet`)
  return value
}

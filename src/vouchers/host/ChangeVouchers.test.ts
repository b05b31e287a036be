/*
 * Issues vouchers on a till whose service is a test server, and checks their signature, the limits
 * on them and what counts against the shop's allowance. Each test sets up its own till. New limits
 * reach it only through limit, which changes the status answer and then refreshes.
 */
import { createHmac } from 'node:crypto'
import { afterEach, expect, test, vi } from 'vitest'
import { ChangeVouchers } from './ChangeVouchers'
import { readyPortal, readyStatus } from './testPortal'

// The last test fakes the date, which would otherwise stay faked for tests that follow.
afterEach(() => vi.useRealTimers())

async function till() {
  const shop = await readyPortal()
  const vouchers = new ChangeVouchers(shop.service)
  const sale = { saleId: 1, saleNumber: 'TKT1', saleTotal: 750, cashReceived: 1000 }
  // The allowance of 50 000 keeps that limit out of the way unless a test passes its own, which
  // wins because it is spread last.
  const limit = (limits: object) => {
    shop.server.answers['/monnaie/status'] = { ...readyStatus, limits: { exposure_left: 50_000, ...limits } }
    return shop.monnaie.refresh()
  }
  return { ...shop, vouchers, limit, issue: (amount: number) => vouchers.issueVoucher(amount, sale) }
}

test('a voucher is signed with the till’s own key, so that the service knows it without having heard of it', async () => {
  const { server, vouchers, limit, issue } = await till()
  await limit({ voucher_ttl_days: 45 })
  const { link, amount, expiresAt } = issue(250)
  // The first five parts, joined by | instead of dots, are what is signed. The code leaves out the
  // letters I, L, O and U.
  const [, tag, kid, code, value, time, signature] =
    /^https:\/\/olvex\.test\/m\/(V1)\.(7)\.([0-9A-HJKMNP-TV-Z]{10})\.(250)\.(\d+)\.([\w-]{22})$/.exec(link)!
  const key = Buffer.from(server.bodies('/monnaie/keys')[0].secret, 'base64url')
  const mac = createHmac('sha256', key).update([tag, kid, code, value, time].join('|')).digest()
  // Only the first 16 of the 32 bytes are kept, which makes 22 characters without padding.
  expect(signature).toBe(mac.subarray(0, 16).toString('base64url'))
  expect(expiresAt.getTime()).toBe((Number(time) + 45 * 24 * 3600) * 1000)
  expect(vouchers.voucherForSale(1)).toEqual({ link, amount, expiresAt })
  expect(vouchers.voucherForSale(2)).toBeUndefined()
})

test('the till keeps to its limits', async () => {
  const { vouchers, limit, issue, settings } = await till()
  expect(vouchers.checkLimits(0)).toBe('Montant invalide')
  expect(vouchers.checkLimits(500)).toBeUndefined()
  expect(() => issue(501)).toThrow('Un bon ne dépasse pas 500 F')

  await limit({ device_daily_max: 600 })
  // This counts towards the day: 500 + 100 just fits into 600, and 500 + 101 doesn't.
  issue(500)
  expect(vouchers.checkLimits(100)).toBeUndefined()
  expect(vouchers.checkLimits(101)).toBe('Plafond du jour atteint sur cette caisse (600 F)')

  settings.setVoucherModuleEnabled(false)
  expect(vouchers.voucherMax()).toBe(0)
  expect(() => issue(100)).toThrow('Olvex Monnaie n’est pas prête sur cette caisse')
})

test('what the service hadn’t heard of when it told what the shop may still give counts against that', async () => {
  const { server, vouchers, limit, issue, monnaie } = await till()
  const exhausted = 'Plafond de la pharmacie atteint : réglez le relevé de compensation'
  issue(300)
  server.answers['/monnaie/report'] = 503
  // The 300 is still unreported, so 200 of the 500 are left.
  await limit({ exposure_left: 500 })
  expect(vouchers.checkLimits(200)).toBeUndefined()
  expect(vouchers.checkLimits(201)).toBe(exhausted)

  server.answers['/monnaie/report'] = {}
  await monnaie.reportPending()
  // Reporting the 300 doesn't free anything yet, as the 500 was read before the service heard of
  // it.
  expect(vouchers.checkLimits(201)).toBe(exhausted)
  await limit({ exposure_left: 200 })
  // In the same second nobody can tell what the service had heard of.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() + 2000 })
  // This status is later than the report, so the 300 is no longer taken off and the whole 200 can
  // be given.
  await limit({ exposure_left: 200 })
  expect(vouchers.checkLimits(200)).toBeUndefined()
})

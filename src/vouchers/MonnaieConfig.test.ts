/*
 * Checks how the service's limits are read, completed or refused, and that a config survives being
 * written to text and read back. Both tests go through read, which fixes the account, the time and
 * the link site, so that only the JSON varies.
 */
import { expect, test } from 'vitest'
import { configFromStored, configToJson, isKeyActive, readMonnaieConfig } from './MonnaieConfig'

const read = (json: Record<string, unknown>) => readMonnaieConfig(json, 'lac', 100, 'https://olvex.test')

test('what the service leaves out has its usual value, and what it can’t mean is refused', () => {
  expect(read({ enabled: 'true', key: null, limits: { voucher_max: '750', deviceDailyMax: 1 } })).toMatchObject({
    ...{ enabled: false, suspended: false, keyId: undefined, voucherMax: 500, deviceDailyMax: 10_000, exposureLeft: 0 },
    ...{ voucherTtlDays: 30, voucherUrl: 'https://olvex.test/m/', paymentUrl: 'https://olvex.test/p/' },
  })
  expect(read({ limits: { voucher_max: 750.9 } }).voucherMax).toBe(750)
  const unnumbered = read({ key: { status: 'active' } })
  expect([unnumbered.keyId, isKeyActive(unnumbered)]).toEqual([0, true])
  // Each has the wrong kind of value where an object or a text belongs. A number of the wrong
  // kind, such as '750' above, falls back to its usual value instead.
  for (const unsound of [{ limits: [] }, { shop: 'Lac' }, { key: { status: 1 } }, { urls: { voucher: 5 } }])
    expect(() => read(unsound)).toThrow(TypeError)
})

test('it is stored as it was read', () => {
  const key = { kid: 7, status: 'pending', fingerprint: 'AAAA-0000' }
  const urls = { voucher: 'https://v.test/m/', payment: 'https://v.test/p/' }
  // The empty object shows that fallbacks are stored like values that were sent.
  for (const json of [{ enabled: true, shop: { name: 'Lac' }, key, limits: { exposure_left: 9 }, urls }, {}])
    expect(configFromStored(configToJson(read(json)), '')).toEqual(read(json))
  expect(configFromStored('{"enabled":true}', '')).toBeUndefined()
})

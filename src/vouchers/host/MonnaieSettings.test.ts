/*
 * Takes a till through registering its key, refreshing, being switched off and forgetting the key,
 * and checks what it sends, what state it shows and whether the payment method is offered. The
 * tests act through the settings and the service, but look up the payment method in the database,
 * where saving a config also updates it. Steps within a test build on each other, because the
 * stored config and secret carry over from one to the next.
 */
import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { PaymentMethodRepository } from '../../settings/host/PaymentMethodRepository'
import { Reply } from '../../sync/host/testServer'
import { activeKey, readyPortal, readyStatus, testPortal } from './testPortal'
import { deviceKeyFingerprint } from './voucherTokens'

type Shop = Awaited<ReturnType<typeof testPortal>>

/** Whether the payment dialog offers it; undefined before it ever did. */
const isOffered = ({ db }: Shop) => new PaymentMethodRepository(db).findBySlug('olvex-monnaie')?.isActive

test('a till registers its key, waits until the owner has authorised it, and takes vouchers as long as it may', async () => {
  const shop = await testPortal()
  const { server, monnaie, settings } = shop
  // Each status replaces the one before as a whole, so hear({}) also lifts an earlier suspension.
  const hear = async (status: object) => {
    server.answers['/monnaie/status'] = { ...readyStatus, ...status }
    await monnaie.refresh()
    return isOffered(shop)
  }
  server.answers['/monnaie/status'] = { ...readyStatus, key: { ...activeKey, status: 'pending' } }
  await monnaie.activate()
  // 32 random bytes make 43 characters of base64url without padding.
  expect(server.bodies('/monnaie/keys')).toEqual([{ secret: expect.stringMatching(/^[\w-]{43}$/) }])
  const { headers } = server.received[0]!
  expect(headers).toMatchObject({ 'x-account-key': 'lac', 'x-api-key': 'key64', 'x-device-id': 'device-1' })
  expect(headers).not.toHaveProperty('x-device-name')
  // Undefined and not false: the row is inserted when the till can first sign, and from then on
  // only switched on and off.
  expect(isOffered(shop)).toBeUndefined()

  expect(await hear({})).toBe(true)
  expect(await hear({ suspended: true })).toBe(false)
  expect(await hear({})).toBe(true)
  settings.setVoucherModuleEnabled(false)
  expect(isOffered(shop)).toBe(false)
  // Saving a status updates the payment method too, and an active key must not bring it back while
  // the module is off.
  await shop.service.refreshStatus()
  expect(isOffered(shop)).toBe(false)
  // With the server gone, the method can return only by way of the stored status and the secret on
  // the device.
  await server.stop()
  settings.setVoucherModuleEnabled(true)
  await monnaie.refresh(true)
  expect(isOffered(shop)).toBe(true)
})

const unreachable = { message: 'Portail injoignable : la caisse continue avec le dernier état connu.' }

// The first two fail while the reply is being read, before anything is saved, and are shown like a
// lost connection. A refusal shows the service's own message, or the bare status where it has
// none.
test.each<[string, unknown, object]>([
  ['a page of somebody else', '<html>Bienvenue sur le Wi-Fi</html>', unreachable],
  ['what can’t be meant', { enabled: true, key: 'active' }, unreachable],
  ['a refusal', new Reply(403, { error: { message: 'Compte fermé', code: 'closed' } }), { message: 'Compte fermé' }],
  ['a refusal in short', new Reply(422, { error: 'bad', message: 'Non' }), { message: 'Non', code: 'bad' }],
  ['a fault', 500, { message: 'Le portail a répondu 500' }],
])('%s in place of the status leaves the till as it was', async (_, answer, error) => {
  const shop = await readyPortal()
  const before = shop.monnaie.state().config
  shop.server.answers['/monnaie/status'] = answer
  await shop.monnaie.refresh()
  expect(shop.monnaie.state()).toMatchObject({ config: before, error, busy: false })
  expect(isOffered(shop)).toBe(true)
  await shop.server.stop()
  // This refresh fails as well, but a quiet one leaves no message and clears the earlier one.
  await shop.monnaie.refresh(true)
  expect(shop.monnaie.state()).toMatchObject({ config: before, error: undefined })
})

test('a key that the service has from this device is registered; one of another has to be forgotten', async () => {
  const shop = await testPortal()
  // The fingerprint is worked out from the secret just sent, as the till does it, so this 409
  // means that an earlier registration got through.
  shop.server.answers['/monnaie/keys'] = ({ body }: { body: { secret: string } }) =>
    new Reply(409, { key: { fingerprint: deviceKeyFingerprint('olvkey|', body.secret) } })
  await shop.monnaie.activate()
  expect(shop.monnaie.state()).toMatchObject({ error: undefined, secretPresent: true, config: { keyId: 7 } })

  // Now the service holds some other key. The till keeps its secret all the same, because only one
  // made during the failing call is deleted.
  shop.server.answers['/monnaie/keys'] = new Reply(409, { key: { fingerprint: 'BBBB-1111' } })
  await shop.monnaie.activate()
  // Neither a failed nor a successful refresh may clear this error. It stays until the key is
  // forgotten.
  for (const heard of ['<html>Bienvenue sur le Wi-Fi</html>', readyStatus]) {
    shop.server.answers['/monnaie/status'] = heard
    await shop.monnaie.refresh(true)
    expect(shop.monnaie.state()).toMatchObject({ error: { code: 'key_exists' }, secretPresent: true })
  }
  expect(shop.monnaie.state()).not.toHaveProperty('config.accountKey')
  await shop.monnaie.forgetKey()
  expect(shop.monnaie.state()).toMatchObject({ error: undefined, secretPresent: false, config: undefined })
  expect(isOffered(shop)).toBe(false)

  // The service still answers with the other key, so the secret made here is deleted again. An
  // active status alone then gives no signer, and the method stays off.
  await shop.monnaie.activate()
  await shop.service.refreshStatus()
  expect(isOffered(shop)).toBe(false)
})

test('a secret that an older till kept in clear is used, and lies nowhere in clear from then on', async () => {
  const shop = await testPortal()
  // It has the 43-character form by which a clear copy is recognised. In any other form it would
  // not be sealed.
  const secret = 'Zm9yIHRlc3RzIG9ubHk-_Zm9yIHRlc3RzIG9ubHk-_A'
  shop.preferences.set('olvex_monnaie_secret.lac', secret)
  await shop.monnaie.activate()
  expect(shop.server.bodies('/monnaie/keys')).toEqual([{ secret }])
  expect(shop.service.signer()?.key).toEqual(Buffer.from(secret, 'base64url'))
  // Closed first, so that the files are searched as they stay on disk. The whole folder is read,
  // since a copy could linger beside the preferences.
  shop.preferences.close()
  for (const file of readdirSync(shop.folder))
    expect(readFileSync(join(shop.folder, file)).includes(secret)).toBe(false)
})

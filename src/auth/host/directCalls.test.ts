/*
 * Starts a real host on a test folder and calls it from test pages, to check which calls go
 * through for nobody, a cashier, a manager's approval or the owner. A second database connection
 * sets up accounts and changes rows while the host runs, which shows that rights are read afresh.
 * The tests share the host and its accounts, so one that switches an account off or changes its
 * role puts it back, and approvals use different keys from test to test.
 */
import { eq } from 'drizzle-orm'
import { afterAll, beforeAll, expect, test } from 'vitest'
import type { CallRule } from '../../app/host/CallRule'
import { callRules } from '../../app/host/callRules'
import { readConfig } from '../../app/host/config'
import { type Host, startHost } from '../../app/host/startHost'
import { startOfDay } from '../../common/days'
import { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { ApprovalsTable } from '../../data/db/ownTables'
import { ActivityLogsTable, RolesTable, UsersTable } from '../../data/db/tables'
import { testFolder } from '../../data/testFolder'
import { testPage } from '../../link/host/testPage'
import { addTestUser } from './addTestUser'

const folder = testFolder(afterAll)
/**
 * Port 0 lets the system pick a free one, so the address is read from the host once it has
 * started.
 */
const config = readConfig({ KORVALO_DATA: folder, KORVALO_PORT: '0' })
const managerPin = '250611'
const db = new AppDatabase(config.documents, config)
const pages: Awaited<ReturnType<typeof testPage>>[] = []
let host: Host
let cashier: number
let otherCashier: number
let manager: number

beforeAll(async () => {
  host = await startHost(config, () => (_, response) => response.end())
  const roleId = (slug: string) => db.select().from(RolesTable).where(eq(RolesTable.slug, slug)).get()!.id
  const addUser = (name: string, role: string, pin: string) =>
    addTestUser(db, { name, roleId: roleId(role), pinCode: digestOf(pin) })
  cashier = addUser('awa', 'vendeur', '130542')
  otherCashier = addUser('aya', 'vendeur', '130543')
  manager = addUser('serge', 'admin', managerPin)
})
afterAll(async () => {
  for (const page of pages) page.close()
  await host.close()
  db.close()
})

async function openPages() {
  const page = await testPage(host.address)
  pages.push(page)
  return page
}

const openPage = async () => (await openPages()).call

async function openCashiersPage() {
  const page = await openPages()
  await page.call('auth.loginWithPin', cashier, '130542')
  return page
}

/**
 * Resolves to the manager, or to undefined when the PIN is wrong, so a failed approval has to be
 * checked by its value.
 */
const authorise = (call: Awaited<ReturnType<typeof openPage>>, key: string, pin = managerPin) =>
  call('permissionOverrides.authorise', pin, 'settings.manage', 'Changer le préfixe', { key })
/**
 * A tuple, so that it can be spread into a call as the method's name and its argument.
 */
const changeSetting = ['settings.setReceiptPrefix', 'VTE'] as const
const refusal = 'Il faut le droit « Modifier les paramètres » pour cette action.'

test('a page where nobody has signed in reaches the sign-in and nothing else', async () => {
  const call = await openPage()
  const rules = Object.entries(callRules).flatMap(([service, methods]) =>
    Object.entries<CallRule>(methods).map(([method, rule]) => [`${service}.${method}`, rule] as const),
  )
  for (const [name, rule] of rules) {
    // A rule is either 'anybody' itself or an object that says so under waits; Object() lets that
    // field be read whatever kind of value the rule is.
    if (rule === 'anybody' || Object(rule).waits === 'anybody') continue
    // No arguments are passed, so the sign-in has to be checked before the arguments are, or
    // another error would come first.
    await expect(call(name), name).rejects.toThrow('Connectez-vous pour continuer.')
  }
  expect(await call('auth.signedIn')).toBeUndefined()
  // Plain objects inherit a constructor, so looking names up without care would find one here.
  await expect(call('auth.constructor')).rejects.toThrow('No such call')
  await expect(call('constructor.name')).rejects.toThrow('No such call')
})

test('an account that is switched off is signed out where it was in use', async () => {
  const [{ call }, ownersPage] = [await openCashiersPage(), await openPage()]
  await ownersPage('auth.loginWithPin', 1, config.ownerPin)
  await ownersPage('users.setUserActive', cashier, false)
  await expect(call('categories.productCount', 1)).rejects.toThrow('Connectez-vous pour continuer.')
  // Later tests sign in as the same cashier.
  await ownersPage('users.setUserActive', cashier, true)
})

test('a cashier changes neither settings nor rights', async () => {
  const { call } = await openCashiersPage()
  await expect(call(...changeSetting)).rejects.toThrow(refusal)
  await expect(call('rolePermissions.setRolePermission', 'vendeur', 'settings.manage', true)).rejects.toThrow(
    'Il faut le droit « Gérer les utilisateurs »',
  )
})

test("a manager's approval is good for one user, one right and what is recorded under one key", async () => {
  const { call, callWithKey } = await openCashiersPage()
  expect(await authorise(call, 'prefix', '000000')).toBeUndefined()
  await expect(callWithKey('prefix', ...changeSetting)).rejects.toThrow(refusal)

  expect(await authorise(call, 'prefix')).toEqual({ id: manager, name: 'serge' })
  // A call without a key has nothing to look an approval up by, so the one just given doesn't
  // help.
  await expect(call(...changeSetting)).rejects.toThrow(refusal)
  await expect(callWithKey('other', ...changeSetting)).rejects.toThrow(refusal)
  // Same user and key, but another right: an approval is found only when the three match.
  await expect(callWithKey('prefix', 'rolePermissions.loadRolePermissions')).rejects.toThrow('Il faut le droit')
  const other = await openPages()
  await other.call('auth.loginWithPin', otherCashier, '130543')
  await expect(other.callWithKey('prefix', ...changeSetting)).rejects.toThrow(refusal)

  // A call that fails on its argument records nothing, so the approval must still be there for the
  // next line.
  await expect(callWithKey('prefix', 'settings.setReceiptPrefix', {})).rejects.toThrow()
  await callWithKey('prefix', ...changeSetting)
  await callWithKey('prefix', ...changeSetting)
  // Repeating the same call under its key passes, but the approval went with the first recording:
  // another setting under that key is refused, though it needs the same right.
  await expect(callWithKey('prefix', 'settings.setLowStockThreshold', 5)).rejects.toThrow(refusal)
})

test('an approval ends with its month, and with the account or the right of whoever gave it', async () => {
  const { call, callWithKey } = await openCashiersPage()
  const roleOf = (id: number) => db.select().from(UsersTable).where(eq(UsersTable.id, id)).get()!.roleId!
  const roleId = roleOf(manager)
  const asManager = eq(UsersTable.id, manager)
  // One for each way an approval lapses: the account is off, its role lacks the right, or more
  // than 30 days have passed. Going back 31 days to midnight stays beyond that limit at whatever
  // hour the test runs.
  const changes = [
    () => db.update(UsersTable, { isActive: false }, asManager),
    () => db.update(UsersTable, { roleId: roleOf(cashier) }, asManager),
    () => db.update(ApprovalsTable, { createdAt: startOfDay(new Date(), -31) }, eq(ApprovalsTable.key, 'later')),
  ]
  for (const change of changes) {
    // Approving again under the same key renews the date, so an earlier round leaves nothing
    // behind.
    await authorise(call, 'later')
    change()
    await expect(callWithKey('later', ...changeSetting)).rejects.toThrow(refusal)
    db.update(UsersTable, { isActive: true, roleId }, asManager)
  }
  // With the manager restored the same steps succeed, so the refusals above came from the changes.
  await authorise(call, 'later')
  await callWithKey('later', ...changeSetting)
})

test('nobody is approved to manage accounts', async () => {
  const { call } = await openCashiersPage()
  // The PIN is right and its owner may manage accounts, so what is refused is asking for this
  // right at all.
  const asked = call('permissionOverrides.authorise', config.ownerPin, 'users.manage', 'Crédit', { key: 'a' })
  await expect(asked).rejects.toThrow('Il faut le droit')
})

test('after a wrong PIN the next one waits, on whatever page, and nothing else does', async () => {
  const [one, other] = [await openPage(), await openPage()]
  const start = performance.now()
  // Left running on purpose: the list below must answer while these wait. Together they must take
  // over 950 ms, which shows that the two pages share one queue.
  const wrong = Promise.allSettled([one, other, one].map(call => call('auth.loginWithPin', cashier, '000000')))
  await one('auth.listPinLoginUsers')
  expect(performance.now() - start).toBeLessThan(400)
  await wrong
  expect(performance.now() - start).toBeGreaterThan(950)
})

test('every approval stands in the journal with who asked and who agreed', async () => {
  const { call } = await openCashiersPage()
  await authorise(call, 'journal')
  const rows = db.select().from(ActivityLogsTable).where(eq(ActivityLogsTable.action, 'permission_override')).all()
  expect(rows.at(-1)).toMatchObject({
    activityUserId: cashier,
    model: 'permissions',
    newValues: `{"permission":"settings.manage","action":"Changer le préfixe","authorizedBy":${manager},"requestedBy":${cashier}}`,
  })
})

test('no digest of a password or PIN leaves the host', async () => {
  const call = await openPage()
  const answers = [
    await call('auth.listPinLoginUsers'),
    await call('auth.loginWithPin', manager, managerPin),
    await call('auth.signedIn'),
    await call('rolePermissions.listSaleCancellers'),
  ]
  // Searching the answers as one JSON string also catches nested fields: the pattern looks for the
  // field names and for 64 hexadecimal digits in a row.
  expect(JSON.stringify(answers)).not.toMatch(/[0-9a-f]{64}|password|pinCode|•/)
})

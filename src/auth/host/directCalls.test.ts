import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { eq } from 'drizzle-orm'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { readConfig } from '../../app/host/config'
import { createServices, openCalls } from '../../app/host/services'
import { type Host, startHost } from '../../app/host/startHost'
import { testFolder } from '../../app/host/testFolder'
import { testPage } from '../../app/host/testPage'
import { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { ActivityLogsTable, RolesTable } from '../../data/db/tables'
import { addTestUser } from './addTestUser'

const folder = testFolder(afterAll)
const config = readConfig({ KORVALO_DATA: folder, KORVALO_PORT: '0' })
const managerPin = '250611'
const db = new AppDatabase(config.documents, config)
const pages: Awaited<ReturnType<typeof testPage>>[] = []
let host: Host
let cashier: number
let manager: number

beforeAll(async () => {
  host = await startHost(config, () => (_, response) => response.end())
  const roleId = (slug: string) => db.select().from(RolesTable).where(eq(RolesTable.slug, slug)).get()!.id
  const addUser = (name: string, role: string, pin: string) =>
    addTestUser(db, { name, roleId: roleId(role), pinCode: digestOf(pin) })
  cashier = addUser('awa', 'vendeur', '130542')
  manager = addUser('serge', 'admin', managerPin)
})
afterAll(async () => {
  for (const page of pages) page.close()
  await host.close()
  db.close()
})

async function openPage() {
  const page = await testPage(host.address)
  pages.push(page)
  return page.call
}

async function openCashiersPage() {
  const call = await openPage()
  await call('auth.loginWithPin', cashier, '130542')
  return call
}

const authorise = (call: Awaited<ReturnType<typeof openPage>>, pin = managerPin) =>
  call('permissionOverrides.authorise', pin, 'settings.manage', 'Changer le préfixe')
const changeSetting = ['settings.setReceiptPrefix', 'VTE'] as const
const refusal = 'Il faut le droit « Modifier les paramètres » pour cette action.'

test('a page where nobody has signed in reaches the sign-in and nothing else', async () => {
  const call = await openPage()
  const services = createServices({ db, preferences: {} as never, config })
  for (const [service, instance] of Object.entries(services)) {
    for (const method of Object.getOwnPropertyNames(Object.getPrototypeOf(instance))) {
      const name = `${service}.${method}`
      if (method === 'constructor' || openCalls.has(name)) continue
      await expect(call(name), name).rejects.toThrow('Connectez-vous pour continuer.')
    }
  }
  expect(await call('auth.signedIn')).toBeUndefined()
})

test('an account that is switched off is signed out where it was in use', async () => {
  const [call, ownersPage] = [await openCashiersPage(), await openPage()]
  await ownersPage('auth.loginWithPin', 1, config.ownerPin)
  await ownersPage('users.setUserActive', cashier, false)
  await expect(call('categories.productCount', 1)).rejects.toThrow('Connectez-vous pour continuer.')
  await ownersPage('users.setUserActive', cashier, true)
})

test('a cashier changes neither settings nor rights', async () => {
  const call = await openCashiersPage()
  await expect(call(...changeSetting)).rejects.toThrow(refusal)
  await expect(call('rolePermissions.setRolePermission', 'vendeur', 'settings.manage', true)).rejects.toThrow(
    'Il faut le droit « Gérer les utilisateurs »',
  )
})

test("a manager's approval serves one call, on this page, for this right", async () => {
  const [call, otherPage] = [await openCashiersPage(), await openCashiersPage()]
  expect(await authorise(call, '000000')).toBeUndefined()
  await expect(call(...changeSetting)).rejects.toThrow(refusal)

  expect(await authorise(call)).toEqual({ id: manager, name: 'serge' })
  await expect(otherPage(...changeSetting)).rejects.toThrow(refusal)
  await expect(call('rolePermissions.loadRolePermissions')).rejects.toThrow('Il faut le droit')
  await call(...changeSetting)
  await expect(call(...changeSetting)).rejects.toThrow(refusal)
})

test('a call that fails leaves the approval for the next try', async () => {
  const call = await openCashiersPage()
  await authorise(call)
  await expect(call('settings.setReceiptPrefix', {})).rejects.toThrow()
  await call(...changeSetting)
  await expect(call(...changeSetting)).rejects.toThrow(refusal)
})

test('an approval ends with the sign-in, and after a quarter of an hour', async () => {
  const call = await openCashiersPage()
  await authorise(call)
  await call('auth.logout')
  await call('auth.loginWithPin', cashier, '130542')
  await expect(call(...changeSetting)).rejects.toThrow(refusal)

  await authorise(call)
  const later = performance.now() + 16 * 60_000
  vi.spyOn(performance, 'now').mockReturnValue(later)
  await expect(call(...changeSetting)).rejects.toThrow(refusal)
  vi.restoreAllMocks()
})

test('every approval stands in the journal with who asked and who agreed', async () => {
  const call = await openCashiersPage()
  await authorise(call)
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
  expect(JSON.stringify(answers)).not.toMatch(/[0-9a-f]{64}|password|pinCode|•/)
})

test('a page cannot call what a service keeps to itself', () => {
  const sources = readdirSync('src', { recursive: true, encoding: 'utf8' })
    .filter(file => /host\/\w+\.ts$/.test(file))
    .map(file => readFileSync(join('src', file), 'utf8'))
  const services = createServices({ db, preferences: {} as never, config })
  const reachable = Object.values(services).flatMap(service => {
    const source = sources.find(text => text.includes(`export class ${service.constructor.name} `)) ?? ''
    return [...source.matchAll(/^ {2}(?:private|protected) (?:async )?(\w+)[(<]/gm)].map(
      ([, method]) => `${service.constructor.name}.${method}`,
    )
  })
  // TypeScript's `private` is gone when the program runs: only `#name` stays private.
  expect(reachable).toEqual([])
})

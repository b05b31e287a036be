/*
 * Changes the rights of roles in a fresh shop and looks at the effect in three places: the map of
 * grants, what demandRight lets a user do, and the journal. Users are added per test with the role
 * it needs, and calls that depend on who is asking run through actingAs.
 */
import { eq } from 'drizzle-orm'
import { beforeEach, expect, test } from 'vitest'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { Secret } from '../../data/db/Secret'
import { syncPermissionCatalogue } from '../../data/db/schema/syncPermissionCatalogue'
import { ActivityLogsTable, PermissionsTable, RolePermissionsTable } from '../../data/db/tables'
import { testDatabase } from '../../data/db/testDatabase'
import { actingAs } from './actingAs'
import { addTestUser } from './addTestUser'
import { demandRight } from './demandRight'
import { RolePermissionService } from './RolePermissionService'
import { UsersRepository } from './UsersRepository'

/**
 * The first is the id of a user, the other two are ids of roles. The cashier's role has the slug
 * "vendeur" and the name "Caissier".
 */
const [owner, admin, cashier] = [1, 2, 4]
let db: AppDatabase
let grants: RolePermissionService

beforeEach(() => {
  db = testDatabase()
  grants = new RolePermissionService(db, new UsersRepository(db))
})

/**
 * The name itself serves as the stored PIN, which keeps PINs distinct; no test here types one. The
 * values come last so that a test can override it, even with null.
 */
const addUser = (name: string, roleId: number, values = {}) =>
  addTestUser(db, { name, roleId, pinCode: new Secret(name), ...values })

test('a new shop grants each role its defaults', () => {
  const granted = actingAs(owner, () => grants.loadRolePermissions())
  // The titulaire's role is missing from the map because its rights don't come from granted rows.
  expect(Object.fromEntries([...granted].map(([role, keys]) => [role, keys.length]))).toEqual({
    admin: 29,
    comptable: 6,
    vendeur: 3,
    preparateur: 6,
  })
})

test('a role that has lost its last right has none', () => {
  const awa = addUser('awa', cashier)
  // Must pass before the rights are withdrawn, so that the refusal at the end can only come from
  // their loss.
  actingAs(awa, () => demandRight('customers.manage'))
  actingAs(owner, () => {
    // These are all three defaults of the role. With the last one gone the role drops out of the
    // map altogether instead of keeping an empty list.
    for (const key of ['customers.manage', 'credits.collect', 'repairs.manage'] as const) {
      grants.setRolePermission('vendeur', key, false)
    }
    expect(grants.loadRolePermissions().has('vendeur')).toBe(false)
  })
  expect(() => actingAs(awa, () => demandRight('customers.manage'))).toThrow('Il faut le droit « Gérer les clients »')
})

test('a permission that is new to the file gets its defaults, the others keep what the owner chose', () => {
  // One default is withdrawn by the owner, then another permission is removed along with its
  // grants, as if the catalogue had never had it. After the sync customers.manage is back with its
  // default grant, while credits.collect stays withdrawn.
  actingAs(owner, () => grants.setRolePermission('vendeur', 'credits.collect', false))
  const added = db.select().from(PermissionsTable).where(eq(PermissionsTable.slug, 'customers.manage')).get()!
  // The grants go before the permission they refer to.
  db.delete(RolePermissionsTable, eq(RolePermissionsTable.permissionId, added.id))
  db.delete(PermissionsTable, eq(PermissionsTable.id, added.id))
  syncPermissionCatalogue(db)
  const granted = actingAs(owner, () => grants.loadRolePermissions())
  expect(granted.get('vendeur')?.sort()).toEqual(['customers.manage', 'repairs.manage'])
})

test('a change of rights stands in the journal, once; the titulaire keeps theirs', () => {
  actingAs(owner, () => {
    grants.setRolePermission('super-admin', 'sales.cancel', false)
    // Cashiers don't have this right at first, so false removes nothing, the first true adds it
    // and the second finds it there. One change, one line; the call for the titulaire's role above
    // leaves none.
    for (const granted of [false, true, true]) grants.setRolePermission('vendeur', 'sales.cancel', granted)
  })
  const [row, ...others] = db.select().from(ActivityLogsTable).all()
  expect(others).toEqual([])
  expect(row).toMatchObject({
    action: 'permission_changed',
    activityUserId: owner,
    model: 'permissions',
    newValues: '{"role":"Caissier","permission":"Annuler une vente","granted":true}',
  })
})

test('nobody takes the management of rights from their own role', () => {
  actingAs(owner, () => grants.setRolePermission('admin', 'users.manage', true))
  const serge = addUser('serge', admin)
  // Serge may take another right from his own role, which shows that the refusal concerns
  // users.manage alone.
  actingAs(serge, () => {
    grants.setRolePermission('admin', 'stock.adjust', false)
    expect(() => grants.setRolePermission('admin', 'users.manage', false)).toThrow('à votre propre rôle')
  })
})

test('a cancellation can be authorised by whoever has the right, a PIN and an active account', () => {
  // Only Serge meets every condition; the others each miss one: the right, an active account, an
  // account not deleted, or a PIN. The titulaire was there from the start.
  addUser('Serge', admin)
  addUser('Awa', cashier)
  addUser('Jean', admin, { isActive: false })
  addUser('Paul', admin, { deletedAt: new Date() })
  addUser('Rose', admin, { pinCode: null })
  expect(grants.listSaleCancellers().map(({ name }) => name)).toEqual(['Pharmacien titulaire', 'Serge'])
})

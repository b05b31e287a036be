/*
 * Makes the journal fail and checks that changes to accounts and rights are then undone, by
 * comparing what the services list before and after.
 */
import { sql } from 'drizzle-orm'
import { expect, test } from 'vitest'
import { testDatabase } from '../../data/db/testDatabase'
import { actingAs } from './actingAs'
import { RolePermissionService } from './RolePermissionService'
import { UserManagementService } from './UserManagementService'
import { UsersRepository } from './UsersRepository'

const owner = 1

test('what the journal cannot tell does not happen', () => {
  const db = testDatabase()
  const repository = new UsersRepository(db)
  const users = new UserManagementService(db, repository)
  const rights = new RolePermissionService(db, repository)
  // The undoing rests on this transaction: ABORT in the trigger takes back only the journal's own
  // insert, not the row written before it.
  const call = (work: () => void) => () => db.transaction(work)
  const state = () => [users.listUsersWithRoles(), rights.loadRolePermissions()]
  db.run(sql`CREATE TRIGGER full BEFORE INSERT ON activity_logs BEGIN SELECT RAISE(ABORT, 'disk full'); END`)

  actingAs(owner, () => {
    const before = state()
    const account = { name: 'Awa', email: 'awa@korvalo.test', roleId: 4, isActive: true, password: 'mangue', pin: '' }
    expect(call(() => users.createUser(account))).toThrow('disk full')
    // Role 1 is the one the owner has, so the rule against changing one's own role doesn't refuse
    // first. The e-mail is free again only if the creation above was undone.
    expect(call(() => users.updateUser(owner, { ...account, roleId: 1 }))).toThrow('disk full')
    expect(call(() => rights.setRolePermission('vendeur', 'pos.discount', true))).toThrow('disk full')
    expect(call(() => rights.setRolePermission('vendeur', 'customers.manage', false))).toThrow('disk full')
    expect(state()).toEqual(before)
  })
})

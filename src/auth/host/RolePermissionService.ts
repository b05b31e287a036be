/*
 * Reads and changes which rights a role has, one row in RolePermissionsTable for each grant. A
 * change is written to the journal only if it altered a row, and the titulaire's role never gets
 * that far. To find who may cancel sales, users are asked for their effective rights through
 * permissionSetOf, not through the grants listed here.
 */
import { and, eq } from 'drizzle-orm'
import { AppPermission } from '../../common/AppPermission'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PermissionsTable, RolePermissionsTable, RolesTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { currentUser, currentUserId, permissionSetOf } from './demandRight'
import { logActivity } from './logActivity'
import type { UsersRepository } from './UsersRepository'

export class RolePermissionService {
  constructor(
    private readonly db: AppDatabase,
    private readonly users: UsersRepository,
  ) {}

  /** The rights granted to each role, by role slug. A role without any isn't in it. */
  loadRolePermissions(): Map<string, string[]> {
    // Inner joins start from the grants, so a role that has none yields no row and no key in the
    // map.
    const rows = this.db
      .select({ role: RolesTable.slug, permission: PermissionsTable.slug })
      .from(RolePermissionsTable)
      .innerJoin(RolesTable, eq(RolesTable.id, RolePermissionsTable.roleId))
      .innerJoin(PermissionsTable, eq(PermissionsTable.id, RolePermissionsTable.permissionId))
      .all()
    const grants = new Map<string, string[]>()
    for (const { role, permission } of rows) grants.set(role, [...(grants.get(role) ?? []), permission])
    return grants
  }

  /** The titulaire's role is left alone: it holds every right. */
  setRolePermission(roleSlug: string, permission: AppPermission, granted: boolean): void {
    if (roleSlug === 'super-admin') return
    const role = this.db.select().from(RolesTable).where(eq(RolesTable.slug, roleSlug)).get()
    const right = this.db.select().from(PermissionsTable).where(eq(PermissionsTable.slug, permission)).get()
    // An unknown role or permission is passed over in silence, with nothing written.
    if (!role || !right) return
    // Somebody who took this right from their own role could no longer give it back. Granting it,
    // or taking it from another role, goes through.
    if (permission === 'users.manage' && !granted && role.id === currentUser().roleId) {
      throw new Refused('Vous ne pouvez pas retirer ce droit à votre propre rôle')
    }
    const { roleId, permissionId } = RolePermissionsTable
    // Both branches tell whether a row was really added or removed. Granting what is already
    // granted gives false and ends at the next line, without a journal entry.
    const isChanged = granted
      ? this.db.insertIgnore(RolePermissionsTable, { roleId: role.id, permissionId: right.id })
      : this.db.delete(RolePermissionsTable, and(eq(roleId, role.id), eq(permissionId, right.id))) > 0
    if (!isChanged) return
    // The role's name and the label of the right are stored, not their slugs, because the journal
    // shows these values as they are.
    logActivity(this.db, {
      action: 'permission_changed',
      userId: currentUserId(),
      model: 'permissions',
      newValues: { role: role.name, permission: AppPermission[permission].label, granted },
    })
  }

  /** Those who can authorise the cancellation of a sale with their PIN. */
  listSaleCancellers(): { id: number; name: string }[] {
    // Goes by each user's effective rights, so a titulaire is listed even though no grant is
    // stored for that role.
    return this.users
      .listActiveUsersWithRoles()
      .filter(({ user }) => permissionSetOf(user.id).allows('sales.cancel'))
      .map(({ user }) => ({ id: user.id, name: user.name }))
  }
}

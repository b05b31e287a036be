/*
 * Compares the permissions defined in the code with those in the database and inserts the missing
 * ones by slug. A known slug is skipped with its grants, so one that the shop has withdrawn isn't
 * given back.
 */
import { AppPermission, appPermissions } from '../../../common/AppPermission'
import type { AppDatabaseBase } from '../AppDatabaseBase'
import { PermissionsTable, RolePermissionsTable, RolesTable } from '../tables'

/** Adds the permissions that this database doesn't know yet, granted to their default roles. Later changes of grants stay. */
export function syncPermissionCatalogue(db: AppDatabaseBase): void {
  // Permission and grants belong together: a permission saved without its grants would count as
  // known next time and never get them.
  db.transaction(() => {
    const known = new Set(
      db
        .select({ key: PermissionsTable.slug })
        .from(PermissionsTable)
        .all()
        .map(({ key }) => key),
    )
    const roleIds = new Map(
      db
        .select()
        .from(RolesTable)
        .all()
        .map(({ slug, id }) => [slug, id]),
    )
    for (const key of appPermissions) {
      if (known.has(key)) continue
      const { label, description, group, defaultRoles } = AppPermission[key]
      const permissionId = db.insert(PermissionsTable, { name: label, slug: key, module: group, description })
      for (const role of defaultRoles) {
        const roleId = roleIds.get(role)
        // A default role that this database lacks is passed over.
        if (roleId) db.insertIgnore(RolePermissionsTable, { roleId, permissionId })
      }
    }
  })
}

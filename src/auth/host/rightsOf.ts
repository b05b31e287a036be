/*
 * Reads in one query what a user may do: a super-admin gets a set flagged as such, anyone else the
 * slugs granted to their role.
 */
import { eq, sql } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PermissionsTable, RolePermissionsTable, RolesTable, UsersTable } from '../../data/db/tables'
import { PermissionSet } from '../PermissionSet'

/** No grant, no right. */
export function rightsOf(db: AppDatabase, userId: number): PermissionSet {
  // The left joins keep a row, with a null permission, for a role without grants. Without a role
  // row the slug comparison is null, so coalesce falls back on roleId = 1.
  const rows = db.all<{ isTitulaire: number; permission: string | null }>(sql`
    select coalesce(${RolesTable.slug} = 'super-admin', ${UsersTable.roleId} = 1) as isTitulaire,
      ${PermissionsTable.slug} as permission
    from ${UsersTable}
    left join ${RolesTable} on ${eq(RolesTable.id, UsersTable.roleId)}
    left join ${RolePermissionsTable} on ${eq(RolePermissionsTable.roleId, UsersTable.roleId)}
    left join ${PermissionsTable} on ${eq(PermissionsTable.id, RolePermissionsTable.permissionId)}
    where ${eq(UsersTable.id, userId)}`)
  if (rows[0]?.isTitulaire) return new PermissionSet(true)
  // An unknown id gives no rows and so an empty set; a null permission becomes [] and flatMap
  // drops it.
  return new PermissionSet(false, new Set(rows.flatMap(({ permission }) => permission ?? [])))
}

import { eq, sql } from 'drizzle-orm'
import { callingPage } from '../../app/host/pages'
import { Refused } from '../../app/Refused'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { PermissionsTable, RolePermissionsTable, RolesTable, UsersTable } from '../../data/db/tables'
import { AppPermission } from '../AppPermission'
import { PermissionSet } from '../PermissionSet'
import { takeApproval } from './approvals'
import { type UserProfile, userProfile } from './userProfile'

let db: AppDatabase

/** The host has one database: what a caller may do is read from it at every call, as it stands. */
export function readRightsFrom(database: AppDatabase): void {
  db = database
}

/**
 * Refuses the call unless the signed-in user holds the right or a manager has just approved it.
 * Gives the id of whoever answers for it: the user, or the manager.
 */
export function demandRight(permission: AppPermission): number {
  const userId = currentUserId()
  if (permissionSetOf(userId).allows(permission)) return userId
  const authoriserId = takeApproval(permission)
  if (authoriserId !== undefined) return authoriserId
  throw new Refused(`Il faut le droit « ${AppPermission[permission].label} » pour cette action.`)
}

/** The signed-in user of the page that calls. */
export function currentUserId(): number {
  const { userId } = callingPage()
  if (userId === undefined) throw new Error('Connectez-vous pour continuer.')
  return userId
}

export function currentUser(): UserProfile {
  const id = currentUserId()
  const user = db.select(userProfile).from(UsersTable).where(eq(UsersTable.id, id)).get()
  if (!user) throw new Error('Utilisateur non trouvé')
  return user
}

/** No grant, no right. */
export function permissionSetOf(userId: number): PermissionSet {
  const rows = db.all<{ isTitulaire: number; permission: string | null }>(sql`
    select coalesce(${RolesTable.slug} = 'super-admin', ${UsersTable.roleId} = 1) as isTitulaire,
      ${PermissionsTable.slug} as permission
    from ${UsersTable}
    left join ${RolesTable} on ${eq(RolesTable.id, UsersTable.roleId)}
    left join ${RolePermissionsTable} on ${eq(RolePermissionsTable.roleId, UsersTable.roleId)}
    left join ${PermissionsTable} on ${eq(PermissionsTable.id, RolePermissionsTable.permissionId)}
    where ${eq(UsersTable.id, userId)}`)
  if (rows[0]?.isTitulaire) return new PermissionSet(true)
  return new PermissionSet(false, new Set(rows.flatMap(({ permission }) => permission ?? [])))
}

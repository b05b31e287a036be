import { eq } from 'drizzle-orm'
import { AppPermission } from '../../common/AppPermission'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { UsersTable } from '../../data/db/tables'
import { callingPage, recordingKey } from '../../link/host/pages'
import { Refused } from '../../link/Refused'
import { signedOut } from '../../link/signedOut'
import type { PermissionSet } from '../PermissionSet'
import { type ApprovedDeed, approvedBy } from './approvals'
import { rightsOf } from './rightsOf'
import { type UserProfile, userProfile } from './userProfile'

let db: AppDatabase

/** The host has one database: what a caller may do is read from it at every call, as it stands. */
export function readRightsFrom(database: AppDatabase): void {
  db = database
}

/**
 * Refuses unless the signed-in user holds the right, or a manager has approved it for what is being recorded: the key
 * is that of the call, unless another is given. Gives the id of whoever answers for it: the user, or the manager.
 */
export function demandRight(permission: AppPermission, deed: Partial<ApprovedDeed> = {}): number {
  const authoriserId = authoriserOf(permission, deed)
  if (authoriserId === undefined) throw new Refused(missingRight(permission))
  return authoriserId
}

/** The same for whoever can still ask for a manager: none when nobody answers for it yet. */
export function authoriserOf(permission: AppPermission, deed: Partial<ApprovedDeed>): number | undefined {
  const userId = currentUserId()
  if (permissionSetOf(userId).allows(permission)) return userId
  const { key = recordingKey(), amount } = deed
  return key === undefined ? undefined : approvedBy(db, userId, permission, { key, amount })
}

export const missingRight = (permission: AppPermission) =>
  `Il faut le droit « ${AppPermission[permission].label} » pour cette action.`

/** The signed-in user of the page that calls. */
export function currentUserId(): number {
  const { userId } = callingPage()
  if (userId === undefined) throw new Refused(signedOut)
  return userId
}

export function currentUser(): UserProfile {
  const id = currentUserId()
  const user = db.select(userProfile).from(UsersTable).where(eq(UsersTable.id, id)).get()
  if (!user) throw new Error('Utilisateur non trouvé')
  return user
}

/** Purchase prices don't cross to whoever may not see them. */
export const showsCosts = () => permissionSetOf(currentUserId()).allows('products.cost')

/** Whose sales the signed-in user may read: everybody's, when there is no id. */
export function readableSeller(): number | undefined {
  const userId = currentUserId()
  return permissionSetOf(userId).allows('sales.view_all') ? undefined : userId
}

export const permissionSetOf = (userId: number): PermissionSet => rightsOf(db, userId)

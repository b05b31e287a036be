import { and, asc, eq, isNull } from 'drizzle-orm'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { UsersTable } from '../../data/db/tables'
import type { AppPermission } from '../AppPermission'
import { giveApproval } from './approvals'
import { currentUserId, permissionSetOf } from './demandRight'
import { logActivity } from './logActivity'

export interface Authoriser {
  id: number
  name: string
}

export class PermissionOverrideService {
  constructor(private readonly db: AppDatabase) {}

  /** A manager's PIN lets the calling page do once what its user may not, and the journal tells who asked and who agreed. */
  authorise(pin: string, permission: AppPermission, action: string): Authoriser | undefined {
    const authoriser = this.#findAuthoriser(pin, permission)
    if (!authoriser) return undefined
    this.#logPermissionOverride(action, authoriser.id, permission)
    giveApproval(permission, authoriser.id)
    return authoriser
  }

  #findAuthoriser(pin: string, permission: AppPermission): Authoriser | undefined {
    return this.db
      .select({ id: UsersTable.id, name: UsersTable.name })
      .from(UsersTable)
      .where(and(eq(UsersTable.isActive, true), isNull(UsersTable.deletedAt), eq(UsersTable.pinCode, digestOf(pin))))
      .orderBy(asc(UsersTable.id))
      .all()
      .find(({ id }) => permissionSetOf(id).allows(permission))
  }

  #logPermissionOverride(action: string, authorizedBy: number, permission: AppPermission): void {
    const requestedBy = currentUserId()
    logActivity(this.db, {
      action: 'permission_override',
      userId: requestedBy,
      model: 'permissions',
      newValues: { permission, action, authorizedBy, requestedBy },
    })
  }
}

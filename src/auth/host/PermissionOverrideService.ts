import { and, asc, eq, isNull } from 'drizzle-orm'
import type { AppPermission } from '../../common/AppPermission'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { digestOf } from '../../data/db/digestOf'
import { UsersTable } from '../../data/db/tables'
import { Refused } from '../../link/Refused'
import { type ApprovedDeed, giveApproval } from './approvals'
import { currentUserId, missingRight, permissionSetOf } from './demandRight'
import { logActivity } from './logActivity'
import { tryCode } from './tryCode'

export interface Authoriser {
  id: number
  name: string
}

export class PermissionOverrideService {
  constructor(private readonly db: AppDatabase) {}

  /** A manager's PIN lets the user do once what they may not, and the journal tells who asked and who agreed. */
  async authorise(
    pin: string,
    permission: AppPermission,
    action: string,
    deed: ApprovedDeed,
  ): Promise<Authoriser | undefined> {
    // Whoever manages the accounts could give themselves any right for good.
    if (permission === 'users.manage') throw new Refused(missingRight(permission))
    const authoriser = await tryCode(() => this.findAuthoriser(pin, permission))
    if (!authoriser) return undefined
    this.db.transaction(() => {
      this.logPermissionOverride(action, authoriser.id, permission)
      giveApproval(this.db, currentUserId(), permission, authoriser.id, deed)
    })
    return authoriser
  }

  /** For the cancellation of a sale, which always takes a manager's PIN and has a line of its own in the journal. */
  async authoriseCancellation(pin: string, key: string): Promise<Authoriser | undefined> {
    const authoriser = await tryCode(() => this.findAuthoriser(pin, 'sales.cancel'))
    if (authoriser) giveApproval(this.db, currentUserId(), 'sales.cancel', authoriser.id, { key })
    return authoriser
  }

  private findAuthoriser(pin: string, permission: AppPermission): Authoriser | undefined {
    return this.db
      .select({ id: UsersTable.id, name: UsersTable.name })
      .from(UsersTable)
      .where(and(eq(UsersTable.isActive, true), isNull(UsersTable.deletedAt), eq(UsersTable.pinCode, digestOf(pin))))
      .orderBy(asc(UsersTable.id))
      .all()
      .find(({ id }) => permissionSetOf(id).allows(permission))
  }

  private logPermissionOverride(action: string, authorizedBy: number, permission: AppPermission): void {
    const requestedBy = currentUserId()
    logActivity(this.db, {
      action: 'permission_override',
      userId: requestedBy,
      model: 'permissions',
      newValues: { permission, action, authorizedBy, requestedBy },
    })
  }
}

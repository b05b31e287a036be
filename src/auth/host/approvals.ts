import { and, eq, isNull, sql } from 'drizzle-orm'
import type { AppPermission } from '../../common/AppPermission'
import type { AppDatabase } from '../../data/db/AppDatabase'
import { ApprovalsTable } from '../../data/db/ownTables'
import { UsersTable } from '../../data/db/tables'
import { rightsOf } from './rightsOf'

/** What a manager's PIN is asked for: what will be recorded under this key, up to this amount. */
export interface ApprovedDeed {
  key: string
  amount?: number
}

/** In place of a manager, where the shop has agreed before: to the discount of a quote when it was written. */
export const agreedBefore = 0

/** Good for this user until the key is recorded: neither a refusal nor a restart asks the manager to come back. */
export function giveApproval(
  db: AppDatabase,
  userId: number,
  permission: AppPermission,
  authoriserId: number,
  { key, amount }: ApprovedDeed,
): void {
  const changes = { amount: amount ?? null, authoriserId, createdAt: new Date() }
  const { key: keyColumn, userId: userColumn, permission: permissionColumn } = ApprovalsTable
  db.upsert(ApprovalsTable, { key, userId, permission, ...changes }, [keyColumn, userColumn, permissionColumn], changes)
  forgetOldest(db)
}

/** The manager who approved. An approval up to an amount covers no deed that names none. */
export function approvedBy(
  db: AppDatabase,
  userId: number,
  permission: AppPermission,
  { key, amount = Number.POSITIVE_INFINITY }: ApprovedDeed,
): number | undefined {
  const table = ApprovalsTable
  const isAsked = and(eq(table.key, key), eq(table.userId, userId), eq(table.permission, permission))
  const approval = db.select().from(table).where(isAsked).get()
  if (!approval || amount > (approval.amount ?? Number.POSITIVE_INFINITY) || isOld(approval.createdAt)) return undefined
  const { authoriserId } = approval
  return authoriserId === agreedBefore || mayApprove(db, authoriserId, permission) ? authoriserId : undefined
}

const keptFor = 30 * 24 * 3600

const isOld = (givenAt: Date) => Math.abs(Date.now() - givenAt.getTime()) > keptFor * 1000

/** Whoever has left since, or has lost the right, answers for nothing any more. */
function mayApprove(db: AppDatabase, userId: number, permission: AppPermission): boolean {
  const isThere = and(eq(UsersTable.id, userId), eq(UsersTable.isActive, true), isNull(UsersTable.deletedAt))
  return db.select().from(UsersTable).where(isThere).get() !== undefined && rightsOf(db, userId).allows(permission)
}

/** What goes on under another key needs no manager a second time. */
export function copyApprovals(db: AppDatabase, fromKey: string, key: string): void {
  const approvals = db.select().from(ApprovalsTable).where(eq(ApprovalsTable.key, fromKey)).all()
  for (const approval of approvals) db.insertIgnore(ApprovalsTable, { ...approval, key })
}

/** What they were given for is recorded. */
export function dropApprovals(db: AppDatabase, key: string): void {
  db.delete(ApprovalsTable, eq(ApprovalsTable.key, key))
}

/** Carts that nobody ever paid leave theirs behind: one goes for each that comes. */
function forgetOldest(db: AppDatabase): void {
  db.run(sql`delete from ${ApprovalsTable}
    where rowid = (select min(rowid) from ${ApprovalsTable}) and abs(unixepoch() - created_at) > ${keptFor}`)
}

import { AsyncLocalStorage } from 'node:async_hooks'
import { callingPage, type Page } from '../../app/host/pages'
import type { AppPermission } from '../AppPermission'

interface Approval {
  authoriserId: number
  until: number
}
type Approvals = Map<AppPermission, Approval>

/** Long enough to take payment for what was approved, short enough not to be found by the next customer. */
const lifetime = 15 * 60_000

const given = new WeakMap<Page, Approvals>()
const usedByCall = new AsyncLocalStorage<Approvals>()

/** Lets the calling page do once what the right is for. */
export function giveApproval(permission: AppPermission, authoriserId: number): void {
  approvalsOf(callingPage()).set(permission, { authoriserId, until: performance.now() + lifetime })
}

/** The manager who approved. The approval is used up: only the rest of the same call may count on it again. */
export function takeApproval(permission: AppPermission): number | undefined {
  const used = usedByCall.getStore()
  const usedBefore = used?.get(permission)
  if (usedBefore) return usedBefore.authoriserId

  const approvals = approvalsOf(callingPage())
  const approval = approvals.get(permission)
  approvals.delete(permission)
  if (!approval || approval.until < performance.now()) return undefined
  used?.set(permission, approval)
  return approval.authoriserId
}

/** A call that fails gives its approvals back: putting a slip right needs no second visit of the manager. */
export async function withApprovals<T>(call: () => T): Promise<Awaited<T>> {
  const approvals = approvalsOf(callingPage())
  const used: Approvals = new Map()
  try {
    return await usedByCall.run(used, call)
  } catch (error) {
    for (const [permission, approval] of used) approvals.set(permission, approval)
    throw error
  }
}

/** Whoever signs in next inherits nothing. */
export function dropApprovals(page: Page): void {
  given.delete(page)
}

function approvalsOf(page: Page): Approvals {
  const approvals = given.get(page) ?? new Map()
  given.set(page, approvals)
  return approvals
}

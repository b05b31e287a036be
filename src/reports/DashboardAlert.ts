import type { PermissionSet } from '../auth/PermissionSet'
import { permissionForRoute } from '../auth/permissionForRoute'
import type { AppPermission } from '../common/AppPermission'

/** Something that somebody should see to. */
export interface DashboardAlert {
  kind: string
  level: 'danger' | 'warning' | 'info'
  title: string
  detail?: string
  /** Where it is seen to. */
  route: string
}

/** What doesn't follow from the page that an alert leads to. */
const rights: Record<string, AppPermission> = {
  credit: 'credits.collect',
  suppliers: 'purchases.manage',
  repairs_late: 'repairs.manage',
  repairs_collect: 'repairs.manage',
  register: 'reports.view',
}

/** Whoever has left their own till open is told, whatever their rights. */
export function isAlertVisible(
  { kind, route }: DashboardAlert,
  permissions: PermissionSet,
  hasOwnOldSession: boolean,
): boolean {
  if (kind === 'register' && hasOwnOldSession) return true
  const right = rights[kind] ?? permissionForRoute(route.split('?')[0]!)
  return !right || permissions.allows(right)
}

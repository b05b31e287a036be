import { hasPage } from '../../ui/navigation'
import type { PermissionSet } from '../PermissionSet'
import { permissionForRoute } from '../permissionForRoute'

/** Whether a user with these rights is offered the page. Repairs never are: their pages are reached by address alone. */
export function isRouteVisible(path: string, permissions: PermissionSet): boolean {
  if (path === '/repairs' || !hasPage(path)) return false
  const permission = permissionForRoute(path)
  return !permission || permissions.allows(permission)
}

import type { PermissionSet } from '../auth/PermissionSet'
import { permissionForRoute } from '../auth/permissionForRoute'
import { startPage } from '../auth/startPage'

interface Visitor {
  user?: object
  openSession?: object
  permissions: PermissionSet
}

/** Where a visitor is sent who may not see the page at this location, or has no business there. */
export function routeRedirect(location: string, { user, openSession, permissions }: Visitor): string | undefined {
  const isSignInPage = location === '/login' || location === '/pin-login'
  if (!user) return isSignInPage ? undefined : '/login'
  if (isSignInPage) return startPage({ openSession })
  const permission = permissionForRoute(location)
  if (permission && !permissions.allows(permission)) return '/dashboard'
}

/*
 * Finds the right that a page's path requires, or undefined if it needs none. Edit pages are
 * matched by pattern first, the rest through the table of protected paths.
 */
import type { AppPermission } from '../common/AppPermission'
import { isRouteActive } from '../common/isRouteActive'

/** The right that opens each of these pages and all below it. */
const protectedPaths = Object.entries<AppPermission>({
  '/products/create': 'products.manage',
  '/products/review': 'pharmacy.dispense_listed',
  '/inventory': 'stock.adjust',
  '/purchases': 'purchases.manage',
  '/suppliers': 'purchases.manage',
  '/repairs': 'repairs.manage',
  '/tables/manage': 'restaurant.manage',
  '/promotions': 'promotions.manage',
  '/insurance': 'insurance.manage',
  '/prescriptions': 'pharmacy.records',
  '/narcotics': 'pharmacy.narcotics',
  '/duty': 'pharmacy.duty',
  '/reports': 'reports.view',
  '/users': 'users.manage',
  '/roles': 'users.manage',
  '/activity': 'users.manage',
  '/printers': 'settings.manage',
  '/logo': 'settings.manage',
  '/backup': 'settings.manage',
  '/sync-settings': 'settings.manage',
  '/customers/create': 'customers.manage',
})

/** Any other page is open to whoever is signed in. */
export function permissionForRoute(path: string): AppPermission | undefined {
  // An id stands before `edit`, which a fixed path in the table can't express. `/products/12/edit`
  // and `/products/edit` match, `/products/12` doesn't.
  if (/^\/products\/(.*\/)?edit$/.test(path)) return 'products.manage'
  if (/^\/customers\/(.*\/)?edit$/.test(path)) return 'customers.manage'
  // The first matching entry wins, so if paths in the table ever overlap, the narrower one has to
  // stand first.
  return protectedPaths.find(([protectedPath]) => isRouteActive(path, protectedPath))?.[1]
}

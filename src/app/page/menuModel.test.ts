/*
 * Checks which menu entry and hue a location gets, and which paths a user is offered. The bare
 * import of `./routes` announces the pages, without which no path would count as existing.
 */
import { expect, test } from 'vitest'
import { PermissionSet } from '../../auth/PermissionSet'
import './routes'
import { isRouteVisible } from '../../auth/page/isRouteVisible'
import { hueForRoute, menuEntryForLocation } from './menuModel'

// Whole segments count: `/repairs/5` belongs to `/repairs`, but `/dashboard2` doesn't belong to
// `/dashboard`. Without an entry the hue is `officine`.
test.each([
  ['/products/12/edit', 'Produits', 'orange'],
  ['/cash-register/open', 'Caisse', 'indigo'],
  ['/repairs/5', 'Réparations', 'sky'],
  ['/pos', undefined, 'officine'],
  ['/dashboard2', undefined, 'officine'],
  ['/sync-settings', undefined, 'officine'],
])('the page %s belongs to %s', (location, label, hue) => {
  expect(menuEntryForLocation(location)?.label).toBe(label)
  expect(hueForRoute(location)).toBe(hue)
})

test('a destination is offered when its page exists and the user may open it', () => {
  const offered = (permissions: PermissionSet) =>
    ['/settings', '/users', '/repairs', '/nowhere'].filter(path => isRouteVisible(path, permissions))
  expect(offered(PermissionSet.empty)).toEqual(['/settings'])
  // `/nowhere` stays out under both sets, as it has no line in `routes`.
  expect(offered(new PermissionSet(true))).toEqual(['/settings', '/users'])
})

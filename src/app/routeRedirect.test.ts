/*
 * Checks the two halves of access to a page: which right a path takes, and where a visitor is sent
 * who may not stay there. Both are called directly with plain values, so neither router nor host
 * is needed.
 */
import { expect, test } from 'vitest'
import { PermissionSet } from '../auth/PermissionSet'
import { permissionForRoute } from '../auth/permissionForRoute'
import type { AppPermission } from '../common/AppPermission'
import { routeRedirect } from './routeRedirect'

// `/inventory/5` takes the right of its section but `/inventoryx` takes none, so a shared
// beginning isn't enough. `undefined` means that no right is asked for.
test.each<[string, AppPermission | undefined]>([
  ['/products', undefined],
  ['/products/labels', undefined],
  ['/products/create', 'products.manage'],
  ['/products/12/edit', 'products.manage'],
  ['/products/edit', 'products.manage'],
  ['/products/review', 'pharmacy.dispense_listed'],
  ['/inventory/5', 'stock.adjust'],
  ['/inventoryx', undefined],
  ['/suppliers/3', 'purchases.manage'],
  ['/tables', undefined],
  ['/tables/manage', 'restaurant.manage'],
  ['/customers/7/edit', 'customers.manage'],
  ['/settings', undefined],
  ['/sync-settings', 'settings.manage'],
])('the page %s takes the right %s', (path, permission) => {
  expect(permissionForRoute(path)).toBe(permission)
})

/**
 * Empty objects will do: for these cases it matters only that a user or a session is present.
 */
const user = {}
const openSession = {}
const permissions = new PermissionSet(false, new Set(['customers.manage']))
const nobody = { permissions: PermissionSet.empty }

test.each([
  ['a visitor', nobody, '/pos', '/login'],
  ['a visitor', nobody, '/pin-login', undefined],
  ['a user without an open till', { user, permissions }, '/pin-login', '/cash-register/open'],
  ['a user with an open till', { user, openSession, permissions }, '/login', '/pos'],
  ['a user without the right', { user, permissions }, '/products/12/edit', '/dashboard'],
  ['a user with the right', { user, permissions }, '/customers/7/edit', undefined],
  ['the titulaire', { user, permissions: new PermissionSet(true) }, '/users', undefined],
])('%s is sent on: %o at %s → %s', (_, visitor, location, target) => {
  // `undefined` means that the visitor stays where they are.
  expect(routeRedirect(location, visitor)).toBe(target)
})

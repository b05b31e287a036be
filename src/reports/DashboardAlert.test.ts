/*
 * Checks which right each kind of dashboard alert takes, whether it is set for the kind or follows
 * from the page it leads to.
 */
import { expect, test } from 'vitest'
import { PermissionSet } from '../auth/PermissionSet'
import { isAlertVisible } from './DashboardAlert'

test.each([
  ['stock', '/products', undefined],
  ['credit', '/credits', 'credits.collect'],
  ['suppliers', '/purchases?tab=suppliers', 'purchases.manage'],
  ['orders_late', '/purchases?tab=orders', 'purchases.manage'],
  ['reviews', '/products/review', 'pharmacy.dispense_listed'],
  ['register', '/cash-register', 'reports.view'],
])('the alert "%s" (%s) takes the right %s', (kind, route, right) => {
  const isVisible = (rights: string[], hasOldSession = false) =>
    isAlertVisible({ kind, route, level: 'info', title: '' }, new PermissionSet(false, new Set(rights)), hasOldSession)
  expect(isVisible([])).toBe(right === undefined)
  expect(isVisible([right ?? ''])).toBe(true)
  // An own till left open shows the register alert without any right, and opens no other alert.
  expect(isVisible([], true)).toBe(right === undefined || kind === 'register')
})

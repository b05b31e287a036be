/*
 * Checks how a change of session, rights or user affects the query cache, with the host replaced
 * by an object the test alters between steps.
 */
import { expect, test, vi } from 'vitest'
import { changed, queries } from '../../link/page/queries'
import { loginWithPin, logout, useAuth } from './useAuth'

/**
 * Mock factories are moved above the imports, so what they use has to be hoisted as well.
 */
const told = vi.hoisted(() => ({
  user: { id: 1 },
  permissions: { allowsAll: false, keys: ['products.cost'] },
  openSession: { id: 1 },
}))
vi.mock('../../link/page/host', () => ({
  host: { auth: { signedIn: async () => told, loginWithPin: async () => told, logout: async () => undefined } },
  onForgotten: () => undefined,
}))
vi.mock('../../link/page/openLink', () => ({ useLink: { subscribe: () => undefined } }))

test('what was read with other rights is read anew, what was read for somebody else is gone', async () => {
  const key = [['lots'], 'totals'] as const
  // Signing in comes before the cache is filled, since a new user id clears inactive queries.
  await loginWithPin(1, '')
  queries.setQueryData(key, 900)
  told.openSession = { id: 2 }
  changed([['session', undefined]])
  await vi.waitFor(() => expect(useAuth.getState().openSession?.id).toBe(2))
  // Only the till session differs, the rights are equal, so the cached 900 stays valid.
  expect(queries.getQueryState(key)?.isInvalidated).toBe(false)

  told.permissions = { allowsAll: false, keys: [] }
  changed([['rights', undefined]])
  await vi.waitFor(() => expect(queries.getQueryState(key)?.isInvalidated).toBe(true))

  // Signing out leaves the entry in place; it is the login of user 2 that removes it.
  await logout()
  told.user = { id: 2 }
  await loginWithPin(2, '')
  expect(queries.getQueryData(key)).toBeUndefined()
})

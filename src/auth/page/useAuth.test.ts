import { expect, test, vi } from 'vitest'
import { queries } from '../../link/page/host'
import { loginWithPin, logout, useAuth } from './useAuth'

const { told, page } = vi.hoisted(() => ({
  told: { user: { id: 1 }, permissions: { allowsAll: false, keys: ['products.cost'] }, openSession: { id: 1 } },
  page: { changed: (_topic: string) => {} },
}))
vi.mock('../../link/page/host', async () => ({
  host: { auth: { signedIn: async () => told, loginWithPin: async () => told, logout: async () => undefined } },
  queries: new (await import('@tanstack/react-query')).QueryClient(),
  onChanged: (listener: typeof page.changed) => {
    page.changed = listener
  },
  onForgotten: () => undefined,
  useLink: { subscribe: () => undefined },
}))

test('what was read with other rights is read anew, what was read for somebody else is gone', async () => {
  const key = [['lots'], 'totals'] as const
  await loginWithPin(1, '')
  queries.setQueryData(key, 900)
  told.openSession = { id: 2 }
  page.changed('session')
  await vi.waitFor(() => expect(useAuth.getState().openSession?.id).toBe(2))
  expect(queries.getQueryState(key)?.isInvalidated).toBe(false)

  told.permissions = { allowsAll: false, keys: [] }
  page.changed('rights')
  await vi.waitFor(() => expect(queries.getQueryState(key)?.isInvalidated).toBe(true))

  await logout()
  told.user = { id: 2 }
  await loginWithPin(2, '')
  expect(queries.getQueryData(key)).toBeUndefined()
})

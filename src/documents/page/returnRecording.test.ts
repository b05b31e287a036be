/*
 * Checks when mayRecordReturn asks for permission again, with host, user and permission request
 * replaced by mocks.
 */
import { expect, test, vi } from 'vitest'

const authorisePermission = vi.fn()
vi.mock('../../link/page/host', () => ({ startRecording: () => ({ key: crypto.randomUUID() }) }))
vi.mock('../../auth/page/useAuth', () => ({ useAuth: { getState: () => ({ user: { id: 2 } }) } }))
vi.mock('../../auth/page/authorisePermission', () => ({ authorisePermission }))

test('a manager is asked once for a return, also by a user whose own right was taken away meanwhile', async () => {
  // Imported only here because vi.mock is hoisted: with a static import, the factory would read
  // authorisePermission before it is initialised.
  const { mayRecordReturn, startNextReturn } = await import('./returnRecording')
  const [user, manager] = [2, 1]
  // Three answers serve four presses. The user's own right (2) allows the first but isn't
  // remembered, undefined refuses the second, and manager 1 allows the third and is remembered, so
  // the fourth asks nobody.
  for (const authoriser of [user, undefined, manager]) authorisePermission.mockResolvedValueOnce(authoriser)
  const answers = []
  for (let press = 0; press < 4; press++) answers.push(await mayRecordReturn())
  expect(answers).toEqual([true, false, true, true])
  expect(authorisePermission).toHaveBeenCalledTimes(3)
  startNextReturn()
  // The new key no longer matches the approval, so the mock is asked again; with no answers left
  // it gives undefined.
  expect(await mayRecordReturn(), 'a later return is not the one that was agreed to').toBe(false)
})

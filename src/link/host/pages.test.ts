/*
 * Takes one page through a reload and then a closing, on fake timers, to check how long its user
 * id is kept.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { keepPage, pageWithId } from './pages'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('a reload keeps the sign-in, a closed browser ends it', () => {
  const page = pageWithId('tab')
  page.userId = 1
  const hangUp = () => undefined
  const isSignedIn = () => pageWithId('tab').userId === 1
  let closeLink = keepPage(page, hangUp)
  vi.advanceTimersByTime(60_000)
  closeLink()
  // 20 of the 30 seconds have gone when the next link opens and ends the countdown.
  vi.advanceTimersByTime(20_000)
  closeLink = keepPage(pageWithId('tab'), hangUp)
  vi.advanceTimersByTime(60_000)
  expect(isSignedIn()).toBe(true)

  closeLink()
  vi.advanceTimersByTime(29_000)
  expect(isSignedIn()).toBe(true)
  // The thirtieth tick drops the page, so `pageWithId` makes one without a user.
  vi.advanceTimersByTime(1_000)
  expect(isSignedIn()).toBe(false)
})

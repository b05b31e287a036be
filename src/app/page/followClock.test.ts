/*
 * Runs followClock on a fake clock across midnight and over a long sleep, and counts the reads.
 */
import { expect, test, vi } from 'vitest'
import { queries } from '../../link/page/queries'
import { followClock } from './followClock'

/**
 * Hoisted because vi.mock moves above the imports, where ordinary constants wouldn't exist yet.
 */
const [readCatalogue, followPromotions] = vi.hoisted(() => [vi.fn(), vi.fn()])
vi.mock('../../catalog/page/useCatalogue', () => ({ readCatalogue }))
vi.mock('../../cart/page/useCart', () => ({ followPromotions }))

test('what follows the host is read again on a new day, and after the till has slept', () => {
  vi.useFakeTimers({ now: new Date(2027, 0, 1, 23, 57, 30) })
  const [followed, readOnce] = [[['sales'], 'days'] as const, [[], 'repairForm'] as const]
  for (const key of [followed, readOnce]) queries.setQueryData(key, 0)
  followClock()
  // To 23:59:30, still the old day; one more minute makes it 00:00:30.
  vi.advanceTimersByTime(120_000)
  expect(readCatalogue).not.toHaveBeenCalled()
  vi.advanceTimersByTime(60_000)
  expect(readCatalogue).toHaveBeenCalledOnce()
  expect(followPromotions).toHaveBeenCalledOnce()
  // The key that names 'sales' is invalidated, the one with an empty list is left alone.
  expect([followed, readOnce].map(key => queries.getQueryState(key)?.isInvalidated)).toEqual([true, false])

  vi.advanceTimersByTime(600_000)
  expect(readCatalogue).toHaveBeenCalledOnce()
  // Moves the clock without firing timers, as a sleeping till would; the next minute notices it.
  vi.setSystemTime(new Date(2027, 0, 2, 8))
  vi.advanceTimersByTime(60_000)
  expect(readCatalogue).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})

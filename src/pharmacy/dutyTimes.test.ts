/*
 * Checks when a duty is proposed to begin and end, with the clock held on a Wednesday afternoon,
 * since the answer depends on the present time.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { DutyKind } from './DutyKind'
import { dutyTimes } from './dutyTimes'

/**
 * Months count from zero, so this is February 2027; its day 31 runs over to 3 March.
 */
const at = (day: number, hour: number) => new Date(2027, 1, day, hour)
const wednesday = at(24, 15)

beforeEach(() => void vi.useFakeTimers({ now: wednesday }))
afterEach(() => void vi.useRealTimers())

test.each<[DutyKind, Date, Date]>([
  ['night', at(24, 20), at(25, 8)],
  ['sunday', at(28, 8), at(29, 8)],
  ['holiday', at(24, 8), at(25, 8)],
  ['week', at(24, 20), at(31, 20)],
])('a %s begins on %s and ends on %s', (kind, startsAt, endsAt) => {
  expect(dutyTimes(kind)).toEqual({ startsAt, endsAt })
  // Wednesday at 20:00 is what a night begins with unasked, so it gives way to the new kind.
  expect(dutyTimes(kind, { kind: 'night', startsAt: at(24, 20) })).toEqual({ startsAt, endsAt })
})

test('a Sunday is today’s until it ends', () => {
  vi.setSystemTime(at(28, 23))
  expect(dutyTimes('sunday').startsAt).toEqual(at(28, 8))
})

test('a day or an hour that was chosen stays whatever the kind', () => {
  // The first has another day, which stays while the hour becomes 8; the second another hour,
  // which moves to Sunday.
  const starts = [at(26, 20), at(24, 19)].map(startsAt => dutyTimes('sunday', { kind: 'night', startsAt }).startsAt)
  expect(starts).toEqual([at(26, 8), at(28, 19)])
})

import { daysBetween, startOfDay } from '../common/days'
import { formatTime } from '../common/format'
import type { DutyKind } from './DutyKind'

interface PlannedDuty {
  kind: DutyKind
  startsAt: Date
}

/** When a duty of this kind usually is. If it was planned as another, the day and the hour that somebody chose stay. */
export function dutyTimes(kind: DutyKind, planned?: PlannedDuty): { startsAt: Date; endsAt: Date } {
  const startsAt = usualStart(kind)
  if (planned) {
    const before = usualStart(planned.kind)
    const chosen = planned.startsAt
    if (daysBetween(before, chosen) !== 0)
      startsAt.setFullYear(chosen.getFullYear(), chosen.getMonth(), chosen.getDate())
    if (formatTime(before) !== formatTime(chosen)) startsAt.setHours(chosen.getHours(), chosen.getMinutes())
  }
  return { startsAt, endsAt: usualEnd(kind, startsAt) }
}

/** Today or, for a Sunday, on the next one. */
function usualStart(kind: DutyKind): Date {
  const today = new Date()
  const start = startOfDay(today, kind === 'sunday' ? (7 - today.getDay()) % 7 : 0)
  start.setHours(kind === 'sunday' || kind === 'holiday' ? 8 : 20)
  return start
}

/** A night ends in the morning, others at the hour at which they began. */
function usualEnd(kind: DutyKind, start: Date): Date {
  const end = new Date(start)
  end.setDate(start.getDate() + (kind === 'week' ? 7 : 1))
  if (kind === 'night') end.setHours(8, 0, 0, 0)
  return end
}

import type { DutyKind } from './DutyKind'

/** When a period of this kind usually ends: a night in the morning, others at the hour at which they began. */
export function defaultDutyEnd(kind: DutyKind, start: Date): Date {
  const end = new Date(start)
  end.setDate(start.getDate() + (kind === 'week' ? 7 : 1))
  if (kind === 'night') end.setHours(8, 0, 0, 0)
  return end
}

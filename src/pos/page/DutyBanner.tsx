/*
 * Shows a chip with the end of the current duty period, and nothing when there is none.
 */
import { Moon } from 'lucide-react'
import { daysBetween } from '../../common/days'
import { formatDateTime, formatTime } from '../../common/format'
import { useCurrentDutyPeriod } from '../../pharmacy/page/useCurrentDutyPeriod'
import { OvChip } from '../../ui/OvChip'

/** While the pharmacy is on duty, until when. */
export function DutyBanner() {
  const period = useCurrentDutyPeriod()
  if (!period) return null
  return <OvChip label={`De garde ${untilText(period.endsAt)}`} icon={Moon} tone="brand" large />
}

/**
 * The time alone is enough when no day lies between now and the end; otherwise the date is given
 * too.
 */
const untilText = (end: Date) =>
  daysBetween(new Date(), end) === 0 ? `jusqu'à ${formatTime(end)}` : `jusqu'au ${formatDateTime(end)}`

/*
 * Sums up a repair's status in one chip, where being late overrides the status's own tone with the
 * error tone and adds an alarm clock.
 */
import { AlarmClock } from 'lucide-react'
import { OvChip } from '../../ui/OvChip'
import { isRepairLate, type RepairJob, statusOf, statusText } from '../RepairJob'
import { RepairStatus } from '../RepairStatus'

export function RepairStatusChip({ job, large }: { job: RepairJob; large?: boolean }) {
  const isLate = isRepairLate(job)
  return (
    <OvChip
      label={statusText(job)}
      tone={isLate ? 'err' : RepairStatus[statusOf(job)].tone}
      icon={isLate ? AlarmClock : undefined}
      large={large}
    />
  )
}

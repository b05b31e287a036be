/*
 * Shows how far a repair has come and offers the moves open to it. The steps at the top only
 * display; the chips and the comment button hand the job to repairActions, which asks for the text
 * and records the change. The card holds no state, so a new status appears once a new job prop
 * arrives.
 */
import { MessageSquarePlus, Route } from 'lucide-react'
import { OvButton } from '../../ui/OvButton'
import { OvFilterChip } from '../../ui/OvFilterChip'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { type RepairJob, statusOf } from '../RepairJob'
import { isFinished, RepairStatus, workshopStatuses } from '../RepairStatus'
import { RepairProgressSteps } from './RepairProgressSteps'
import { changeRepairStatus, commentRepair } from './repairActions'

/** Where the device is, and where it goes next. */
export function RepairProgressCard({ job }: { job: RepairJob }) {
  const current = statusOf(job)
  // Once finished, both the comment button and the row of chips disappear, leaving the steps
  // alone.
  const isDone = isFinished(current)
  // The chip of the current status does nothing when pressed, as the comparison stops before
  // changeRepairStatus would ask for a comment.
  return (
    <OvSectionCard className="flex flex-col gap-4">
      <OvSectionHeading
        icon={Route}
        hue="sky"
        title="Suivi"
        trailing={
          !isDone && (
            <OvButton
              label="Ajouter un commentaire"
              icon={MessageSquarePlus}
              variant="ghost"
              size="small"
              action={() => commentRepair(job)}
            />
          )
        }
      />
      <RepairProgressSteps job={job} />
      {!isDone && (
        <div className="flex flex-col gap-2.5 border-t border-card pt-3.5">
          <div className="overline-label">CHANGER D'ÉTAPE</div>
          <div className="flex flex-wrap gap-2">
            {workshopStatuses.map(status => (
              <OvFilterChip
                key={status}
                label={RepairStatus[status].label}
                tone={RepairStatus[status].tone}
                selected={status === current}
                action={() => status !== current && changeRepairStatus(job, status)}
                data-testid={`repair-status-${status}`}
              />
            ))}
          </div>
        </div>
      )}
    </OvSectionCard>
  )
}

/*
 * Shows what has happened to a repair as a vertical timeline, in the order in which the job holds
 * its events. The card looks up each author by user id in the job's own name map and passes the
 * name down, so an entry needs nothing but its event.
 */
import { History } from 'lucide-react'
import { formatDateTime } from '../../common/format'
import type { RepairEvent } from '../../data/db/tables'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSectionHeading } from '../../ui/OvSectionHeading'
import { toneSolidColor } from '../../ui/tokens'
import type { RepairJob } from '../RepairJob'
import { RepairStatus, repairStatusFromName } from '../RepairStatus'

export function RepairHistoryCard({ job: { events, userNames } }: { job: RepairJob }) {
  return (
    <OvSectionCard>
      <OvSectionHeading icon={History} hue="sky" title="Historique" />
      <ol className="mt-3.5">
        {events.map(event => (
          <HistoryEntry key={event.id} event={event} author={userNames.get(event.userId)} />
        ))}
      </ol>
    </OvSectionCard>
  )
}

/** A comment has a ring in place of the dot. */
function HistoryEntry({ event: { status, note, createdAt }, author }: { event: RepairEvent; author?: string }) {
  // A null status marks a comment: entered stays undefined, which leaves the ring unfilled and the
  // text unemphasised.
  const entered = status === null ? undefined : RepairStatus[repairStatusFromName(status)]
  // Both text lines drop their absent parts before joining, so no separator is left hanging. An
  // event with a status and no note shows the label alone, a comment shows its note alone, and an
  // author missing from the map leaves just the date.
  return (
    <li className="group flex gap-3">
      <span className="flex flex-col items-center pt-1.5">
        <span
          className="size-2.5 shrink-0 rounded-full border-[1.5px] border-control-hovered"
          style={entered && { background: toneSolidColor(entered.tone), borderColor: 'transparent' }}
        />
        <span className="w-0.5 flex-1 bg-control group-last:hidden" />
      </span>
      <div className="min-w-0 pb-3.5">
        <div className={entered ? 'font-semibold text-strong' : undefined}>
          {[entered?.label, note].filter(Boolean).join(' — ')}
        </div>
        <div className="body-12 text-muted">{[formatDateTime(createdAt), author].filter(Boolean).join(' · ')}</div>
      </div>
    </li>
  )
}

/*
 * Shows the journal that the host returns, as one list of lines with an icon, a title, an optional
 * detail, the people involved and the time. A single query feeds the screen: OvLoaded stands
 * between it and the list, and the button in the page's bar runs the same query again. The lines
 * keep the order in which the host gives them, since nothing here sorts, groups or filters. The
 * wording of a title or detail comes ready with the entry; only icon and tone are chosen here,
 * from the action.
 */
import { useQuery } from '@tanstack/react-query'
import {
  CircleX,
  KeyRound,
  type LucideIcon,
  PackageCheck,
  PackageX,
  Pill,
  RefreshCw,
  ShieldCheck,
  Undo2,
  UserCog,
  UserPlus,
} from 'lucide-react'
import { formatDateTime } from '../../common/format'
import { host } from '../../link/page/host'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import type { OvTone } from '../../ui/tokens'
import type { ActivityEntry, JournalAction } from '../host/ActivityJournalRepository'

/** What the owner looks back on: authorised actions, cancelled sales, changes of accounts and rights. */
export function ActivityJournalScreen() {
  const journal = useQuery({
    queryKey: [['activity', 'users']],
    queryFn: () => host.activityJournal.loadJournal(),
  })
  // The empty state is told apart from a failed read: it needs entries that were loaded and have
  // length 0, while a failure is given to OvLoaded with its own text.
  return (
    <OvPageScaffold
      title="Journal"
      backRoute="/settings"
      actions={<OvIconButton icon={RefreshCw} label="Actualiser" action={() => journal.refetch()} />}
    >
      <OvLoaded query={journal} failure="Lecture impossible">
        {entries =>
          entries.length === 0 ? (
            <OvEmptyState
              pattern="corner"
              title="Journal vide"
              text="Les autorisations par code PIN, les annulations et les changements de comptes arrivent ici."
            />
          ) : (
            <JournalList entries={entries} />
          )
        }
      </OvLoaded>
    </OvPageScaffold>
  )
}

function JournalList({ entries }: { entries: ActivityEntry[] }) {
  return (
    <div className="p-3 pb-6">
      <OvSectionCard spacing={0} className="mx-auto max-w-225">
        <ul className="divide-y divide-card">
          {entries.map(entry => (
            <JournalLine key={entry.id} entry={entry} />
          ))}
        </ul>
      </OvSectionCard>
    </div>
  )
}

/**
 * Being a Record over JournalAction, this table must have an entry for each action: a new one
 * without a mark fails the type check here, instead of reaching JournalLine with nothing to spread
 * into the badge.
 */
const marks: Record<JournalAction, { icon: LucideIcon; tone: OvTone }> = {
  permission_override: { icon: ShieldCheck, tone: 'info' },
  sale_cancelled: { icon: CircleX, tone: 'err' },
  purchase_cancelled: { icon: PackageX, tone: 'err' },
  purchase_corrected: { icon: PackageCheck, tone: 'warn' },
  refusal_taken_back: { icon: Undo2, tone: 'warn' },
  payment_revoked: { icon: Undo2, tone: 'warn' },
  permission_changed: { icon: KeyRound, tone: 'warn' },
  medicine_reviewed: { icon: Pill, tone: 'neutral' },
  user_created: { icon: UserPlus, tone: 'neutral' },
  user_updated: { icon: UserCog, tone: 'neutral' },
}

function JournalLine({ entry }: { entry: ActivityEntry }) {
  const { action, title, detail, userName, authoriserName, createdAt } = entry
  // Either name may be missing. A missing one leaves a falsy item that filter(Boolean) removes
  // before the join, so no stray separator appears: both names give "par A · autorisé par B", the
  // second alone gives "autorisé par B".
  const people = [userName && `par ${userName}`, authoriserName && `autorisé par ${authoriserName}`]
  return (
    <li className="flex items-start gap-3 px-4 py-3">
      <OvIconBadge hue="slate" size={36} {...marks[action]} />
      <div className="min-w-0 flex-1 wrap-anywhere select-text">
        <div className="font-semibold">{title}</div>
        {detail && <div className="body-13 text-secondary">{detail}</div>}
        <div className="body-12.5 text-muted">{people.filter(Boolean).join(' · ')}</div>
      </div>
      <time className="body-12.5 text-muted tabular-nums">{formatDateTime(createdAt)}</time>
    </li>
  )
}

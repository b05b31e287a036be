/*
 * Lists the latest closed sessions, each as a button that opens its report. The hook reads the
 * recent sessions and keeps the closed ones, the list cuts them to a fixed length, and the rows
 * turn the stored difference into an icon and a chip by way of cashGap.
 */
import { useQuery } from '@tanstack/react-query'
import { ChevronRight, History } from 'lucide-react'
import { formatAtMoment, formatCount, formatDate, formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { Icon } from '../../ui/Icon'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import type { CashSessionListItem } from '../host/CashRegisterRepository'
import { cashGap } from './cashGap'
import { showSessionReportDialog } from './SessionReportDialog'
import { SummarySection } from './SummarySection'

/**
 * The cut is made when rendering; useClosedSessions hands its callers every closed session it
 * received.
 */
const listedClosings = 15

/** Newest first. */
export function useClosedSessions(): CashSessionListItem[] {
  // The first part of the key names the kinds of data the answer is made of, in the same form as
  // in useSessionReport.
  const sessions = useQuery({
    queryKey: [['session', 'users'], 'recent'],
    queryFn: () => host.till.recentSessions(),
  })
  // Gives an empty array while loading and after a failed first read too, so a caller can't tell
  // these from a till without closings.
  return sessions.data?.filter(({ register }) => register.status === 'closed') ?? []
}

export function PreviousClosingsList() {
  const closed = useClosedSessions()
  // No heading without rows, which also keeps the section away until the sessions have arrived.
  if (closed.length === 0) return null
  return (
    <SummarySection icon={History} title="Clôtures précédentes (rapports Z)">
      {closed.slice(0, listedClosings).map(session => (
        <SessionRow key={session.register.id} session={session} />
      ))}
    </SummarySection>
  )
}

function SessionRow({ session: { register, userName } }: { session: CashSessionListItem }) {
  const { id, openedAt, closedAt, transactionsCount, totalSales, difference } = register
  // A difference of null is treated as 0 and so looks like a balanced till, here and in the chip.
  const gap = cashGap(difference ?? 0)
  // Without a closing time the last entry is falsy and drops out when the details are joined.
  const details = [
    `${formatCount(transactionsCount)} vente(s)`,
    formatMoney(totalSales),
    closedAt && `fermée ${formatAtMoment(closedAt, openedAt)}`,
  ]
  return (
    <button
      type="button"
      onClick={() => showSessionReportDialog(id)}
      className="-mx-4 flex w-[calc(100%+32px)] items-center gap-3 border-card px-4 py-2.5 text-left not-first:border-t hover:bg-surface-hovered"
    >
      <OvIconBadge icon={gap.icon} hue="indigo" tone={gap.tone} size={34} />
      <span className="flex min-w-0 flex-1 flex-wrap items-center gap-x-3 gap-y-1">
        <span className="min-w-45 flex-1 whitespace-pre-wrap">
          <span className="line-clamp-2 font-semibold">
            {[formatDate(openedAt), userName].filter(Boolean).join('  ·  ')}
          </span>
          <span className="block body-12.5 text-muted tabular-nums">{details.filter(Boolean).join('  ·  ')}</span>
        </span>
        <SessionGapChip difference={difference ?? 0} />
      </span>
      <Icon icon={ChevronRight} className="text-muted" />
    </button>
  )
}

function SessionGapChip({ difference }: { difference: number }) {
  // The sign comes from cashGap and the figure loses its own: −1 500 gives '−' before 1 500, not a
  // double minus. Below one franc the sign is empty, and the chip says 'Juste'.
  const { tone, sign } = cashGap(difference)
  return <OvChip label={sign ? `${sign} ${formatMoney(Math.abs(difference))}` : 'Juste'} tone={tone} />
}

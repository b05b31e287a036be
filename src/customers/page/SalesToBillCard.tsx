/*
 * Turns the waiting sales of one insurer into a bill, with the option of leaving some out. The
 * group brings the count and the total, so the card can be drawn and the bill made without loading
 * a single sale; the rows are fetched when the user looks at the detail. Unticked sales are kept
 * in a set of ids, which lowers the figures shown and goes along to createBill. The rows and the
 * group come from separate queries, and lastCoverageId is what keeps the two in step.
 */
import { type UseQueryResult, useQuery } from '@tanstack/react-query'
import { FilePlus, Pencil } from 'lucide-react'
import { useState } from 'react'
import { sum } from '../../common/amounts'
import { formatCount, formatDate, formatDateTime, plural } from '../../common/format'
import { toggled } from '../../common/toggled'
import { host, useRecording } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { GrowingList } from '../../ui/GrowingList'
import { OvButton } from '../../ui/OvButton'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { showToast } from '../../ui/showToast'
import { billedFor, type CoverageRow, type PendingCoverageGroup } from '../InsurerBill'
import { insurerDisplayName } from '../insurers'
import { showCoverageNumbersDialog } from './CoverageNumbersDialog'
import { insuranceTopics } from './insuranceTopics'
import { insurerIcon } from './insurerIcon'

/** What one insurer owes for sales that are on no bill yet, and the bill made of them. */
export function SalesToBillCard({ group, onCreated }: { group: PendingCoverageGroup; onCreated: () => void }) {
  const { insurer, since } = group
  const recording = useRecording()
  const [isExpanded, setExpanded] = useState(false)
  const { busy, run } = useWork()
  // Kept in the card and not in PendingRows, which is unmounted when the detail is hidden; the
  // choices survive that.
  const [excluded, setExcluded] = useState(new Set<number>())
  // Not fetched until the detail is opened. The query also stays enabled while something is
  // excluded, because the figures in the header need those rows even with the detail hidden. The
  // insurer's id in the key gives each card its own rows.
  const rows = useQuery({
    queryKey: [insuranceTopics, 'pendingOf', insurer.id],
    queryFn: () => host.insurerBills.pendingOf(insurer.id),
    enabled: isExpanded || excluded.size > 0,
  })
  // One that was taken out may have been cancelled since.
  const leftOut = rows.data?.filter(({ coverage }) => excluded.has(coverage.id)) ?? []
  // Subtracts only exclusions that are still among the rows, not the size of the set. For a group
  // of 5 sales worth 50000 with one of 12000 unticked, the card shows 4 and 38000; if that sale
  // vanishes from the rows, nothing is subtracted for it any more.
  const count = group.count - leftOut.length
  const total = group.total - sum(leftOut.map(({ coverage }) => billedFor(coverage)))

  async function create() {
    try {
      // The group goes along as the card shows it, with the excluded ids beside it, so the bill is
      // asked for on the basis of what the user has seen.
      await recording.insurerBills.createBill(group, [...excluded])
      // Reached only when the bill was made; a failure above skips it, and the user stays on this
      // card.
      onCreated()
    } catch (error) {
      // Caught here, so the failure is told in a toast and does not travel on to run. The unticked
      // sales stay unticked for another try.
      showToast('Bordereau impossible', { detail: (error as Error).message, tone: 'err' })
    }
  }

  // With every sale unticked the count is 0 and the create button gets no action, which rules out
  // asking for an empty bill.
  return (
    <OvSectionCard spacing={16}>
      <div className="flex flex-wrap items-center gap-3">
        <OvIconBadge icon={insurerIcon(insurer)} hue="teal" size={40} />
        <div className="min-w-40 flex-1">
          <div className="font-semibold wrap-anywhere text-strong">{insurerDisplayName(insurer)}</div>
          <div className="body-13 text-muted tabular-nums">
            {formatCount(count)} vente{plural(count)} depuis le {formatDate(since)}
          </div>
        </div>
        <OvMoneyText amount={total} size={18} />
        <OvButton
          label={isExpanded ? 'Masquer' : 'Détail'}
          variant="ghost"
          size="small"
          action={() => setExpanded(!isExpanded)}
        />
        <OvButton
          label="Créer le bordereau"
          icon={FilePlus}
          size="small"
          busy={busy}
          action={count > 0 ? () => run(create) : undefined}
          className="ml-auto"
          data-testid={`create-bill-${insurer.id}`}
        />
      </div>
      {isExpanded && (
        <PendingRows
          rows={rows}
          last={group.lastCoverageId}
          excluded={excluded}
          toggle={id => setExcluded(toggled(excluded, id))}
        />
      )}
    </OvSectionCard>
  )
}

interface PendingRowsProps {
  rows: UseQueryResult<CoverageRow[]>
  /** The id of the last one that the group counts. */
  last: number
  /**
   * Holds those taken out rather than those kept, so an empty set means the whole group, and a
   * checkbox is ticked when its id is absent.
   */
  excluded: Set<number>
  toggle: (coverageId: number) => void
}

/**
 * The rows may be newer than the group. With last at 40, rows 38 and 40 are listed and 41 is held
 * back until the group counts it too; otherwise a sale could be unticked that was never part of
 * the total above.
 */
function PendingRows({ rows, last, excluded, toggle }: PendingRowsProps) {
  return (
    <div className="mt-3 border-t border-card pt-2">
      <OvLoaded query={rows} failure="Lecture impossible">
        {rows => (
          <GrowingList items={rows.filter(({ coverage }) => coverage.id <= last)}>
            {row => (
              <div key={row.coverage.id} className="flex items-center gap-3 py-1">
                <OvCheckbox
                  aria-label={row.coverage.patientName}
                  checked={!excluded.has(row.coverage.id)}
                  onChange={() => toggle(row.coverage.id)}
                />
                <div className="min-w-0 flex-1">
                  <div className="wrap-anywhere text-strong">
                    {row.coverage.patientName} · {row.sale.reference}
                  </div>
                  <div className="body-12.5 text-muted tabular-nums">{rowDetails(row)}</div>
                </div>
                <OvMoneyText amount={billedFor(row.coverage)} size={14} />
                <OvIconButton
                  icon={Pencil}
                  label="Corriger les numéros"
                  compact
                  action={() => showCoverageNumbersDialog(row)}
                />
              </div>
            )}
          </GrowingList>
        )}
      </OvLoaded>
    </div>
  )
}

function rowDetails({ coverage: { memberNumber, voucherNumber }, sale }: CoverageRow): string {
  // The sale time is the one part that is always there. A missing or empty number is falsy and is
  // dropped below along with its prefix, so no bare "N°" or "bon" shows.
  const details = [
    formatDateTime(sale.createdAt),
    memberNumber && `N° ${memberNumber}`,
    voucherNumber && `bon ${voucherNumber}`,
  ]
  return details.filter(Boolean).join(' · ')
}

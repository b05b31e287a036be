import { useQuery } from '@tanstack/react-query'
import { FilePlus } from 'lucide-react'
import { useState } from 'react'
import { formatCount, formatDate, formatDateTime, plural } from '../../common/format'
import { host, useRecording } from '../../link/page/host'
import { OvButton } from '../../ui/OvButton'
import { OvCheckbox } from '../../ui/OvCheckbox'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvMoneyText } from '../../ui/OvMoneyText'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { showToast } from '../../ui/showToast'
import type { CoverageRow, PendingCoverageGroup } from '../InsurerBill'
import { insurerDisplayName } from '../insurers'
import { insuranceTopics } from './insuranceTopics'
import { insurerIcon } from './insurerIcon'

/** What one insurer owes for sales that are on no bill yet, and the bill made of them. */
export function SalesToBillCard({ group, onCreated }: { group: PendingCoverageGroup; onCreated: () => void }) {
  const { insurer, since } = group
  const recording = useRecording()
  const [isExpanded, setExpanded] = useState(false)
  const [busy, setBusy] = useState(false)
  /** What is owed for them, by their ids. */
  const [excluded, setExcluded] = useState(new Map<number, number>())
  const count = group.count - excluded.size
  const total = [...excluded.values()].reduce((total, amount) => total - amount, group.total)

  function select({ coverage }: CoverageRow, isSelected: boolean) {
    const next = new Map(excluded)
    if (isSelected) next.delete(coverage.id)
    else next.set(coverage.id, coverage.amount - coverage.returnedAmount)
    setExcluded(next)
  }

  async function create() {
    setBusy(true)
    try {
      await recording.insurerBills.createBill(group, [...excluded.keys()])
      onCreated()
    } catch (error) {
      showToast('Bordereau impossible', { detail: (error as Error).message, tone: 'err' })
    }
    setBusy(false)
  }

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
          action={count > 0 ? create : undefined}
          className="ml-auto"
          data-testid={`create-bill-${insurer.id}`}
        />
      </div>
      {isExpanded && <PendingRows group={group} isSelected={id => !excluded.has(id)} select={select} />}
    </OvSectionCard>
  )
}

interface PendingRowsProps {
  group: PendingCoverageGroup
  isSelected: (coverageId: number) => boolean
  select: (row: CoverageRow, isSelected: boolean) => void
}

function PendingRows({ group: { insurer, lastCoverageId }, isSelected, select }: PendingRowsProps) {
  const rows = useQuery({
    queryKey: [insuranceTopics, 'pendingOf', insurer.id],
    queryFn: () => host.insurerBills.pendingOf(insurer.id),
  })
  return (
    <div className="mt-3 border-t border-card pt-2">
      <OvLoaded query={rows} failure="Lecture impossible">
        {rows =>
          rows
            .filter(({ coverage }) => coverage.id <= lastCoverageId)
            .map(row => (
              <div
                key={row.coverage.id}
                className="flex items-center gap-3 py-1 [contain-intrinsic-size:48px] [content-visibility:auto]"
              >
                <OvCheckbox
                  aria-label={row.coverage.patientName}
                  checked={isSelected(row.coverage.id)}
                  onChange={isSelected => select(row, isSelected)}
                />
                <div className="min-w-0 flex-1">
                  <div className="wrap-anywhere text-strong">
                    {row.coverage.patientName} · {row.sale.reference}
                  </div>
                  <div className="body-12.5 text-muted tabular-nums">{rowDetails(row)}</div>
                </div>
                <OvMoneyText amount={row.coverage.amount - row.coverage.returnedAmount} size={14} />
              </div>
            ))
        }
      </OvLoaded>
    </div>
  )
}

function rowDetails({ coverage: { memberNumber, voucherNumber }, sale }: CoverageRow): string {
  const details = [
    formatDateTime(sale.createdAt),
    memberNumber && `N° ${memberNumber}`,
    voucherNumber && `bon ${voucherNumber}`,
  ]
  return details.filter(Boolean).join(' · ')
}

/*
 * Shows a narcotic's ledger as a table with a fixed heading above a virtual list, or an empty
 * state when no movement was read. The lines are turned round once per ledger, then handed one by
 * one to a row that splits the signed quantity into an entry or an exit. Under the operation's
 * label comes one line of text with whatever is known of the patient, the paper, the lot and the
 * user. Nothing is fetched or changed here: gaps and balances arrive already worked out in the
 * ledger.
 */
import { useMemo } from 'react'
import { formatDateTime, formatQuantity } from '../../common/format'
import { OvChip } from '../../ui/OvChip'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvVirtualList } from '../../ui/OvVirtualList'
import { isGap, type NarcoticLedger, type NarcoticLedgerLine } from '../NarcoticLedger'

/**
 * Kept outside the component, so the list gets the same function at each render.
 */
const keyOf = ({ movement }: NarcoticLedgerLine) => movement.id
/**
 * Shared by the heading and the rows: they are separate grids, and line up only as long as both
 * use these widths.
 */
const columns = 'grid grid-cols-[118px_minmax(0,1fr)_repeat(3,64px)] gap-x-3 px-4'

/** Newest first, other than on paper. */
export function NarcoticLedgerTable({ ledger }: { ledger: NarcoticLedger }) {
  // A reversed copy, since sorting `ledger.lines` in place would also change it for whoever else
  // holds the ledger. The memo keeps the same array until another ledger comes.
  const lines = useMemo(() => ledger.lines.toReversed(), [ledger])
  if (lines.length === 0) {
    return (
      <div className="min-h-0 flex-1">
        <OvEmptyState
          pattern="corner"
          title="Aucun mouvement"
          text="Réceptions, délivrances et destructions arrivent ici."
        />
      </div>
    )
  }
  return (
    <div className="flex min-h-0 flex-1 overflow-x-auto rounded-card border border-card bg-surface">
      <div className="flex min-w-140 flex-1 flex-col">
        <div className={`${columns} border-b border-card py-2.5 body-12.5 font-semibold text-muted`}>
          <span>Date</span>
          <span>Opération</span>
          <span className="text-right">Entrée</span>
          <span className="text-right">Sortie</span>
          <span className="text-right">Solde</span>
        </div>
        <OvVirtualList rows={lines} keyOf={keyOf} rowHeight={56} className="min-h-0 flex-1">
          {line => <LedgerRow line={line} />}
        </OvVirtualList>
      </div>
    </div>
  )
}

function LedgerRow({ line }: { line: NarcoticLedgerLine }) {
  // The sign picks the column: -3 with 17 after it shows 3 under « Sortie », nothing under «
  // Entrée » and 17 as the balance. A quantity of 0 leaves both columns empty.
  const { createdAt, quantity, quantityAfter } = line.movement
  return (
    <div className={`${columns} items-center border-b border-card py-2.5 tabular-nums`}>
      <span className="body-13 text-secondary">{formatDateTime(createdAt)}</span>
      <span className="min-w-0">
        <span className="flex flex-wrap items-center gap-2">
          <span className="font-semibold">{line.label}</span>
          {isGap(line.gap) && <OvChip label={`Écart ${formatQuantity(line.gap)}`} tone="err" />}
        </span>
        <span className="block body-12.5 wrap-anywhere text-muted">{details(line)}</span>
      </span>
      <span className="text-right text-ok-ink">{quantity > 0 && formatQuantity(quantity)}</span>
      <span className="text-right text-err-ink">{quantity < 0 && formatQuantity(-quantity)}</span>
      <span className="text-right font-bold text-strong">{formatQuantity(quantityAfter)}</span>
    </div>
  )
}

/**
 * Joins what is filled in and drops null, empty text and false, so no separator is left hanging: a
 * lot A1 and a user U give « lot A1 · par U ». The notes of a sale are held back; those of other
 * movements are shown.
 */
function details(line: NarcoticLedgerLine): string {
  const { type, notes } = line.movement
  const parts = [
    line.patientName,
    line.prescriber,
    line.prescriptionNumber,
    line.reference,
    line.lots && `lot ${line.lots}`,
    type !== 'sale' && notes,
    line.userName && `par ${line.userName}`,
  ]
  return parts.filter(Boolean).join(' · ')
}

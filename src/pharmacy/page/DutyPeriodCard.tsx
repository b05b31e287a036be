/*
 * Shows one duty period with its kind, times, person in charge, notes and sales figures, and
 * offers to edit or delete it. The entry comes ready from the list, and the card keeps no state.
 * Both buttons start asynchronous work whose failures go to showFailure, as nothing else here
 * waits for them.
 */
import { CalendarClock, Moon, Pencil, Trash2 } from 'lucide-react'
import { formatDateTime, formatMoney, plural } from '../../common/format'
import { host } from '../../link/page/host'
import { showFailure } from '../../link/page/showFailure'
import { confirmRemoval } from '../../ui/confirmRemoval'
import { OvChip } from '../../ui/OvChip'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvIconButton } from '../../ui/OvIconButton'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { DutyKind, dutyKindFromName } from '../DutyKind'
import type { DutyPeriodEntry, DutyStats } from '../host/DutyPeriodsRepository'
import { planDutyPeriod } from './planDutyPeriod'

interface DutyPeriodCardProps {
  entry: DutyPeriodEntry
  /**
   * Takes away the edit button alone; a past period can still be deleted.
   */
  isPast: boolean
}

export function DutyPeriodCard({ entry, isPast }: DutyPeriodCardProps) {
  const { period, responsibleName, stats } = entry
  const { id, startsAt, endsAt } = period
  // The start belongs to the period and the end doesn't: one from 20:00 to 08:00 is open at 20:00
  // sharp and no longer at 08:00. The clock is read while rendering, so the icon and the chip
  // change with the next rendering, not by themselves.
  const isOpen = startsAt <= new Date() && new Date() < endsAt
  // Missing names and empty notes are dropped before joining; with neither, the text is empty and
  // its line isn't drawn.
  const details = [responsibleName, period.notes].filter(Boolean).join(' · ')
  return (
    <OvSectionCard spacing={16} className="flex items-center gap-3">
      <OvIconBadge icon={isOpen ? Moon : CalendarClock} hue="cyan" tone={isOpen ? 'brand' : undefined} size={40} />
      <div className="min-w-0 flex-1">
        <div className="flex items-center gap-2">
          <span className="font-semibold">{DutyKind[dutyKindFromName(period.kind)]}</span>
          {isOpen && <OvChip label="En cours" tone="brand" />}
        </div>
        <div className="body-13 text-secondary tabular-nums">
          Du {formatDateTime(startsAt)} au {formatDateTime(endsAt)}
        </div>
        {details && <div className="body-13 wrap-anywhere text-muted">{details}</div>}
        {stats && <div className="body-13 text-secondary tabular-nums">{statsText(stats)}</div>}
      </div>
      {!isPast && (
        <OvIconButton
          icon={Pencil}
          label="Modifier"
          action={() => planDutyPeriod(period).catch(showFailure)}
          data-testid={`duty-edit-${id}`}
        />
      )}
      <OvIconButton
        icon={Trash2}
        label="Supprimer"
        color="var(--error-text)"
        action={() => removePeriod(id).catch(showFailure)}
        data-testid={`duty-delete-${id}`}
      />
    </OvSectionCard>
  )
}

/**
 * The fees are worded as a part of the sales total, not as something on top of it. With none, the
 * text ends after the total.
 */
function statsText({ salesCount, salesTotal, feeTotal }: DutyStats): string {
  const fee = feeTotal > 0 ? ` dont ${formatMoney(feeTotal)} d'honoraires` : ''
  return `${salesCount} vente${plural(salesCount)} · ${formatMoney(salesTotal)}${fee}`
}

/**
 * Deletes after a yes. A failure of the host is left to the caller, which shows it.
 */
async function removePeriod(id: number): Promise<void> {
  const isSure = await confirmRemoval({
    title: 'Supprimer cette garde ?',
    message: 'Les ventes faites pendant la garde restent.',
    'data-testid': 'duty-delete-ok',
  })
  if (isSure) await host.duty.delete(id)
}

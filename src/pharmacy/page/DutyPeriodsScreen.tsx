/*
 * Shows the upcoming or the past duty periods, with the duty fee above them and a button to plan
 * another. The chosen segment decides which list is fetched, and the fetched list in turn decides
 * when to fetch again: at the next moment a period begins or ends. The fee has a query of its own,
 * so failing to read it doesn't hide the periods.
 */
import { useQuery } from '@tanstack/react-query'
import { HandCoins, Plus } from 'lucide-react'
import { useState } from 'react'
import { formatMoney } from '../../common/format'
import { host } from '../../link/page/host'
import { useWork } from '../../link/page/useWork'
import { HeaderActionButton } from '../../ui/HeaderActionButton'
import { OvButton } from '../../ui/OvButton'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvLoaded } from '../../ui/OvLoaded'
import { OvPageScaffold } from '../../ui/OvPageScaffold'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { OvSegmentedControl } from '../../ui/OvSegmentedControl'
import { showDialog } from '../../ui/showDialog'
import type { DutyPeriodEntry } from '../host/DutyPeriodsRepository'
import { DutyFeeDialog } from './DutyFeeDialog'
import { DutyPeriodCard } from './DutyPeriodCard'
import { planDutyPeriod } from './planDutyPeriod'
import { untilAfter } from './useCurrentDutyPeriod'

/**
 * The values are those of isPast, so the control can set that state directly.
 */
const segments = [
  { value: false, label: 'À venir' },
  { value: true, label: 'Passées' },
]

/** The turns in which the pharmacy stays open for its neighbours. */
export function DutyPeriodsScreen() {
  const [isPast, setPast] = useState(false)
  const { busy, run } = useWork()
  // isPast is part of the key, so the two lists are cached apart from each other.
  const periods = useQuery({
    queryKey: [['duty', 'sales', 'users'], 'periods', isPast],
    // The host sorts the periods into past and upcoming; the page doesn't filter them again.
    queryFn: () => host.duty.periods(isPast),
    // The open one may have ended while the other list was shown.
    staleTime: 0,
    // Worked out anew from the latest data. With a duty from 20:00 to 08:00 first in the list, the
    // moment aimed at is 20:00 during the afternoon and 08:00 during the night. The flag below
    // keeps this going while the window isn't in front, so a till left alone still moves on.
    refetchInterval: ({ state }) => untilAfter(nextChange(state.data)),
    refetchIntervalInBackground: true,
  })
  return (
    <OvPageScaffold
      title="Gardes"
      backRoute="/dashboard"
      actions={
        <HeaderActionButton
          icon={Plus}
          label="Planifier"
          primary
          busy={busy}
          action={() => run(planDutyPeriod)}
          data-testid="duty-new"
        />
      }
    >
      <div className="flex h-full flex-col gap-3 p-3">
        <DutyFeeCard />
        <OvSegmentedControl
          label="Période"
          segments={segments}
          selected={isPast}
          onChange={setPast}
          className="self-start"
        />
        <OvLoaded query={periods} failure="Impossible de charger les gardes">
          {entries =>
            entries.length > 0 ? (
              <div className="flex flex-col gap-2 pb-3">
                {entries.map(entry => (
                  <DutyPeriodCard key={entry.period.id} entry={entry} isPast={isPast} />
                ))}
              </div>
            ) : (
              <OvEmptyState
                pattern="corner"
                title={isPast ? 'Aucune garde passée' : 'Aucune garde prévue'}
                text="Planifiez vos nuits, dimanches et jours fériés : la caisse l'affiche et le total de chaque garde se calcule tout seul."
              />
            )
          }
        </OvLoaded>
      </div>
    </OvPageScaffold>
  )
}

/** When the next of these periods begins or ends: they don't overlap, and the first comes first. */
function nextChange([next]: DutyPeriodEntry[] = []): Date | undefined {
  // Looking at the first entry is enough because of that order. The start is tried before the end,
  // so a running period yields its end, and one that is over yields nothing. An empty list, or
  // data that hasn't arrived yet, gives undefined as well.
  return next && [next.period.startsAt, next.period.endsAt].find(moment => moment > new Date())
}

function DutyFeeCard() {
  // The edit button waits for this query to succeed, since the dialog starts from the fee it is
  // given: opened earlier, it would have no amount to show.
  const fee = useQuery({ queryKey: [['settings'], 'dutyFee'], queryFn: () => host.duty.fee() })
  return (
    <OvSectionCard spacing={16} className="flex items-center gap-3">
      <OvIconBadge icon={HandCoins} hue="cyan" size={40} />
      <div className="min-w-0 flex-1">
        <OvLoaded query={fee} failure="Impossible de lire l'honoraire">
          {fee => (
            <>
              <div className="font-semibold">
                {fee > 0 ? `Honoraire de garde : ${formatMoney(fee)} par vente` : 'Aucun honoraire de garde'}
              </div>
              <div className="body-13 text-muted">
                À fixer selon la règle en vigueur chez vous. Il n'est jamais facturé à une assurance.
              </div>
            </>
          )}
        </OvLoaded>
      </div>
      {fee.isSuccess && (
        <OvButton
          label="Modifier"
          variant="secondary"
          action={() => showDialog(close => <DutyFeeDialog fee={fee.data} close={close} />)}
          data-testid="duty-fee-edit"
        />
      )}
    </OvSectionCard>
  )
}

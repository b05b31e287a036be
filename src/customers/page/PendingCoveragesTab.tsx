/*
 * Shows what can still be billed, one card for each insurer that has sales waiting. The cards make
 * the bills themselves; this tab only passes showBills on, to be called once a bill exists.
 */
import { useQuery } from '@tanstack/react-query'
import { host } from '../../link/page/host'
import { OvEmptyState } from '../../ui/OvEmptyState'
import { OvLoaded } from '../../ui/OvLoaded'
import { insuranceTopics } from './insuranceTopics'
import { SalesToBillCard } from './SalesToBillCard'

export function PendingCoveragesTab({ showBills }: { showBills: () => void }) {
  // 'pending' holds the totals by insurer. The sales behind them are fetched by each card under a
  // key of its own.
  const groups = useQuery({
    queryKey: [insuranceTopics, 'pending'],
    queryFn: () => host.insurerBills.pendingByInsurer(),
  })
  return (
    <OvLoaded query={groups} failure="Lecture impossible">
      {groups =>
        groups.length > 0 ? (
          <div className="flex flex-col gap-3">
            {groups.map(group => (
              <SalesToBillCard key={group.insurer.id} group={group} onCreated={showBills} />
            ))}
          </div>
        ) : (
          <OvEmptyState
            pattern="centre"
            title="Rien à facturer"
            text="Les ventes avec prise en charge arrivent ici, regroupées par assureur."
          />
        )
      }
    </OvLoaded>
  )
}

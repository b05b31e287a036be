/*
 * Draws two cards: a fixed notice about the data that stay on the devices, and a list of technical
 * values. The list is built anew from the state at each render, and its rows come straight from
 * one object's entries.
 */
import { ShieldCheck } from 'lucide-react'
import { OvIconBadge } from '../../ui/OvIconBadge'
import { OvSectionCard } from '../../ui/OvSectionCard'
import { localIsoTime } from '../localIsoTime'
import type { SyncState } from '../SyncState'

export function SyncTechnicalDetails({ state }: { state: SyncState }) {
  const { status, pendingCount, lastSyncAt } = state
  // Each key is the row's label and its React key, and rows follow the order written here. The
  // status is shown raw, such as "syncing", and a missing date gives "Jamais". The last three
  // values are literals that don't come from the state.
  const details = {
    Statut: status,
    'En attente': pendingCount,
    'Dernière sync': lastSyncAt ? localIsoTime(lastSyncAt.getTime()) : 'Jamais',
    'Intervalle auto': '5 min',
    'Batch size': 200,
    Timeout: '60s',
  }
  return (
    <>
      <OvSectionCard className="flex gap-3.5">
        <OvIconBadge icon={ShieldCheck} hue="sky" tone="ok" size={36} />
        <div>
          <h3 className="font-semibold text-strong">Vos patients ne sont jamais envoyés</h3>
          <p className="body-13 text-secondary">
            L'espace client en ligne reçoit les ventes, le stock et les caisses, sans nom de patient, sans ordonnance et
            sans numéro d'assuré. Ils restent sur vos appareils.
          </p>
        </div>
      </OvSectionCard>
      <OvSectionCard>
        <h3 className="mb-2 font-semibold text-strong">Détails techniques</h3>
        <dl>
          {Object.entries(details).map(([label, value]) => (
            <div key={label} className="flex justify-between gap-4 py-1">
              <dt className="body-13 text-muted">{label}</dt>
              <dd className="text-right font-mono text-[12.5px] text-strong">{value}</dd>
            </div>
          ))}
        </dl>
      </OvSectionCard>
    </>
  )
}

/*
 * Shows the state of the sync as a pill that starts a sync when pressed, and draws nothing as long
 * as there is no state.
 */
import { host } from '../../link/page/host'
import { OvStatusPill } from '../../ui/OvStatusPill'
import { syncSummary, syncTone } from '../SyncState'
import { useSyncState } from './useSyncState'

/** In the header of every page. */
export function SyncNowButton() {
  const state = useSyncState()
  if (!state) return null
  // Switches both the tooltip and the pill's busy look.
  const busy = state.status === 'syncing'
  return (
    <OvStatusPill
      tone={syncTone(state)}
      label={syncSummary(state, 'Échec de la synchro')}
      tooltip={busy ? 'Synchronisation en cours' : 'Synchroniser maintenant'}
      busy={busy}
      action={() => host.sync.syncNow()}
    />
  )
}
